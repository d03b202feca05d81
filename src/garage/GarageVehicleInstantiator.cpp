#include "garage/GarageVehicleInstantiator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/flow/MainController.h"
#include "core/values/TheOne.h"
#include "engine/base/Palette.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Input.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/InventoryCardData.h"
#include "garage/CarRepaint.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerEditedEvent.h"
#include "track/build/TrackBuilder.h"
#include "track/scenery/SceneryModel.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/CarPaint.h"
#include "vehicle/body/DriverLoader.h"

namespace vexa {

static const RegisterComponent<GarageVehicleInstantiator> registered("GarageVehicleInstantiator");

GarageVehicleInstantiator* GarageVehicleInstantiator::Instance() { return FindTheOne<GarageVehicleInstantiator>(); }

void GarageVehicleInstantiator::OnStart() {
    if (MainController* root = MainController::Instance())
        root->GlobalEventManager().AddListener(this, &GarageVehicleInstantiator::OnPlayerEdited);
}

void GarageVehicleInstantiator::Initialize(const InventoryCarData& car) {
    const CarValues* values = car.BaseCarValues();
    if (!values) return;
    // This look names every paint, as the paint panel's does: otherwise opening that panel would repaint the car.
    // car.Look() may leave out the paints that the car came with.
    const CarLook look = CarCustomization::Of(car).Look();
    if (car.Id == _shown) {
        Wear(look);  // the car stands there already, so it is only painted
    } else {
        DestroyPreview();
        _car = values;
        _look = look;
        Show(ParkCar(*values, inspPreviewParent, _look), car.Id);
    }
    SeatOwner();
}

void GarageVehicleInstantiator::SeatOwner() {
    for (DriverLoader* driver : inspPreviewParent->GetAllInChildren<DriverLoader>())
        driver->Wear(PlayerData::Self->Profile.Avatar);
}

// The colour at the end of an icon's name: "part-engine-1-green" shows the model "part-engine-1" in green.
static Color IconColor(const CardAssetData& part) {
    const std::size_t start = std::min(part.Model.size() + 1, part.CardIcon.size());
    return Palette::Get(part.CardIcon.substr(start));
}

void GarageVehicleInstantiator::Initialize(const CardAssetData& part) {
    if (part.Id == _shown) return;
    DestroyPreview();
    if (part.Model.empty()) return;
    Object& model = Object::Create(part.Model, inspPreviewParent);
    auto& renderer = model.Add<MeshRenderer>();
    const TrackBuilder& theme = *Owner().Get<TrackBuilder>();  // has the colours of the surfaces that aren't dyed
    renderer.SetMesh(SceneryModel::Get(part.Model, theme).Shape);
    constexpr const char* Dyed = "dyed";  // the material of all surfaces that have the icon's colour
    const std::shared_ptr<Material> dye = Material::Named(Dyed)->Clone();
    dye->SetColor(IconColor(part));
    renderer.SetMaterial(Dyed, dye);
    Show(model, part.Id);
}

void GarageVehicleInstantiator::Show(Object& preview, const std::string& id) {
    _shown = id;
    _turned = 0;
    Bounds bounds;
    for (const MeshRenderer* part : preview.GetAllInChildren<MeshRenderer>()) bounds.Add(part->GetBounds());
    _height = bounds.Max.Y - preview.Position().Y;
    preview.SetLocalScale({0.86f, 0.86f, 0.86f});
    Scale(preview, 1, 0.35f).SetEase(Ease::OutBack).SetTarget(&preview);
    constexpr float Appearing = 0.15f;  // seconds; short, because one sees through the car meanwhile
    Start(FadeIn(&preview, Appearing));
}

void GarageVehicleInstantiator::Wear(const CarLook& look) {
    if (!_car || _look == look) return;
    _look = look;
    for (const Object* car : inspPreviewParent->Children()) {
        const auto& parts = car->Children();  // the body comes first
        if (!parts.empty()) CarPaint::FadeTo(*_car, _look, *parts.front());
    }
}

void GarageVehicleInstantiator::DestroyPreview() {
    for (Object* child : inspPreviewParent->Children()) child->Destroy();
    _shown.clear();
    _car = nullptr;
}

void GarageVehicleInstantiator::Turn(float degrees) {
    _turned += degrees;
    _speed = degrees / std::max(Time::Delta(), 0.001f);
    _isHeld = true;
}

void GarageVehicleInstantiator::MoveEye(Vector3 place) {
    Tween::KillAll(Eye);
    MoveLocal(*Eye, place, 0.5f).SetEase(Ease::InOutCubic).SetTarget(Eye);
}

Vector3 GarageVehicleInstantiator::WithHeadroom(Vector3 place) const {
    static constexpr float BackForEachMetre = 3.6f;
    const float tooTall = std::max(_height - Headroom, 0.0f);  // metres
    const float distance = -place.Z;                           // the camera stands at a negative z
    const float factor = 1 + BackForEachMetre * tooTall / distance;
    return {place.X * factor, place.Y + tooTall, place.Z * factor};
}

void GarageVehicleInstantiator::LookClosely(bool closely) { MoveEye(closely ? WithHeadroom(NearPlace) : FarPlace); }
void GarageVehicleInstantiator::MakeRoomBelow(bool room) { MoveEye(WithHeadroom(room ? LowPlace : NearPlace)); }

void GarageVehicleInstantiator::Celebrate() {
    Object& stand = *inspPreviewParent;
    Tween::KillAll(&stand, Tween::ToTheEnd);  // an earlier jump first comes down
    constexpr float Seconds = 0.5f;
    PunchPosition(stand, {0, 0.35f, 0}, Seconds, /*vibrato=*/2, /*elasticity=*/0).SetTarget(&stand);
    PunchScale(stand, {0.06f, 0.06f, 0.06f}, Seconds, /*vibrato=*/4, /*elasticity=*/0.4f).SetTarget(&stand);
}

void GarageVehicleInstantiator::OnFrame() {
    const float passed = Time::Delta();
    if (Input::Touches().empty()) _isHeld = false;  // the finger has let go
    if (_isHeld) {
        constexpr float forgetting = 10;  // a finger that rests for a moment leaves the car no speed of its own
        _speed *= std::exp(-forgetting * passed);
    } else {
        constexpr float easing = 4;  // the higher, the sooner the car turns at its own pace again
        _speed += (RestSpeed - _speed) * (1 - std::exp(-easing * passed));
        _turned = std::remainder(_turned + _speed * passed, 360.0f);
    }
    for (const Ref<Object>& turning : {inspPreviewParent, Plate})
        if (turning) turning->SetLocalRotation(Quaternion::Euler(0, Heading + _turned, 0));
}

}  // namespace vexa
