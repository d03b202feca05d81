#pragma once

#include "engine/physics/Surface.h"
#include "vehicle/drive/FrictionPreset.h"

namespace vexa {

// What one kind of ground does to a wheel.
struct GroundMaterialFrictions {
    std::string groundMaterial;  // the name of the Surface that colliders of this ground have
    float slip = 0.25f;          // a wheel skids when it slips by more than this
    std::string TireSkidSound;
    std::string TireSound;
    FrictionPresetEnum FrictionEnum = FrictionPresetEnum::TarmacDry;
    bool HitToPlayParticles = false;  // particles come always, not only when the wheel skids
    bool HitToSlowDown = false;       // the car loses speed once, when a wheel comes onto this ground
    float Drag = 0;         // how hard a wheel on this ground brakes the car, as a share of the car's OffRoadSlowDown
    float GroundBumpy = 0;  // how hard the ground shakes the wheel; above 0 the wheel is off the road
    bool IsSkidmarks = true;
    std::string groundParticles;  // template

    const Surface* Material = nullptr;  // the surface that groundMaterial names

    static void Describe(auto& type) {
        using G = GroundMaterialFrictions;
        type.Field("groundMaterial", &G::groundMaterial);
        type.Field("slip", &G::slip);
        type.Field("TireSkidSound", &G::TireSkidSound);
        type.Field("TireSound", &G::TireSound);
        type.Field("FrictionEnum", &G::FrictionEnum);
        type.Field("HitToPlayParticles", &G::HitToPlayParticles);
        type.Field("HitToSlowDown", &G::HitToSlowDown);
        type.Field("Drag", &G::Drag);
        type.Field("GroundBumpy", &G::GroundBumpy);
        type.Field("IsSkidmarks", &G::IsSkidmarks);
        type.Field("groundParticles", &G::groundParticles);
    }
};

// The grounds of the game; content/config/Drv_GroundMaterials.json.
struct Drv_GroundMaterials {
    std::vector<GroundMaterialFrictions> frictions;

    static const Drv_GroundMaterials& Instance();

    static void Describe(auto& type) { type.Field("frictions", &Drv_GroundMaterials::frictions); }
};

}  // namespace vexa
