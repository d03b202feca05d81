/*
 * Rebuilds one car object to show whichever car values it is given, then fades it in.
 * SetPreviewCar has to come first, because SetCustomization paints with the values stored there.
 * Wheels, suspension, mass and chassis are set before the default cosmetics, which need the
 * chassis.
 */
#include "spare/vehicle/PreviewCar.h"

#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/CarPaint.h"
#include "vehicle/drive/CenterOfMass.h"

namespace vexa {

static RegisterComponent<PreviewCar> registered("PreviewCar");

bool PreviewCar::SetPreviewCar(const CarValues& values) {
    // Only the address is kept, so the caller's values must live on for as long as this car may be
    // painted.
    Values = &values;
    SetPreviewCarValues(values);
    return true;  // every car can be shown
}

void PreviewCar::SetCustomization(const std::string& skin, const std::vector<std::string>& colors, Object& chassis) {
    Look = {colors, skin};
    CarPaint::ApplyCustomization(*Values, Look, chassis);
    Start(FadeIn(&Owner()));
}

void PreviewCar::SetPreviewCarValues(const CarValues& values) {
    Drv_CarControllerV3& car = *inspCarController;
    SetCarWheels(values);
    constexpr float UsualHandling = 1;  // a car that handles better has broader wheels
    SetWheelSizes(values, UsualHandling);
    for (Drv_WheelCollider* wheel : car.allWheelColliders) wheel->MyStart();
    GetSuspensionHandling().SetPreviewSuspensions(values);
    SetMass(car.rigid(), values.CarMass);
    constexpr bool IsPreview = true;
    MakeChassis(values, IsPreview);
    DestroyPreviousCar();  // the parts that the new ones have replaced
    CarPaint::ApplyDefaultCosmetics(values, Look, *InstantiatedCarChassis);
    if (CenterOfMass* center = car.COM()) center->SetCenterOfMassOffset(values.CenterOfMass);
    car.SetAIController(false);
    car.rigid().SetLocks(HeldOnTheGrid);
    Start(FadeIn(&Owner()));
}

}  // namespace vexa
