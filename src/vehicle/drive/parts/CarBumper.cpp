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

static constexpr const char* VehicleTag = "Vehicle";
static constexpr float StillLeans = 0.15f;  // a car leans on a wall until this many seconds after touching it
static constexpr float Beside = 0.1f;       // metres between two cars that still push each other

// Tells a wall from the ground.
static bool IsSteep(Vector3 normal) { return std::abs(normal.Y) < 0.5f; }

static RayHit FindWall(Vector3 from, Vector3 way, float length) {
    static const LayerMask walls = 1u << Physics::Layer("LevelObjectCollider") | 1u << Physics::Layer("Track") |
                                   1u << Physics::Layer("Scenery") | 1u << Physics::Layer("Default");
    const RayHit hit = Physics::Ray(from, way, length, walls);
    return hit && IsSteep(hit.Normal) ? hit : RayHit{};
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

// Makes sparks at `from`, on a surface whose normal is `out`. They fly along the surface, so that none gets into the
// cabin. They also keep a part of the car's speed, so that the camera doesn't pass them at once.
void CarBumper::Spray(Vector3 from, Vector3 out, int count) {
    constexpr float KeptSpeed = 0.55f;  // share of the car's speed with which they fly on
    if (_contactSparks.empty() || !_contactSparks.front()) return;
    Particles& sparks = *_contactSparks.front();  // the only one, as long as maximumContactSparkle is 1
    const Vector3 along = ProjectOnPlane(_car.rigid().Velocity(), out);
    const Vector3 upAndBack = Vector3::Up - Normalized(along) * 0.6f;
    sparks.Owner().SetPlace(from, Quaternion::LookRotation(upAndBack, Vector3::Up));
    const std::size_t older = sparks.Alive().size();
    sparks.Emit(count);
    for (Particle& spark : std::span(sparks.Alive()).subspan(older)) {
        spark.Position = from + ProjectOnPlane(spark.Position - from, out);
        spark.Velocity = ProjectOnPlane(spark.Velocity, out) + along * KeptSpeed;
    }
}

// The harder the hit, the heavier the clip. A random choice would change the race, which draws from the same numbers.
void CarBumper::PlayCrash(float hitSpeed) {
    AudioSource* crash = _car.inspCrashAudioSource;
    const std::vector<std::string>& clips = Drv_Settings::Instance().crashClips;
    if (!crash || clips.empty() || crash->IsPlaying() || !SoundManager::SoundsEnabled()) return;
    const auto strength = static_cast<std::size_t>(1.5f * (hitSpeed / minimumCollisionForce - 1));
    crash->Clip = clips[std::min(strength, clips.size() - 1)];
    crash->Play();
}

void CarBumper::SlideAlongWalls() {
    constexpr float BodyFriction = 0.6f;
    constexpr float Scraping = 9;        // metres a second squared that a fast car loses while it leans on a wall
    constexpr float RubsFullyFrom = 70;  // km/h
    // The slower the car, the less the wall rubs.
    const float pace = Clamp01(_car.speed() / RubsFullyFrom);
    Body& body = _car.rigid();
    body.SetFriction(BodyFriction * pace * pace);
    _sinceWall += Time::FixedStep;
    // Follows the velocity slowly. So it still tells where the car was going when a wall has stopped the car.
    _course = Lerp(_course, body.Velocity(), Time::FixedStep);
    if (!_hull) _hull = HullOf(_car.Owner());
    if (!_hull || body.Kinematic) return;  // a kinematic car is just being put back on the road
    const bool leansOnWall = _sinceWall < StillLeans;
    if (leansOnWall) {
        const Vector3 velocity = body.Velocity();
        body.SetVelocity(velocity - Normalized(velocity) * (Scraping * pace * pace * Time::FixedStep));
    }
    const Reach reach = ReachIntoWall();
    if (reach.Depth > 0) MeetWall(reach);
}

// Looks from the middle of the hull to the places where its corners will be after this step.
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
            const float shareBehindWall = (length - hit.Distance) / length;
            const float depth = shareBehindWall * -Dot(way, hit.Normal);
            if (depth > deepest.Depth) deepest = {depth, hit.Normal, hit.Point};
        }
    }
    return deepest;
}

// Slows the car before it meets the wall. Otherwise a fast car would get deep into the wall in one step, and be thrown
// about or come out on the far side.
void CarBumper::MeetWall(const Reach& reach) {
    constexpr float NewHit = 0.2f;  // seconds: a wall that wasn't touched for longer is felt as a new hit
    constexpr float Touch = 0.02f;  // metres that a car may still get into a wall, so that physics notices the contact
    constexpr float WallGrip = 0.2f;  // the speed along a wall falls by this share of the speed that the wall stops
    // Where the road is banked, a push straight out of the wall would also lift the car off the road or press it down.
    // So `out` leads away from the wall along the road's surface.
    const Vector3 roadNormal = _car.RoadNormal();
    const Vector3 out = Normalized(ProjectOnPlane(reach.Out, roadNormal));
    const Vector3 velocity = _car.rigid().Velocity();
    const float into = -Dot(velocity, out);  // the speed with which the car moves towards the wall
    if (_sinceWall > NewHit) FeelWall(reach, into);
    StrikeSparks(reach, into);
    _wall = out;
    _sinceWall = 0;
    // The part of `into` that would carry the car deeper into the wall than a touch.
    const float stopped = std::min(into, (reach.Depth - Touch) / Time::FixedStep);
    if (stopped <= 0) return;
    // The velocity on the road, without the part that leads into the wall.
    const Vector3 along = ProjectOnPlane(velocity, roadNormal) + out * into;
    const float lostShare = std::min(stopped * WallGrip / std::max(Length(along), 0.1f), 1.0f);
    _car.rigid().SetVelocity(velocity + out * stopped - along * lostShare);
}

void CarBumper::FeelWall(const Reach& reach, float hitSpeed) {
    if (!_car.IsLocal || hitSpeed < minimumCollisionForce) return;
    const bool isHard = hitSpeed > 2 * minimumCollisionForce;
    FollowCamera::ShakeMain(isHard ? FollowCamera::HeavyShake : FollowCamera::FirmShake);
    PlayCrash(hitSpeed);
    if (Drv_Chassis* body = _car.ChassisScript()) body->Jolt(_car.Owner().Rotation().Inverse() * reach.Out * -hitSpeed);
    if (!_dust) return;
    _dust->Owner().SetPosition(reach.Point);
    _dust->Play(_car.rigid().Velocity());
}

// Sparks come as a shower in a hit, and as a trickle while the car scrapes. They leave the lower rear end of the flank
// that leans on the wall: at the nose the car itself would hide them.
void CarBumper::StrikeSparks(const Reach& reach, float hitSpeed) {
    constexpr float SlowestCar = 30;    // km/h
    constexpr float ScrapeSparks = 12;  // in each step
    constexpr float HitSparks = 4;      // in each step, for each metre a second with which the car moves into the wall
    if (_car.speed() < SlowestCar) return;
    const Vector3 along = Normalized(ProjectOnPlane(_car.rigid().Velocity(), reach.Out));
    const Vector3 rearEnd = reach.Point - along * (_hull->Size.Z * 0.6f) - Vector3::Up * 0.35f;
    Spray(rearEnd, reach.Out, static_cast<int>(ScrapeSparks + HitSparks * std::max(hitSpeed, 0.0f)));
}

void CarBumper::Hit(const Contact& contact) {
    const Object& other = contact.OtherBody ? contact.OtherBody->Owner() : contact.Other->Owner();
    if (other.Tag == VehicleTag) return HitCar(contact, other);
    // Hitting anything but another car ends the jump. A wall may also throw the car up: such a jump earns no points.
    if (_car.Stunts.AirNow) _car.Stunts.StopAir();
    if (IsSteep(contact.Normal)) _car.Stunts.ForbidAir();
}

// A car that has parked behind the finish is locked in its place, and can't be pushed. Other cars have no locks.
static void FreeIfParked(Body& car) { car.SetLocks(LockNone); }

void CarBumper::HitCar(const Contact& contact, const Object& other) {
    constexpr float SparksFrom = 2.5f;  // metres a second: cars that only rub against each other make no sparks
    constexpr int Sparks = 12;
    const bool isLastMet = _lastMet.Get() == contact.OtherBody;
    if (!isLastMet) _hullMet = HullOf(other);
    _lastMet = contact.OtherBody;
    _sinceCar = 0;
    const float hitSpeed = Length(contact.RelativeVelocity);
    if (_car.IsPlayer) {  // a person drives it: on this device (IsLocal) or on another one
        if (hitSpeed < minimumCollisionForce) return;
        if (_car.IsLocal) PlayCrash(hitSpeed);
        // Behind the finish, a car brakes by itself and the player can't control it. Then it pushes nobody away.
        if (contact.OtherBody && _car.canControl()) PushAway(contact);
        if (_car.IsLocal) FollowCamera::ShakeMain(FollowCamera::FirmShake);
    }
    if (!_car.canControl()) FreeIfParked(_car.rigid());
    if (hitSpeed >= SparksFrom) Spray(contact.Point, contact.Normal, Sparks);
}

// Pushes the other car along the ground, away from the point of contact. A hard hit gives a hard push, and a light
// touch none.
void CarBumper::PushAway(const Contact& contact) {
    const Vector3 away = Normalized(Vector3{-contact.Normal.X, 0, -contact.Normal.Z});
    const float hitSpeed = Dot(contact.RelativeVelocity, away);
    const float push = std::clamp(hitSpeed - minimumCollisionForce, 0.0f, PlayerCollisionImpulse);
    FreeIfParked(*contact.OtherBody);
    contact.OtherBody->PushBy(away * push, Push::Velocity);
}

// A rival whom the player runs into gives way, and hardly slows the player down.
void CarBumper::PushRivalsAway() {
    constexpr float TyresTake = 0.6f;  // metres a second that a car may lose to its tyres in a step
    constexpr float Regained = 0.8f;   // share of the speed lost to a rival that the player's car gets back
    const bool mayPush = _car.IsPlayer && _car.canControl() && !_car.rigid().Kinematic;
    if (!mayPush || !_lastMet || _lastMet->Kinematic) return;
    const auto* rival = _lastMet->Owner().Get<Drv_CarControllerV3>();
    if (!rival || rival->IsPlayer || !AreTouching(_hull, _hullMet, Beside)) return;
    const Vector3 heading = Normalized(ProjectOnPlane(_velocityBefore, _car.RoadNormal()));
    const Vector3 outOfWall = rival->Bumper.Wall(StillLeans);  // zero unless the rival leans on a wall
    const bool isAgainstWall = Dot(outOfWall, heading) < 0;
    if (isAgainstWall) return;  // he can't give way
    const float speed = Dot(_car.rigid().Velocity(), heading);
    const float lost = Dot(_velocityBefore, heading) - speed - TyresTake;  // in the contact with the rival
    const float regained = Regained * lost;
    if (regained <= 0) return;
    _car.rigid().PushBy(heading * regained, Push::Velocity);
    // The rival's tyres would keep him in the player's way. So he is pushed, too, but gets no faster than the player.
    const float missingSpeed = speed + regained - Dot(_lastMet->Velocity(), heading);
    _lastMet->PushBy(heading * std::clamp(missingSpeed, 0.0f, regained), Push::Velocity);
}

void CarBumper::SlideOffCars() {
    constexpr float OnTopFor = 0.05f;   // seconds on top before a car slides off: a mere touch is shorter
    constexpr float RoomBeside = 3;     // metres from the middle of the car below to a wall
    constexpr float SlideSpeed = 3.5f;  // metres a second, sideways off the car below
    constexpr float SlidePush = 30;     // metres a second squared, until the upper car has its SlideSpeed

    NoteStep();
    const float secondsOnTop = _onCar;
    if (secondsOnTop < OnTopFor) return;
    const Vector3 right = _lastMet->StepRotation() * Vector3::Right;
    const float side = Dot(_car.rigid().StepPosition() - _lastMet->StepPosition(), right);
    const Vector3 below = _hullMet->Owner().Position();
    const Vector3 nearer = right * std::copysign(1.0f, side);
    const bool hasOnlyFartherRoom = FindWall(below, nearer, RoomBeside) && !FindWall(below, -nearer, RoomBeside);
    const Vector3 way = hasOnlyFartherRoom ? -nearer : nearer;
    const float missingSpeed = SlideSpeed - Dot(_car.rigid().Velocity() - _lastMet->Velocity(), way);
    if (!_car.canControl()) FreeIfParked(_car.rigid());
    _car.rigid().PushBy(way * std::clamp(missingSpeed, 0.0f, SlidePush * Time::FixedStep), Push::Velocity);
}

// Notes what the next step must know of this one: the car's velocity, and its contact with the car that it met last.
void CarBumper::NoteStep() {
    _velocityBefore = _car.rigid().Velocity();
    const bool touches = _lastMet && AreTouching(_hull, _hullMet, Beside);
    _sinceCar = touches ? 0 : _sinceCar + Time::FixedStep;
    _onCar = IsOnCar() ? _onCar + Time::FixedStep : 0;
}

bool CarBumper::IsOnCar() const {
    constexpr float LeastHeight = 0.3f;  // metres by which the upper car is higher
    constexpr float WidestGap = 0.3f;    // metres between the two cars
    if (!_lastMet || !_hull || _car.GetInAirWheelsCount() < 2) return false;
    const Vector3 up = _lastMet->StepRotation() * Vector3::Up;  // a car that is merely ahead on a slope isn't on top
    const float height = Dot(_car.rigid().StepPosition() - _lastMet->StepPosition(), up);
    return height >= LeastHeight && AreTouching(_hull, _hullMet, WidestGap);
}

}  // namespace vexa
