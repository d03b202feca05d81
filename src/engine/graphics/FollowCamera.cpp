#include "engine/graphics/FollowCamera.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Time.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<FollowCamera> registered("FollowCamera");

// The camera glides: in each frame it goes only a share of the way to where it should be. This is the share, 0..1. The
// higher the rate, the faster the glide. A long frame gets a larger share, so that the glide doesn't depend on the
// frame rate.
static float Share(float rate, float time) { return 1 - std::exp(-rate * time); }

// The compass heading of the direction `way`: degrees clockwise from north (+z). How steep the way is makes no
// difference.
static float HeadingOf(Vector3 way) { return std::atan2(way.X, way.Z) * RadiansToDegrees; }

void FollowCamera::OnEnabled() {
    _main = this;
    _placed = false;
}

FollowCamera* FollowCamera::Main() { return _main; }

void FollowCamera::AddTarget(Object& target, float horizontalInfluence, float verticalInfluence, Vector3 offset) {
    Targets.push_back({&target, horizontalInfluence, verticalInfluence, offset});
}

Vector3 FollowCamera::TargetPosition() const {
    // The mean of the targets' places. A target may have one weight for x and another for z, the horizontal and the
    // vertical direction of a map.
    Vector3 sum;
    float horizontal = 0, vertical = 0;
    for (const Target& target : Targets) {
        if (!target.What) continue;
        const Vector3 at = target.What->Position() + target.Offset;
        sum += {at.X * target.HorizontalInfluence, at.Y, at.Z * target.VerticalInfluence};
        horizontal += target.HorizontalInfluence;
        vertical += target.VerticalInfluence;
    }
    if (horizontal == 0 || vertical == 0) return _lastTarget;  // no target counts
    return {sum.X / horizontal, sum.Y / static_cast<float>(Targets.size()), sum.Z / vertical};
}

void FollowCamera::Jump() {
    _placed = false;
    OnLateFrame();
}

void FollowCamera::OnLateFrame() {
    std::erase_if(Targets, [](const Target& target) { return !target.What; });
    if (Targets.empty()) return;
    const float time = Time::Delta();
    Object& leader = *Targets[0].What;
    const Vector3 target = TargetPosition();
    const Body* body = leader.GetInParents<Body>();
    const Vector3 velocity = body ? body->Velocity() : Vector3::Zero;
    const float pace = Length(Vector3{velocity.X, 0, velocity.Z});

    LookAhead(velocity, pace);
    // A camera behind its target looks ahead by turning, in PlaceAndAim. A camera above its target looks ahead by
    // moving: its offset grows by `_focus`.
    const Vector3 wanted =
        TurnsWithTarget ? TurnBehind(leader, velocity, pace) : Offset + Vector3{_focus.X, 0, _focus.Y};
    // Only the way from the target to the camera glides, not the target's own movement: so the car keeps its place in
    // the picture.
    _fromTarget = _placed ? Lerp(_fromTarget, wanted, Share(Stickiness, time)) : wanted;
    _lastTarget = target;
    _placed = true;

    const Vector3 shake = AdvanceShake();
    if (TurnsWithTarget)
        PlaceAndAim(target, shake, pace);
    else
        Owner().SetPosition(target + _fromTarget + shake);
}

void FollowCamera::LookAhead(Vector3 velocity, float pace) {
    constexpr float FullSpeed = 30, Standstill = 1;  // metres a second
    const bool keepsFocus = pace < Standstill && ForwardFocus.MaintainInfluenceOnStop;
    if (keepsFocus) return;
    // Works out how many metres to look ahead along one axis of the picture: from left to right, or from bottom to top.
    // `speed` is how fast the target moves along this axis. A target that moves to the left or to the bottom has a
    // speed below 0, and so has the result. `mostBack` and `mostAhead` are the limits for the two directions.
    const auto metresAhead = [&](float speed, float mostBack, float mostAhead) {
        if (std::abs(speed) < Standstill) return 0.0f;
        const float share = std::clamp(speed * ForwardFocus.SpeedMultiplier / FullSpeed, -1.0f, 1.0f);
        const float amount = ForwardFocus.Progressive ? share : std::copysign(1.0f, share);
        return amount * (amount < 0 ? mostBack : mostAhead);
    };
    const auto glide = [](float& now, float next, float seconds) {
        const float share = seconds > 0 ? Share(1 / seconds, Time::Delta()) : 1;
        now = Lerp(now, next, share);
    };
    const float turned = TurnsWithTarget ? _heading : 0;
    const Vector3 inPicture = Quaternion::Euler(0, -turned, 0) * velocity;  // X to the right, Z to the top
    const float right = metresAhead(inPicture.X, ForwardFocus.Left, ForwardFocus.Right);
    const float up = metresAhead(inPicture.Z, ForwardFocus.Bottom, ForwardFocus.Top);
    glide(_focus.X, right, ForwardFocus.HorizontalSmoothness);
    glide(_focus.Y, up, ForwardFocus.VerticalSmoothness);
}

Vector3 FollowCamera::TurnBehind(const Object& leader, Vector3 velocity, float pace) {
    const float time = Time::Delta();
    // In a drift, a car moves elsewhere than it points. The camera turns to a heading between the two.
    const Vector3 forward = leader.Forward();
    const float facing = HeadingOf(forward);
    constexpr float Creeping = 3;  // metres a second: slower cars don't really go anywhere
    const bool goesForward = pace > Creeping && Dot(velocity, forward) > 0;
    float wanted = facing;
    if (goesForward) wanted += DeltaAngle(facing, HeadingOf(velocity)) * TravelShare;

    if (!_placed) _heading = wanted;
    const float turn = DeltaAngle(_heading, wanted) * Share(TurnSpeed, time);
    _heading += turn;
    const float degreesPerSecond = time > 0 ? turn / time : 0;
    _turning = Lerp(_turning, degreesPerSecond, Share(6, time));

    // After SwingRound, the camera circles the target until it has come round by `_swingTo` degrees. Then it stays
    // there.
    _swingElapsed = std::min(_swingElapsed + time, _swingDuration);
    const float swing = _swingTo * SmoothStep(0, 1, _swingElapsed / _swingDuration);
    const Vector3 fallenBack{0, 0, std::min(pace, StretchesTo) * StretchPerSpeed};  // a fast target gets farther away
    return Quaternion::Euler(0, _heading + swing, 0) * (Offset - fallenBack);
}

Vector3 FollowCamera::AdvanceShake() {
    if (_shakeLeft <= 0) return {};
    _shakeLeft -= Time::Delta();
    const float fade = Clamp01(_shakeLeft / _shakeDuration) * _shakeStrength;
    const float phase = _shakeLeft * _shakeFrequency;
    return Vector3{std::sin(phase * 1.7f), std::sin(phase * 2.3f + 1), std::sin(phase * 1.1f + 2)} * fade;
}

void FollowCamera::PlaceAndAim(Vector3 target, Vector3 shake, float pace) {
    constexpr float RushFrom = 20;  // metres a second from which the picture's sides blur, fully at twice that
    if (PostEffects* effects = Owner().Get<PostEffects>()) effects->Rush = Clamp01((pace - RushFrom) / RushFrom);

    const float missing = MissingHeight(target + _fromTarget, target);
    const float liftRate = missing > _lift ? 14.0f : 3.0f;  // up at once, and down again slowly
    _lift = Lerp(_lift, missing, Share(liftRate, Time::Delta()));
    const Vector3 sway = shake + Tremble(pace);
    Object& own = Owner();
    own.SetPosition(target + _fromTarget + Vector3{0, _lift, 0} + sway);

    const Vector3 ahead = Quaternion::Euler(0, _heading, 0) * Vector3{_focus.X, 0, _focus.Y};
    const Vector3 aim = target + ahead + Vector3{0, AimHeight, 0} - own.Position();
    // In a turn, the camera looks a little further into the turn, and leans into it.
    const float intoTurn = std::clamp(_turning * LookIn, -7.0f, 7.0f);  // degrees
    const float roll = -_turning * Lean + sway.X * 10;
    own.SetRotation(Quaternion::Euler(0, intoTurn, 0) * Quaternion::LookRotation(aim) *
                    Quaternion::Euler(Pitch, 0, roll));
}

float FollowCamera::MissingHeight(Vector3 eye, Vector3 target) const {
    LayerMask ground = 0;
    for (const std::string& layer : GroundLayers) ground |= 1u << Physics::Layer(layer);
    if (!ground) return 0;
    // The line from the target to the camera must stay above the ground. Two places on this line are tested: the
    // camera, and the middle of the line. At each place, a ray that leads down finds the ground. The rays start only a
    // little above the line's ends, so that they don't hit a bridge over the road.
    const float top = std::max(eye.Y, target.Y) + 1.5f;
    float missing = 0;
    for (const float share : {1.0f, 0.5f}) {  // of the way from the target to the camera
        const Vector3 at = Lerp(target, eye, share);
        const RayHit hit = Physics::Ray({at.X, top, at.Z}, -Vector3::Up, top - at.Y + Clearance, ground);
        if (!hit) continue;
        // The target itself needs no clearance, so halfway to it half of `Clearance` is enough.
        const float missingHere = hit.Point.Y + Clearance * share - at.Y;
        // When the camera rises by a metre, the middle of the line rises by half a metre.
        const float riseOfCamera = missingHere / share;
        missing = std::max(missing, riseOfCamera);
    }
    return missing;
}

Vector3 FollowCamera::Tremble(float pace) const {
    const float speed = Clamp01(pace / RumbleSpeed);
    const float strength = Rumble * speed * speed;
    // Only the seconds since the last full minute are used: a float is too coarse for a longer time.
    const float now = static_cast<float>(std::fmod(Time::Now(), 60.0));
    return Vector3{std::sin(now * 41), std::sin(now * 53) + std::sin(now * 31), 0} * (strength / 2);
}

void FollowCamera::Shake(int preset) {
    if (preset < 0 || static_cast<std::size_t>(preset) >= Shakes.size()) return;
    const ShakePreset& shake = Shakes[static_cast<std::size_t>(preset)];
    _shakeStrength = shake.Strength;
    _shakeLeft = _shakeDuration = shake.Duration;
    _shakeFrequency = shake.Frequency;
}

void FollowCamera::SwingRound(float degrees, float seconds) {
    _swingTo = degrees;
    _swingDuration = std::max(seconds, 0.01f);
    _swingElapsed = 0;
}

void FollowCamera::ShakeMain(int preset) {
    if (_main) _main->Shake(preset);
}

}  // namespace engine
