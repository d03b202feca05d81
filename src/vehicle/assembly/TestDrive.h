#pragma once

#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

// A car in an otherwise empty world, for tests and for reports that measure cars and tracks. The caller drives the car,
// step by step, without waiting for real time to pass. The constructor and the destructor remove everything from the
// world.
class TestDrive {
public:
    // The plain is nothing but flat tarmac. The test ground has bends, ramps, waves, and other surfaces such as ice.
    // With Nowhere, the caller brings the ground.
    enum class Place { Plain, TestGround, Nowhere };

    TestDrive(const CarValues& values, Place place);
    ~TestDrive();

    // Puts the car at that spot: at rest, on its wheels, with the engine running. The heading is in degrees.
    void Start(Vector3 position, float heading = 0);
    // One physics step.
    void Step(float gas, float steer, bool boost = false);
    // Drives on for `seconds`. Gas, steering and boost don't change meanwhile.
    void For(float seconds, float gas, float steer, bool boost = false);
    // Drives straight on at full gas until the car is that fast. False when it is still slower after 30 seconds.
    bool ReachSpeed(float kilometresPerHour);
    // The value for `steer` that turns the car towards the point.
    float SteerTowards(Vector3 point) const;

    Drv_CarControllerV3& Car() const { return *_car; }
    Vector3 Position() const { return _car->rigid().StepPosition(); }

    // Another car on the same ground, without a driver.
    Drv_CarControllerV3& AddCar(const CarValues& values, Vector3 position, float heading = 0);

private:
    Drv_CarControllerV3* _car = nullptr;
};

}  // namespace vexa
