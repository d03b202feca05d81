#include "spare/vehicle/PreviewCar.h"

#include "engine/graphics/MeshRenderer.h"
#include "vehicle/body/CarPaint.h"
#include "vehicle/drive/CenterOfMass.h"

namespace vexa {

static RegisterComponent<PreviewCar> registered("PreviewCar");

bool PreviewCar::SetPreviewCar(const CarValues& values) {
    Values = &values;
    SetPreviewCarValues(values);
    return true;
}

void PreviewCar::SetCustomization(const std::string& splatId, const std::vector<std::string>& colors, Object& chassis) {
    Look = {colors, splatId};
    CarPaint::ApplyCustomization(Look, chassis);
    Start(FadeRoutine(0.5f));
}

void PreviewCar::SetPreviewCarValues(const CarValues& values) {
    Drv_CarControllerV3& car = *inspCarController;
    SetCarWheels(values);
    SetWheelSizes(values, 1);
    for (Drv_WheelCollider* wheel : car.allWheelColliders) wheel->MyStart();
    GetSuspensionHandling().SetPreviewSuspensions(values);
    SetMass(car.rigid(), values.CarMass);
    MakeChassis(values, true);
    DestroyPreviousCar();
    CarPaint::ApplyDefaultCosmetics(values, Look, *InstantiatedCarChassis);
    if (CenterOfMass* center = car.COM()) center->SetCenterOfMassOffset(values.CenterOfMass);
    car.SetAIController(false);
    car.rigid().SetLocks(HeldOnTheGrid);
    Start(FadeRoutine(0.5f));
}

Routine PreviewCar::FadeRoutine(float time) {
    // Other cars share these materials, so that this one fades in with copies.
    struct Fading {
        Ref<MeshRenderer> Shown;
        std::string Part;
        std::shared_ptr<Material> Own, Copy;
    };
    std::vector<Fading> all;
    for (MeshRenderer* renderer : Owner().GetAllInChildren<MeshRenderer>()) {
        if (!renderer->GetMesh()) continue;
        for (const MeshPart& part : renderer->GetMesh()->Parts) {
            const std::shared_ptr<Material> own = renderer->GetMaterial(part.Material);
            all.push_back({renderer, part.Material, own, own->Clone()});
            renderer->SetMaterial(part.Material, all.back().Copy);
        }
    }
    for (float passed = 0; passed < time; passed += Time::Delta()) {
        for (const Fading& fading : all) fading.Copy->SetOpacity(Clamp01(passed / time));
        co_await EndOfFrame();
    }
    for (const Fading& fading : all)
        if (fading.Shown && fading.Shown->GetMaterial(fading.Part) == fading.Copy)
            fading.Shown->SetMaterial(fading.Part, fading.Own);
}

}  // namespace vexa
