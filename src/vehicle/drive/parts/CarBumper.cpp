#include "vehicle/drive/parts/CarBumper.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "engine/graphics/FollowCamera.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static constexpr float LightTouch = 2.5f;  // metres a second; cars side by side don't spray sparks
static constexpr float BodyFriction = 0.6f, RubsFullyFrom = 70;  // km/h
static constexpr const char* VehicleTag = "Vehicle";

void CarBumper::MakeSparks() {
    const std::string& effect = Drv_Settings::Instance().contactParticles;
    Object& sparks = Object::Create("All Contact Particles", &_car.Owner());
    if (effect.empty() || Application::IsHeadless()) return;
    for (int i = 0; i < maximumContactSparkle; ++i) {
        Object* made = Instantiate(effect, &sparks);
        Particles* spark = made ? made->GetInChildren<Particles>() : nullptr;
        if (!spark) continue;
        spark->IsEmitting = false;
        _contactSparks.push_back(spark);
    }
}

void CarBumper::PlayCrash(const std::string& clip) {
    AudioSource* crash = _car.inspCrashAudioSource;
    if (!crash || crash->IsPlaying() || !SoundManager::SoundsEnabled()) return;
    crash->MinDistance = 5;
    crash->MaxDistance = 20;
    crash->Clip = clip;
    crash->Play();
}

void CarBumper::FeelWall(const Contact& contact) {
    const float force = std::abs(Dot(contact.RelativeVelocity, contact.Normal));
    if (std::abs(contact.Normal.Y) > 0.5f || force < minimumCollisionForce) return;
    FollowCamera::ShakeMain(force > 3 * minimumCollisionForce ? 1 : 0);
    // From the lightest to the heaviest; no chance, so that a race goes on the same without sounds.
    const std::vector<std::string>& clips = Drv_Settings::Instance().crashClips;
    if (clips.empty()) return;
    const auto strength = static_cast<std::size_t>(force / minimumCollisionForce) - 1;
    PlayCrash(clips[std::min(strength, clips.size() - 1)]);
}

void CarBumper::SlideAlongWalls() {
    const float rubs = Clamp01(_car.speed() / RubsFullyFrom);
    _car.rigid().SetFriction(BodyFriction * rubs * rubs);
}

void CarBumper::Hit(const Contact& contact) {
    const Object& other = contact.OtherBody ? contact.OtherBody->Owner() : contact.Other->Owner();
    if (other.Tag != VehicleTag && _car.Stunts.AirNow) _car.Stunts.StopAir();
    if (!_car.Stunts.AirNow && std::abs(contact.Normal.Y) < 0.5f) _car.Stunts.ForbidAir();
    if (other.Tag != VehicleTag) {
        if (_car.IsLocal) FeelWall(contact);
        return;
    }
    if (_car.IsPlayer) {
        if (Length(contact.RelativeVelocity) < minimumCollisionForce) return;
        const std::vector<std::string>& clips = Drv_Settings::Instance().crashClips;
        if (_car.IsLocal && SoundManager::SoundsEnabled() && !clips.empty()) PlayCrash(Random::Shared().Pick(clips));
        // Nobody is thrown about by a car that brakes behind the finish.
        if (contact.OtherBody && _car.canControl()) {
            // Away from this car and along the ground, no harder than they met: along the way that they moved, a
            // faster car that brushes past would be thrown back into this one.
            const Vector3 away = Normalized(Vector3{-contact.Normal.X, 0, -contact.Normal.Z});
            const float closing = std::clamp(Dot(contact.RelativeVelocity, away), 0.0f, PlayerCollisionImpulse);
            contact.OtherBody->PushBy(away * closing, Push::Velocity);
        }
        if (_car.IsLocal) FollowCamera::ShakeMain(1);
    }
    if (!_car.canControl()) _car.rigid().SetLocks(LockNone);
    if (Length(contact.RelativeVelocity) < LightTouch) return;
    for (const Ref<Particles>& spark : _contactSparks) {
        if (!spark) continue;
        spark->Owner().SetPosition(contact.Point);
        spark->IsEmitting = true;
        spark->Play();
    }
}

}  // namespace vexa
