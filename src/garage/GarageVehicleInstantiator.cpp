#include "garage/GarageVehicleInstantiator.h"

#include <cmath>

#include "core/flow/TheOne.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/InventoryCardData.h"
#include "vehicle/assembly/ParkedCar.h"

namespace vexa {

static const RegisterComponent<GarageVehicleInstantiator> registered("GarageVehicleInstantiator");
static constexpr float Patience = 2.5f;  // seconds until a turned car swings back

GarageVehicleInstantiator* GarageVehicleInstantiator::Instance() { return FindTheOne<GarageVehicleInstantiator>(); }

void GarageVehicleInstantiator::Initialize(const InventoryCarData& car) {
    CarValues* values = car.BaseCarValues();
    if (!values) return;
    std::string look = car.Id + car.SplatMapId;
    for (const std::string& color : car.ColorIds) look += "," + color;
    if (look == _shown) return;
    DestroyPreview();
    _shown = std::move(look);
    values->Colors = car.ColorIds;
    values->Colors.resize(3);
    values->CarSplatMap = car.SplatMapId;
    Object& shown = ParkCar(*values, inspPreviewParent);
    shown.SetLocalScale({0.86f, 0.86f, 0.86f});
    Scale(shown, 1, 0.35f).SetEase(Ease::OutBack).SetTarget(&shown);
}

void GarageVehicleInstantiator::DestroyPreview() {
    for (Object* child : inspPreviewParent->Children()) child->Destroy();
    _shown.clear();
}

void GarageVehicleInstantiator::Turn(float degrees) {
    _turned += degrees;
    _speed = degrees / std::max(Time::Delta(), 0.001f);
    _sinceTouch = 0;
}

void GarageVehicleInstantiator::LookClosely(bool closely) {
    Tween::KillAll(Eye);
    MoveLocal(*Eye, closely ? NearPlace : FarPlace, 0.5f).SetEase(Ease::InOutCubic).SetTarget(Eye);
}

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
