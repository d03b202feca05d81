#pragma once

#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

// A car alone in an otherwise empty world, driven by code as fast as the machine goes. For figures and tests:
// it clears the world when it begins and ends.
class TestDrive {
public:
    enum class Place { Plain, TestGround, Nowhere };  // nowhere: the caller brings the ground

    TestDrive(const CarValues& values, Place place);
    ~TestDrive();

    // Puts the car at that spot: at rest, on its wheels, with the engine running. The heading is in degrees.
    void Start(Vector3 position, float heading = 0);
    // One physics step.
    void Step(float gas, float steer, bool boost = false);
    // As many steps as make up that time.
    void For(float seconds, float gas, float steer, bool boost = false);
    // Straight on until it is that fast; false when it isn't after 30 seconds.
    bool ReachSpeed(float kilometresPerHour);
    // The steering that leads to a point, for a driver who looks there.
    float SteerTowards(Vector3 point) const;

    Drv_CarControllerV3& Car() const { return *_car; }
    Vector3 Position() const { return _car->rigid().StepPosition(); }

    // Another car on the same ground, without a driver.
    Drv_CarControllerV3& AddCar(const CarValues& values, Vector3 position, float heading = 0);

private:
    Drv_CarControllerV3* _car = nullptr;
};

}  // namespace vexa
