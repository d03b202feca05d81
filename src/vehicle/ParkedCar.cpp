/*
 * Assembles a car for show from the body and wheels of CarModels, and paints it. No physics
 * settles it, so heights are set by hand to make it stand on the ground at y = 0.
 */
#include "vehicle/ParkedCar.h"

#include "engine/graphics/SpriteRenderer.h"
#include "vehicle/BodySkin.h"
#include "vehicle/CarChassisEffects.h"
#include "vehicle/CarModels.h"
#include "vehicle/CarPaint.h"
#include "vehicle/DriverLoader.h"

namespace vexa {

Object& ParkCar(const CarValues& values, Object* parent, bool ghost) {
    Object& car = Object::Create(values.File, parent);
    Object& body = CarModels::MakeBody(values, car, ghost);
    CarPaint::ApplyDefaultCosmetics(values, body);
    if (auto* driver = body.Get<DriverLoader>()) driver->MyStart();
    const BodySkin skin(values);
    Object& shade = Object::Create("Shade", &car);
    // Just above the ground, since two surfaces at the same height would flicker.
    shade.SetLocalPosition({0, 0.01f, (skin.NoseEnd() + skin.TailEnd()) / 2});
    shade.SetLocalRotation(Quaternion::LookRotation(-Vector3::Up, Vector3::Forward));
    SpriteRenderer& spot = shade.Add<SpriteRenderer>();
    spot.Texture = CarChassisEffects::ShadowPicture();
    // The shade reaches 0.45 beyond the car on each side. A nose at 2.1 and a tail at -1.9 give a
    // length of 4.9.
    spot.Size = {skin.HalfWidthAt(0) * 2 + 0.9f, skin.NoseEnd() - skin.TailEnd() + 0.9f};
    for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
        Object& wheel = CarModels::MakeWheel(values, place, car, ghost);
        Vector3 hub = CarModels::WheelPosition(values, place);
        // Replaces the height of the wheel's mount, so that the tyre just touches the ground.
        hub.Y = values.WheelRadius;
        wheel.SetLocalPosition(hub);
        // Front wheels stand slightly steered.
        if (hub.Z > 0) wheel.SetLocalRotation(Quaternion::Euler(0, -16, 0));
    }
    return car;
}

}  // namespace vexa
