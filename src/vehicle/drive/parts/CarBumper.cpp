#include "vehicle/drive/parts/CarBumper.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/sound/SoundManager.h"
#include "engine/base/Application.h"
#include "engine/graphics/FollowCamera.h"
#include "vehicle/drive/CarHull.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/drive/Drv_Chassis.h"

namespace vexa {

static constexpr float LightTouch = 2.5f;  // metres a second; cars side by side don't spray sparks
static constexpr float BodyFriction = 0.6f, RubsFullyFrom = 70;  // km/h
static constexpr float WallGrip = 0.2f;     // the speed along a wall falls by this share of the speed into it
static constexpr float Scraping = 9;        // metres a second squared that a fast car loses while it leans on a wall
static constexpr float NewHit = 0.2f;       // seconds: a wall that wasn't touched for longer is felt as a new hit
static constexpr float StillLeans = 0.15f;  // seconds for which a car still leans on a wall that it has touched
static constexpr float Touch = 0.02f;       // metres that a car may sink into a wall, so that the touch is felt
static constexpr float SparksFrom = 30;     // km/h
// Sparks in each step of a scrape, and more for each metre a second into the wall.
static constexpr float ScrapeSparks = 12, SparksPerForce = 4;
static constexpr int HitSparks = 12;        // sparks when two cars meet
static constexpr float SparksKeep = 0.55f;  // share of the car's speed with which sparks fly on
static constexpr float Beside = 0.1f;       // metres between two cars that still push each other
static constexpr float KeptInBump = 0.8f;   // share of the speed lost to a rival that a player's car gets back
static constexpr float TyresTake = 0.6f;    // metres a second that a car may lose to its tyres in a step
static constexpr float OnTop = 0.3f;        // metres between two cars, one on the other
static constexpr float OnTopFor = 0.05f;    // seconds on top before a car slides off: a mere touch is shorter
static constexpr float SlidesAt = 3.5f;     // metres a second, sideways off the car below
static constexpr float SlidingOff = 30;     // metres a second squared, until the upper car slides at SlidesAt
static constexpr float RoomBeside = 3;      // metres from the middle of the car below to a wall
static constexpr const char* VehicleTag = "Vehicle";

static RayHit FindWall(Vector3 from, Vector3 way, float length) {
    static const LayerMask walls = 1u << Physics::Layer("LevelObjectCollider") | 1u << Physics::Layer("Track") |
                                   1u << Physics::Layer("Scenery") | 1u << Physics::Layer("Default");
    const RayHit hit = Physics::Ray(from, way, length, walls);
    return hit && std::abs(hit.Normal.Y) < 0.5f ? hit : RayHit{};
}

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
        if (const Object* dust = made->Find("Dust")) _dust = dust->Get<Particles>();
    }
}

// The harder the hit, the heavier the clip. No clip is drawn by chance, so that a race goes on the same without sounds.
void CarBumper::PlayCrash(float force) {
    AudioSource* crash = _car.inspCrashAudioSource;
    const std::vector<std::string>& clips = Drv_Settings::Instance().crashClips;
    if (!crash || clips.empty() || crash->IsPlaying() || !SoundManager::SoundsEnabled()) return;
    const auto strength = static_cast<std::size_t>(1.5f * (force / minimumCollisionForce - 1));
    crash->Clip = clips[std::min(strength, clips.size() - 1)];
    crash->Play();
}

void CarBumper::FeelWall(const Reach& reach, float force) {
    if (!_car.IsLocal || force < minimumCollisionForce) return;
    const bool isHard = force > 2 * minimumCollisionForce;
    FollowCamera::ShakeMain(isHard ? FollowCamera::HeavyShake : FollowCamera::FirmShake);
    PlayCrash(force);
    if (Drv_Chassis* body = _car.ChassisScript()) body->Jolt(_car.Owner().Rotation().Inverse() * reach.Out * -force);
    if (!_dust) return;
    _dust->Owner().SetPosition(reach.Point);
    _dust->Play(_car.rigid().Velocity());
}

// Sparks fly on with the car: otherwise the camera would pass them at once. They stay in the plane in which the two
// surfaces meet, so that none gets into the cabin.
void CarBumper::Spray(Vector3 from, Vector3 out, int count) {
    if (_contactSparks.empty() || !_contactSparks.front()) return;
    Particles& sparks = *_contactSparks.front();  // makes all of the car's sparks
    const Vector3 along = ProjectOnPlane(_car.rigid().Velocity(), out);
    sparks.Owner().SetPlace(from, Quaternion::LookRotation(Vector3::Up - Normalized(along) * 0.6f, Vector3::Up));
    const std::size_t before = sparks.Alive().size();
    sparks.Emit(count);
    for (Particle& spark : std::span(sparks.Alive()).subspan(before)) {
        spark.Position = from + ProjectOnPlane(spark.Position - from, out);
        spark.Velocity = ProjectOnPlane(spark.Velocity, out) + along * SparksKeep;
    }
}

// Sparks come as a shower in a hit, and as a trickle while the car scrapes.
void CarBumper::StrikeSparks(const Reach& reach, float force) {
    if (_car.speed() < SparksFrom) return;
    // Sparks come from the lower rear end of the flank that leans on the wall: at the nose the car itself would hide
    // them.
    const Vector3 along = Normalized(ProjectOnPlane(_car.rigid().Velocity(), reach.Out));
    Spray(reach.Point - along * (_hull->Size.Z * 0.6f) - Vector3::Up * 0.35f, reach.Out,
          static_cast<int>(ScrapeSparks + SparksPerForce * std::max(force, 0.0f)));
}

CarBumper::Reach CarBumper::ReachIntoWall() const {
    const Quaternion rotation = _car.rigid().StepRotation();
    const Vector3 middle = _hull->Owner().Position(), half = _hull->Size * 0.5f;
    const Vector3 moves = _car.rigid().Velocity() * Time::FixedStep;
    Reach deepest;
    for (const float right : {-half.X, half.X}) {
        for (const float forward : {-half.Z, half.Z}) {
            const Vector3 corner = rotation * Vector3{right, 0, forward};
            const Vector3 way = corner + moves;
            const float length = Length(way);
            const RayHit hit = FindWall(middle, way, length);
            if (!hit) continue;
            // How far the rest of the way, behind the wall's surface, leads into the wall.
            const float depth = (length - hit.Distance) / length * -Dot(way, hit.Normal);
            if (depth > deepest.Depth) deepest = {depth, hit.Normal, hit.Point};
        }
    }
    return deepest;
}

// Acts before the bodies meet: in one step a fast car would get so deep into a wall that it is thrown about, or
// through.
void CarBumper::SlideAlongWalls() {
    const float pace = Clamp01(_car.speed() / RubsFullyFrom);
    _car.rigid().SetFriction(BodyFriction * pace * pace);
    _sinceWall += Time::FixedStep;
    _course = Lerp(_course, _car.rigid().Velocity(), Time::FixedStep);  // the mean of the last moments, for CarSteering
    if (!_hull) _hull = HullOf(_car.Owner());
    if (!_hull || _car.rigid().Kinematic) return;
    if (_sinceWall < StillLeans) {
        const Vector3 velocity = _car.rigid().Velocity();
        _car.rigid().SetVelocity(velocity - Normalized(velocity) * (Scraping * pace * pace * Time::FixedStep));
    }
    const Reach reach = ReachIntoWall();
    if (reach.Depth <= 0) return;
    // The push goes along the road: on a bank the way out of a wall leads up or down, too, and the car would hop on
    // beside it.
    const Vector3 road = _car.RoadNormal(), out = Normalized(ProjectOnPlane(reach.Out, road));
    const Vector3 velocity = _car.rigid().Velocity();
    const float into = -Dot(velocity, out);
    // The part of that speed which would carry the car deeper into the wall than a touch.
    const float stopped = std::min(into, (reach.Depth - Touch) / Time::FixedStep);
    if (_sinceWall > NewHit) FeelWall(reach, into);
    StrikeSparks(reach, into);
    _wall = out;
    _sinceWall = 0;
    if (stopped <= 0) return;
    const Vector3 along = ProjectOnPlane(velocity, road) + out * into;
    const float lost = std::min(stopped * WallGrip / std::max(Length(along), 0.1f), 1.0f);
    _car.rigid().SetVelocity(velocity + out * stopped - along * lost);
}

void CarBumper::PushRivalsAway() {
    if (!_car.IsPlayer || !_car.canControl() || _car.rigid().Kinematic || !_lastMet || _lastMet->Kinematic) return;
    const auto* rival = _lastMet->Owner().Get<Drv_CarControllerV3>();
    if (!rival || rival->IsPlayer || !AreTouching(_hull, _hullMet, Beside)) return;
    const Vector3 course = Normalized(ProjectOnPlane(_before, _car.RoadNormal()));
    if (Dot(rival->Bumper.Wall(StillLeans), course) < 0) return;  // a rival at a wall can't give way
    const float speed = Dot(_car.rigid().Velocity(), course);
    const float regained = KeptInBump * (Dot(_before, course) - speed - TyresTake);
    if (regained <= 0) return;
    _car.rigid().PushBy(course * regained, Push::Velocity);
    // The rival's tyres would hold him in the way, so he gets the same speed; but he isn't thrown ahead.
    const float slower = speed + regained - Dot(_lastMet->Velocity(), course);
    _lastMet->PushBy(course * std::clamp(slower, 0.0f, regained), Push::Velocity);
}

void CarBumper::SlideOffCars() {
    _before = _car.rigid().Velocity();  // for PushRivalsAway, in the next step
    const bool touches = _lastMet && AreTouching(_hull, _hullMet, Beside);
    _sinceCar = touches ? 0 : _sinceCar + Time::FixedStep;  // for IsPushed
    _onCar = IsOnCar() ? _onCar + Time::FixedStep : 0;
    if (_onCar < OnTopFor) return;
    const Vector3 right = _lastMet->StepRotation() * Vector3::Right;
    const float side = Dot(_car.rigid().StepPosition() - _lastMet->StepPosition(), right);
    const Vector3 below = _hullMet->Owner().Position();
    Vector3 way = right * std::copysign(1.0f, side);  // to the nearer side, unless only the other one is free of walls
    if (FindWall(below, way, RoomBeside) && !FindWall(below, -way, RoomBeside)) way = -way;
    const float slower = SlidesAt - Dot(_car.rigid().Velocity() - _lastMet->Velocity(), way);
    if (!_car.canControl()) _car.rigid().SetLocks(LockNone);  // a car that has parked behind the finish is locked
    _car.rigid().PushBy(way * std::clamp(slower, 0.0f, SlidingOff * Time::FixedStep), Push::Velocity);
}

bool CarBumper::IsOnCar() const {
    if (!_lastMet || !_hull || _car.GetInAirWheelsCount() < 2) return false;
    const Vector3 up = _lastMet->StepRotation() * Vector3::Up;  // a car that is merely ahead on a slope isn't on top
    return Dot(_car.rigid().StepPosition() - _lastMet->StepPosition(), up) >= OnTop &&
           AreTouching(_hull, _hullMet, OnTop);
}

void CarBumper::Hit(const Contact& contact) {
    const Object& other = contact.OtherBody ? contact.OtherBody->Owner() : contact.Other->Owner();
    if (other.Tag != VehicleTag) {
        // Whatever the car hits ends its jump, and no jump off a wall earns points.
        if (_car.Stunts.AirNow) _car.Stunts.StopAir();
        if (std::abs(contact.Normal.Y) < 0.5f) _car.Stunts.ForbidAir();
        return;
    }
    if (_lastMet.Get() != contact.OtherBody) _hullMet = HullOf(other);
    _lastMet = contact.OtherBody;
    _sinceCar = 0;
    if (_car.IsPlayer) {
        const float force = Length(contact.RelativeVelocity);
        if (force < minimumCollisionForce) return;
        if (_car.IsLocal) PlayCrash(force);
        // Nobody is thrown about by a car that brakes behind the finish.
        if (contact.OtherBody && _car.canControl()) {
            // The other car is pushed away from this one along the ground, the harder they met: a touch throws nobody
            // ahead. Pushed along its own way, a faster car that brushes past would be thrown back into this one.
            const Vector3 away = Normalized(Vector3{-contact.Normal.X, 0, -contact.Normal.Z});
            const float more = Dot(contact.RelativeVelocity, away) - minimumCollisionForce;
            contact.OtherBody->SetLocks(LockNone);  // one that has parked behind the finish
            contact.OtherBody->PushBy(away * std::clamp(more, 0.0f, PlayerCollisionImpulse), Push::Velocity);
        }
        if (_car.IsLocal) FollowCamera::ShakeMain(FollowCamera::FirmShake);
    }
    if (!_car.canControl()) _car.rigid().SetLocks(LockNone);
    if (Length(contact.RelativeVelocity) < LightTouch) return;
    Spray(contact.Point, contact.Normal, HitSparks);
}

}  // namespace vexa
