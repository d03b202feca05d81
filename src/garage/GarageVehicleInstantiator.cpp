#include "garage/GarageVehicleInstantiator.h"

#include <cmath>

#include "core/flow/TheOne.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/InventoryCardData.h"
#include "track/build/TrackBuilder.h"
#include "track/scenery/SceneryModel.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/CarPaint.h"

namespace vexa {

static const RegisterComponent<GarageVehicleInstantiator> registered("GarageVehicleInstantiator");
static constexpr float Patience = 2.5f;  // seconds until a turned car swings back

GarageVehicleInstantiator* GarageVehicleInstantiator::Instance() { return FindTheOne<GarageVehicleInstantiator>(); }

void GarageVehicleInstantiator::Initialize(const InventoryCarData& car) {
    CarValues* values = car.BaseCarValues();
    if (!values) return;
    std::vector<std::string> colors = car.ColorIds;
    colors.resize(3);
    if (car.Id == _shown) return Wear(car.SplatMapId, colors);
    DestroyPreview();
    _car = values;
    values->Colors = std::move(colors);
    values->CarSplatMap = car.SplatMapId;
    Show(ParkCar(*values, inspPreviewParent), car.Id);
}

void GarageVehicleInstantiator::Initialize(const CardAssetData& part) {
    if (part.Id == _shown) return;
    DestroyPreview();
    if (part.Model.empty()) return;
    Object& model = Object::Create(part.Model, inspPreviewParent);
    model.Add<MeshRenderer>().SetMesh(SceneryModel::Get(part.Model, *Owner().Get<TrackBuilder>()).Shape);
    Show(model, part.Id);
}

void GarageVehicleInstantiator::Show(Object& preview, const std::string& id) {
    _shown = id;
    preview.SetLocalScale({0.86f, 0.86f, 0.86f});
    Scale(preview, 1, 0.35f).SetEase(Ease::OutBack).SetTarget(&preview);
}

void GarageVehicleInstantiator::Wear(const std::string& skin, const std::vector<std::string>& colors) {
    if (!_car || (_car->CarSplatMap == skin && _car->Colors == colors)) return;
    _car->CarSplatMap = skin;
    _car->Colors = colors;
    for (const Object* car : inspPreviewParent->Children())
        if (!car->Children().empty()) CarPaint::ApplyDefaultCosmetics(*_car, *car->Children().front());
}

void GarageVehicleInstantiator::DestroyPreview() {
    for (Object* child : inspPreviewParent->Children()) child->Destroy();
    _shown.clear();
    _car = nullptr;
}

void GarageVehicleInstantiator::Turn(float degrees) {
    _turned += degrees;
    _speed = degrees / std::max(Time::Delta(), 0.001f);
    _sinceTouch = 0;
}

void GarageVehicleInstantiator::MoveEye(Vector3 place) {
    Tween::KillAll(Eye);
    MoveLocal(*Eye, place, 0.5f).SetEase(Ease::InOutCubic).SetTarget(Eye);
}

void GarageVehicleInstantiator::LookClosely(bool closely) { MoveEye(closely ? NearPlace : FarPlace); }
void GarageVehicleInstantiator::MakeRoomBelow(bool room) { MoveEye(room ? LowPlace : NearPlace); }

void GarageVehicleInstantiator::Celebrate() {
    Object& stand = *inspPreviewParent;
    Tween::KillAll(&stand, true);
    PunchPosition(stand, {0, 0.35f, 0}, 0.5f, 2, 0).SetTarget(&stand);
    PunchScale(stand, {0.06f, 0.06f, 0.06f}, 0.5f, 4, 0.4f).SetTarget(&stand);
}

void GarageVehicleInstantiator::OnFrame() {
    const float passed = Time::Delta();
    _sinceTouch += passed;
    _turned += _speed * passed;
    _speed *= std::exp(-4 * passed);
    if (_sinceTouch > Patience) {
        _turned = std::remainder(_turned, 360.0f);
        _turned *= std::exp(-2.5f * passed);
    }
    const float sway = Sway * std::sin(static_cast<float>(Time::Now()) * 0.35f);
    for (const Ref<Object>& turning : {inspPreviewParent, Plate})
        if (turning) turning->SetLocalRotation(Quaternion::Euler(0, Heading + _turned + sway, 0));
}

}  // namespace vexa
