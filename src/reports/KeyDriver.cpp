#include "reports/KeyDriver.h"

namespace vexa {

void KeyDriver::Hold(Key key) {
    if (key == _held) return;
    const auto send = [](InputEvent::Kind what, Key key) {
        InputEvent event;
        event.What = what;
        event.Key = key;
        if (key != Key::None) Input::Add(event);
    };
    send(InputEvent::Kind::KeyUp, _held);
    send(InputEvent::Kind::KeyDown, key);
    _held = key;
}

void KeyDriver::OnFrame() {
    if (!_car) _car = World::Instance().FindFirst<PlayerCar>();
    if (!_track) _track = World::Instance().FindFirst<Track>();
    const Spline* road = _track ? _track->CenterLine() : nullptr;
    if (!_car || !road || !_car->drv()->canControl()) return Hold(Key::None);
    const Body& body = _car->drv()->rigid();
    const Vector3 place = body.StepPosition();
    const float ahead = LookAhead + _car->drv()->speed() * 0.12f;
    const Vector3 way = road->At(road->Nearest(place).Fraction + ahead / road->Length()) - place;
    // Where it will point in a moment counts: keys are all or nothing.
    const Vector3 forward = body.StepRotation() * Vector3::Forward;
    const float turning = body.AngularVelocity().Y * RadiansToDegrees * 0.12f;
    const float off = SignedAngle({forward.X, 0, forward.Z}, {way.X, 0, way.Z}, Vector3::Up) - turning;
    Hold(off > Tolerance ? Key::Right : off < -Tolerance ? Key::Left : Key::None);
}

}  // namespace vexa
