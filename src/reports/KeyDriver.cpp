#include "reports/KeyDriver.h"

#include <cmath>

#include "engine/base/Random.h"

namespace vexa {

static constexpr float WeaveSeconds = 3.1f;  // from one side of the road to the other and back
static constexpr float AheadPerKmh = 0.12f;  // metres that the driver looks farther ahead for each km/h
static constexpr float Moment = 0.12f;       // seconds: the driver steers by where the car will point after this time

// Lets go of one key and presses the other.
static void Change(Key& held, Key wanted) {
    if (held == wanted) return;
    const auto send = [](InputEvent::Kind what, Key key) {
        InputEvent event;
        event.What = what;
        event.Key = key;
        if (key != Key::None) Input::Add(event);
    };
    send(InputEvent::Kind::KeyUp, held);
    send(InputEvent::Kind::KeyDown, wanted);
    held = wanted;
}

void KeyDriver::Press(Keys keys) {
    Change(_held.Steer, keys.Steer);
    Change(_held.Boost, keys.Boost);
}

void KeyDriver::FindCarAndTrack() {
    if (!_car) {
        _car = World::Instance().FindFirst<PlayerCar>();
        if (_car) _weaveStart = Time::Now() - static_cast<double>(Random::Shared().Range(0.0f, WeaveSeconds));
    }
    if (!_track) {
        _track = World::Instance().FindFirst<Track>();
        _otherWay.reset();
    }
}

// In each frame the driver decides which keys he wants. He presses them when his reaction time has passed.
void KeyDriver::OnFrame() {
    FindCarAndTrack();
    const Keys wanted = Decide();
    const Keys lastWish = _wishes.empty() ? _held : _wishes.back().Wanted;
    if (wanted != lastWish) _wishes.push_back({Time::Now(), wanted});
    const double reactsTo = Time::Now() - static_cast<double>(Hands.Reaction);
    Keys due = _held;
    while (!_wishes.empty() && _wishes.front().Seen <= reactsTo) {
        due = _wishes.front().Wanted;
        _wishes.erase(_wishes.begin());
    }
    Press(due);
}

KeyDriver::Keys KeyDriver::Decide() {
    if (!_car || !_track || !_track->CenterLine() || !_car->drv()->canControl()) return {};
    Keys keys;
    if (Hands.Steers) keys.Steer = ChooseSteeringKey();
    if (Hands.Boosts && _car->drv()->Boost.NoSState() == NosState::Ready) keys.Boost = Key::Space;
    return keys;
}

// The place to which he steers: on the road ahead, to the left or right of its middle.
Vector3 KeyDriver::ChooseAim() {
    const Spline& road = *_track->CenterLine();
    const float ahead = Hands.LookAhead + _car->drv()->speed() * AheadPerKmh;
    const float here = road.Nearest(_car->drv()->rigid().StepPosition()).Fraction;
    const float there = std::fmod(here + ahead / road.Length(), 1.0f);
    float aside = Hands.Weave * std::sin(static_cast<float>(Time::Now() - _weaveStart) * 2 * Pi / WeaveSeconds);
    if (Hands.Strays && !_track->SideRoads.empty()) {
        // `_otherWay` leads over the side roads. Elsewhere it follows the middle of the main road.
        constexpr float RoomBesideMiddle = 0;  // metres
        if (!_otherWay) _otherWay.emplace(road, RoomBesideMiddle).TakeSideRoads(road, _track->SideRoads);
        aside += _otherWay->AsideAt(there);
    }
    const SplineFrame frame = road.FrameAt(there);
    return frame.Position + frame.Right * aside;
}

Key KeyDriver::ChooseSteeringKey() {
    const Body& body = _car->drv()->rigid();
    const Vector3 wanted = ChooseAim() - body.StepPosition();
    const Vector3 forward = body.StepRotation() * Vector3::Forward;
    // Keys are all or nothing: he lets go of one before the car points the right way.
    const float turning = body.AngularVelocity().Y * RadiansToDegrees * Moment;
    const float off = SignedAngle({forward.X, 0, forward.Z}, {wanted.X, 0, wanted.Z}, Vector3::Up) - turning;
    if (off > Hands.Tolerance) return Key::Right;
    if (off < -Hands.Tolerance) return Key::Left;
    return Key::None;
}

}  // namespace vexa
