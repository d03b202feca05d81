#include "vehicle/assembly/ParkedCar.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/SpriteRenderer.h"
#include "engine/physics/Physics.h"
#include "vehicle/body/BodySkin.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/body/CarPaint.h"
#include "vehicle/body/DriverLoader.h"
#include "vehicle/drive/SteeredWheel.h"
#include "vehicle/effects/CarChassisEffects.h"

namespace vexa {

static void CoverWith(MeshRenderer& renderer, const std::shared_ptr<Material>& look) {
    renderer.SetMaterial(look);
    if (!renderer.GetMesh()) return;
    for (const MeshPart& part : renderer.GetMesh()->Parts) renderer.SetMaterial(part.Material, look);
}

// How far from the car's middle a wheel may stand, so that the lip of its arch lies over the tyre.
static float ReachUnderArch(const BodySkin& skin, float axle, float tyreWidth) {
    constexpr float Covered = 0.015f;  // metres from the tyre's outer edge to the lip
    const BodyArches& arches = skin.Design().Arches;
    if (arches.IsOpen) return std::numeric_limits<float>::max();
    const auto lip = [&](float z) { return skin.On(BodySide::Flank, {z, skin.WheelRadius()}, arches.Flare).X; };
    return std::min(lip(axle - skin.ArchRadius()), lip(axle + skin.ArchRadius())) - Covered - tyreWidth / 2;
}

static void AddShade(Object& car, const BodySkin& skin) {
    constexpr float Wider = 0.9f;  // metres by which the shade is wider and longer than the car: its edges fade
    Object& shade = Object::Create("Shade", &car);
    shade.SetLocalPosition({0, 0.01f, (skin.NoseEnd() + skin.TailEnd()) / 2});
    shade.SetLocalRotation(Quaternion::LookRotation(-Vector3::Up, Vector3::Forward));
    SpriteRenderer& spot = shade.Add<SpriteRenderer>();
    spot.Texture = CarChassisEffects::ShadowPicture();
    spot.Size = {skin.HalfWidthAt(0) * 2 + Wider, skin.NoseEnd() - skin.TailEnd() + Wider};
}

// The front wheels are steered a little. They stand nearer to the middle, so that their edges stay under the arches.
static void AddWheels(Object& car, const CarValues& values, const BodySkin& skin) {
    constexpr float Steering = -7;  // degrees
    for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
        Object& wheel = CarModels::MakeWheel(values, place, car);
        Vector3 hub = CarModels::WheelPosition(values, place);
        hub.Y = values.WheelRadius;
        hub.X = std::copysign(std::min(std::abs(hub.X), ReachUnderArch(skin, hub.Z, values.WheelWidth)), hub.X);
        if (IsFront(place)) {
            hub.X -= std::copysign(SteeredReach(Steering, values.WheelRadius, values.WheelWidth), hub.X);
            wheel.SetLocalRotation(Quaternion::Euler(0, Steering, 0));
        }
        wheel.SetLocalPosition(hub);
    }
}

Object& ParkCar(const CarValues& values, Object* parent, const CarLook& look, bool willBeGhost) {
    Object& car = Object::Create(values.File, parent);
    const CarUse use = willBeGhost ? CarUse::Races : CarUse::Stands;  // a ghost's driver sits as in a race
    Object& body = CarModels::MakeBody(values, car, willBeGhost, use);
    CarPaint::ApplyDefaultCosmetics(values, look, body);
    if (auto* driver = body.Get<DriverLoader>()) driver->MyStart();  // seats him
    const BodySkin skin(values);
    AddShade(car, skin);
    AddWheels(car, values, skin);
    return car;
}

Routine FadeIn(Ref<Object> car, float seconds) {
    for (float shown = 0; car; shown += Time::Delta() / seconds) {
        for (MeshRenderer* part : car->GetAllInChildren<MeshRenderer>(InactiveToo)) part->Opacity = Clamp01(shown);
        if (shown >= 1) break;
        co_await NextFrame();
    }
}

std::shared_ptr<Material> TurnIntoGhost(Object& car, Color tint) {
    const std::shared_ptr<Material> look = Material::Named("ghost")->Clone();
    look->SetColor(tint);
    // The veil can't be seen, but it hides what lies behind it. It is drawn before the ghost. So only the ghost's
    // nearest surface shines, and not the surfaces behind that one.
    const std::shared_ptr<Material> veil = look->Clone();
    veil->SetBlending(Blend::DepthOnly);
    veil->SetQueue(look->Queue() - 1);
    for (MeshRenderer* renderer : car.GetAllInChildren<MeshRenderer>(InactiveToo)) {
        renderer->CastsShadow = false;
        MeshRenderer& shape = Object::Create("Veil", &renderer->Owner()).Add<MeshRenderer>();
        shape.TakeShape(*renderer);
        shape.CastsShadow = false;
        CoverWith(shape, veil);
        CoverWith(*renderer, look);
    }
    for (SpriteRenderer* shade : car.GetAllInChildren<SpriteRenderer>(InactiveToo)) shade->SetEnabled(false);
    for (Collider* hull : car.GetAllInChildren<Collider>(InactiveToo)) hull->SetEnabled(false);
    return look;
}

}  // namespace vexa
