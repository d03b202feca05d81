#include "vehicle/effects/CarChassisEffects.h"

#include "engine/physics/Physics.h"
#include "vehicle/drive/Drv_Chassis.h"
#include "vehicle/effects/OutOfTheWay.h"

namespace vexa {

static RegisterComponent<CarChassisEffects> registered("CarChassisEffects");

static constexpr float GroundRay = 32;        // metres below the car in which the ground is looked for
static constexpr float LandingHeight = 0.9f;  // metres above the ground at which a car has landed

static LayerMask Road() {
    static const LayerMask road = 1u << Physics::Layer("Track");
    return road;
}

std::shared_ptr<Texture> CarChassisEffects::ShadowPicture() {
    static const std::shared_ptr<Texture> picture = [] {
        constexpr int Side = 64;  // pixels
        // The Linear filter makes no mipmaps: far off, they would give the shadow a hard edge.
        auto made = Texture::Create(Side, Side, {Texture::Filter::Linear, /*repeats=*/false});
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                const Vector2 off{(static_cast<float>(x) + 0.5f) / Side * 2 - 1,
                                  (static_cast<float>(y) + 0.5f) / Side * 2 - 1};
                // 0 in the middle of the shadow and 1 at its border. The border is a square with round corners, like a
                // car from above.
                const float outward =
                    std::pow(std::pow(std::abs(off.X), 4.0f) + std::pow(std::abs(off.Y), 4.0f), 0.25f);
                made->SetPixel(x, y, {0, 0, 0, 0.62f * SmoothStep(0, 1, (1 - outward) * 2.2f)});
            }
        }
        made->Apply();
        return made;
    }();
    return picture;
}

void CarChassisEffects::MyStart(Drv_CarControllerV3& controller, Vector3 effectPosition, Vector2 shadowSize) {
    _carControl = &controller;
    if (ObjVFXTopSpeed) {
        ObjVFXTopSpeed->SetLocalPosition(effectPosition);
        ObjVFXTopSpeed->SetActive(false);
    }
    controller.OnDrvCarHitMaxspeed.Add(this, [this](bool on) { PlayTopSpeedEffect(on); });
    controller.OnDrvPlayerDisapled.Add(this, [this](Vector3, bool) { PlayTopSpeedEffect(false); });
    if (ObjDriftLeft) controller.Stunts.VFXDriftLeft = ObjDriftLeft->GetInChildren<Particles>();
    if (ObjDriftRight) controller.Stunts.VFXDriftRight = ObjDriftRight->GetInChildren<Particles>();
    if (!inspShadow) return;
    inspShadow->Texture = ShadowPicture();
    inspShadow->Size = shadowSize;
}

void CarChassisEffects::PlayTopSpeedEffect(bool on) {
    if (ObjVFXTopSpeed) ObjVFXTopSpeed->SetActive(on && _carControl && _carControl->IsLocal);
}

void CarChassisEffects::OnLateFrame() {
    if (!_carControl) {  // the car was destroyed
        Owner().Destroy();
        return;
    }
    const Object& car = _carControl->Owner();
    Owner().SetPlace(car.Position(), Quaternion::Euler(0, car.Rotation().EulerAngles().Y, 0));
    FadeWith(car);
    const Drv_Chassis* body = _carControl->ChassisScript();
    const bool isSeen = !body || body->IsVisible();
    if (Beam) Beam->SetEnabled(isSeen && _carControl->IsLocal);
    const RayHit ground = Physics::Ray(car.Position(), -car.Up(), GroundRay, Road());
    if (ground) RaiseDustAtLanding(ground.Distance);
    if (!inspShadow) return;
    inspShadow->SetEnabled(ground && isSeen);
    if (!ground) return;
    // This shadow is whole while the car is up to 0.5 m above the ground, and gone at 1.2 m. In the air the car has
    // only the shadow that the sun throws.
    inspShadow->Tint.A = Clamp01(1 - 1.5f * (ground.Distance - 0.5f)) * _opacity;
    if (inspShadow->Tint.A > 0) LayShadow(car, ground);
}

void CarChassisEffects::FadeWith(const Object& car) {
    const auto* fade = car.Get<OutOfTheWay>();
    const bool isGone = !car.IsActive();  // as when its driver has left an online race
    const float opacity = isGone ? 0 : fade ? fade->Opacity() : 1;
    if (opacity == _opacity) return;
    _opacity = opacity;
    for (Particles* effect : Owner().GetAllInChildren<Particles>(InactiveToo)) effect->Opacity = opacity;
}

// Tilts the shadow to fit the road below all four corners. Otherwise a corner would sink into a road that bends.
void CarChassisEffects::LayShadow(const Object& car, const RayHit& middle) {
    // The road's plane is taken at `middle`. Below a corner, the road counts when it is at most this many metres above
    // or below the plane. A corner without such a road stays on the plane.
    constexpr float Reach = 0.5f;
    constexpr float AboveRoad = 0.04f;  // metres, so that the road doesn't hide the shadow
    const Vector3 ahead = Normalized(ProjectOnPlane(car.Forward(), middle.Normal)) * (inspShadow->Size.Y / 2);
    const Vector3 right = Cross(middle.Normal, Normalized(ahead)) * (inspShadow->Size.X / 2);
    const auto heightAt = [&](Vector3 off) {
        const Vector3 from = middle.Point + off + middle.Normal * Reach;
        const RayHit ground = Physics::Ray(from, -middle.Normal, 2 * Reach, Road());
        return ground ? Reach - ground.Distance : 0;
    };
    const float frontLeft = heightAt(ahead - right), frontRight = heightAt(ahead + right);
    const float backLeft = heightAt(-ahead - right), backRight = heightAt(-ahead + right);
    const Vector3 along = ahead + middle.Normal * ((frontLeft + frontRight - backLeft - backRight) / 4);
    const Vector3 aside = right + middle.Normal * ((frontRight + backRight - frontLeft - backLeft) / 4);
    const float height = (frontLeft + frontRight + backLeft + backRight) / 4;
    // The shadow's picture lies in the x-y plane of its object: y leads ahead, and z down into the road.
    const Vector3 down = -Cross(along, aside);
    inspShadow->Owner().SetPlace(middle.Point + middle.Normal * (height + AboveRoad),
                                 Quaternion::LookRotation(down, along));
}

// `height` is how high the car is above the ground, in metres. After a landing, the car raises dust again only when it
// has been higher than GroundHitEffectDistance.
void CarChassisEffects::RaiseDustAtLanding(float height) {
    if (height < LandingHeight && !_hasLanded) {
        _hasLanded = true;
        if (ObjGroundHit) ObjGroundHit->Play();
    } else if (height > GroundHitEffectDistance) {
        _hasLanded = false;
    }
}

}  // namespace vexa
