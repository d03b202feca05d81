#pragma once

#include "engine/graphics/Headlights.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/SpriteRenderer.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// What goes with a car over the ground: its shadow, its light, the particles at top speed, drift smoke and the dust
// of a landing.
class CarChassisEffects : public Component {
public:
    Ref<Object> ObjVFXTopSpeed;
    Ref<Object> ObjDriftLeft, ObjDriftRight;
    Ref<Particles> ObjGroundHit;
    Ref<SpriteRenderer> inspShadow;
    Ref<Headlights> Beam;  // only on for the player's own car
    // In metres. A car that was higher than this above the ground raises dust when it lands.
    float GroundHitEffectDistance = 3.5f;

    // Follows the car from now on. The particles at top speed come from `effectPosition`, as seen from the car.
    void MyStart(Drv_CarControllerV3& controller, Vector3 effectPosition, Vector2 shadowSize);
    void PlayTopSpeedEffect(bool on);

    // A soft dark spot that every shadow shares.
    static std::shared_ptr<Texture> ShadowPicture();

    void OnLateFrame() override;

    static void Describe(auto& type) {
        using C = CarChassisEffects;
        type.Field("ObjVFXTopSpeed", &C::ObjVFXTopSpeed);
        type.Field("ObjDriftLeft", &C::ObjDriftLeft);
        type.Field("ObjDriftRight", &C::ObjDriftRight);
        type.Field("ObjGroundHit", &C::ObjGroundHit);
        type.Field("inspShadow", &C::inspShadow);
        type.Field("Beam", &C::Beam);
        type.Field("GroundHitEffectDistance", &C::GroundHitEffectDistance);
    }

private:
    // A rival's car fades away while it blocks the camera's view, and is gone once he has left an online race. Its
    // effects go with it.
    void FadeWith(const Object& car);
    void RaiseDustAtLanding(float height);
    // Lays the shadow on the road. `middle` is where the road lies below the car.
    void LayShadow(const Object& car, const RayHit& middle);

    Ref<Drv_CarControllerV3> _carControl;
    float _opacity = 1;  // how opaque the car is
    bool _hasLanded = true;
};

}  // namespace vexa
