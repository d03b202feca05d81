#include "reports/KeyDriver.h"

#include <cmath>

#include "engine/base/Random.h"

namespace vexa {

static constexpr float WeaveSeconds = 3.1f;
static constexpr float AheadPerKmh = 0.12f;  // metres that the driver looks farther ahead for each km/h
static constexpr float Moment = 0.12f;       // seconds: he steers by where the car will point then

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

void KeyDriver::OnFrame() {
    if (!_car) {
        _car = World::Instance().FindFirst<PlayerCar>();
        if (_car) _weavesFrom = Time::Now() - static_cast<double>(Random::Shared().Range(0.0f, WeaveSeconds));
    }
    if (!_track) {
        _track = World::Instance().FindFirst<Track>();
        _otherWay.reset();
    }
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

Key KeyDriver::ChooseSteeringKey() {
    const Spline& road = *_track->CenterLine();
    const Body& body = _car->drv()->rigid();
    const Vector3 place = body.StepPosition();
    const float ahead = Hands.LookAhead + _car->drv()->speed() * AheadPerKmh;
    const float there = std::fmod(road.Nearest(place).Fraction + ahead / road.Length(), 1.0f);
    const SplineFrame aim = road.FrameAt(there);
    float aside = Hands.Weave * std::sin(static_cast<float>(Time::Now() - _weavesFrom) * 2 * Pi / WeaveSeconds);
    if (Hands.Strays && !_track->SideRoads.empty()) {
        constexpr float room = 0;  // metres beside the middle: only side roads lead the line away from it
        if (!_otherWay) _otherWay.emplace(road, room).TakeSideRoads(road, _track->SideRoads);
        aside += _otherWay->AsideAt(there);
    }
    const Vector3 wanted = aim.Position + aim.Right * aside - place;
    // Keys are all or nothing: he lets go of one before the car points the right way.
    const Vector3 forward = body.StepRotation() * Vector3::Forward;
    const float turning = body.AngularVelocity().Y * RadiansToDegrees * Moment;
    const float off = SignedAngle({forward.X, 0, forward.Z}, {wanted.X, 0, wanted.Z}, Vector3::Up) - turning;
    return off > Hands.Tolerance ? Key::Right : off < -Hands.Tolerance ? Key::Left : Key::None;
}

}  // namespace vexa
