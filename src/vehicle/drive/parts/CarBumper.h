#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Physics.h"

namespace vexa {

class Drv_CarControllerV3;

// What happens when a car hits something. Nothing breaks: it is heard and felt, sparks fly, and another car is pushed.
class CarBumper {
public:
    explicit CarBumper(Drv_CarControllerV3& car) : _car(car) {}

    float minimumCollisionForce = 5;    // metres a second
    float PlayerCollisionImpulse = 10;  // metres a second that a person's car gives to one it hits
    int maximumContactSparkle = 1;

    void MakeSparks();
    void Hit(const Contact& contact);
    // A wall takes speed from a car that leans on it, but never holds it: the slower it is, the less it rubs.
    void SlideAlongWalls();

private:
    void FeelWall(const Contact& contact);
    void PlayCrash(const std::string& clip);

    Drv_CarControllerV3& _car;
    std::vector<Ref<Particles>> _contactSparks;
};

}  // namespace vexa
