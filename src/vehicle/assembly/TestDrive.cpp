/*
 * Builds a world with ground and one player car, then drives it by feeding inputs and running
 * frames of one fixed step each. For, ReachSpeed and the first part of Start all go through Step.
 * Since the world is shared and is cleared at both ends of a TestDrive's life, only one may exist
 * at a time.
 */
#include "vehicle/assembly/TestDrive.h"

#include "engine/physics/Physics.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/drive/GroundPiece.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

static void MakePlain() {
    Object& plain = Object::Create("Plain");
    plain.SetLayer(Physics::Layer("Track"));
    // The box is 2 m high and its middle lies at -1, so its top is the ground at height 0.
    plain.SetPosition({0, -1, 0});
    BoxCollider& box = plain.Add<BoxCollider>();
    box.Size = {8000, 2, 8000};
    box.SetSurface(&Surface::Named("Tarmac"));
    box.Rebuild();
}

TestDrive::TestDrive(const CarValues& values, Place place) {
    World::Instance().Clear();
    Physics::Reset();
    if (place == Place::Plain)
        MakePlain();
    else if (place == Place::TestGround)
        Instantiate("vehicles/test-ground");
    _car = &AddCar(values, {});
}

TestDrive::~TestDrive() {
    World::Instance().Clear();
    Physics::Reset();
}

Drv_CarControllerV3& TestDrive::AddCar(const CarValues& values, Vector3 position, float heading) {
    Object& car = PlayableCarBuilder::BuildPlayerCar(values).Owner();
    // Without the keyboard component, the car gets its inputs from Step.
    car.Remove(*car.Get<Drv_KeyboardInputs>());
    // `position` is a point on the ground; the ride height lifts the car's origin above it.
    car.SetPlace(position + Vector3{0, CarModels::RideHeight(values), 0}, Quaternion::Euler(0, heading, 0));
    return *car.Get<Drv_CarControllerV3>();
}

void TestDrive::Start(Vector3 position, float heading) {
    const CarValues& values = *_car->Owner().Get<CarValueControl>()->Values;
    Body& body = _car->rigid();
    // This step already moves the world, so the speeds are cleared and the car is placed after it.
    Step(0, 0);  // wheels straight
    body.SetVelocity({});
    body.SetAngularVelocity({});
    body.Teleport(position + Vector3{0, CarModels::RideHeight(values), 0}, Quaternion::Euler(0, heading, 0));
    _car->SetCanControl(false);    // it brakes, so as not to roll away
    constexpr int Settling = 100;  // steps in which the car comes to rest on its springs
    for (int i = 0; i < Settling; ++i) World::Instance().Frame(Time::FixedStep);
    _car->SetCanControl(true);
}

void TestDrive::Step(float gas, float steer, bool boost) {
    constexpr float Brake = 0;
    const float boosting = boost ? Drv_CarInputControls::BoostPressed : Drv_CarInputControls::BoostReleased;
    _car->Inputs().Add(gas, boosting, steer, Brake);
    World::Instance().Frame(Time::FixedStep);
}

void TestDrive::For(float seconds, float gas, float steer, bool boost) {
    // A part of a step counts as a whole one: with steps of 0.02 s, 0.05 s takes three.
    for (float passed = 0; passed < seconds; passed += Time::FixedStep) Step(gas, steer, boost);
}

bool TestDrive::ReachSpeed(float kilometresPerHour) {
    for (float passed = 0; passed < 30; passed += Time::FixedStep) {
        // Checked before each step, so a car that is already fast enough doesn't move.
        if (_car->speed() >= kilometresPerHour) return true;
        Step(1, 0);
    }
    return false;
}

float TestDrive::SteerTowards(Vector3 point) const {
    constexpr float FullLock = 20;  // degrees; if the point lies further to the side, the car steers as far as it can
    const Vector3 forward = _car->rigid().StepRotation() * Vector3::Forward;
    const Vector3 way = point - Position();
    // Heights are left out, so a slope doesn't change the angle. A point 10 degrees off gives half
    // the full steering, and one 30 degrees off gives all of it.
    const float off = SignedAngle({forward.X, 0, forward.Z}, {way.X, 0, way.Z}, Vector3::Up);
    return std::clamp(off / FullLock, -1.0f, 1.0f);
}

}  // namespace vexa
