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

    float minimumCollisionForce = 5;    // metres a second; softer hits aren't heard and push nobody
    float PlayerCollisionImpulse = 10;  // metres a second that a person's car gives to another that it hits hard
    int maximumContactSparkle = 1;      // emitters of sparks; only the first of them is used

    void MakeSparks();
    void Hit(const Contact& contact);
    // A wall takes speed from a car that leans on it, but never holds it: the slower the car, the less the wall rubs.
    void SlideAlongWalls();
    // A rival's car gives way when a person's car runs into it: a car that stands across the road is no wall.
    void PushRivalsAway();
    // Moves a car off another one's roof, where its own wheels don't reach the road.
    void SlideOffCars();
    // Whether another car pushes this one, or has done so just now.
    bool IsPushed() const { return _sinceCar < 0.5f; }
    // The direction out of the wall that the car has met in the last seconds, also while it bounces off; zero when
    // there is none.
    Vector3 Wall(float seconds = 0.7f) const { return _sinceWall < seconds ? _wall : Vector3::Zero; }
    // The car's mean velocity of the last moments, in metres a second. It shows where the road goes when the car stands
    // square to a wall.
    Vector3 Course() const { return _course; }

private:
    bool IsOnCar() const;
    // Where the hull would be deepest in a wall after this step: metres, the way out, and the place on the wall.
    struct Reach {
        float Depth = 0;
        Vector3 Out, Point;
    };
    Reach ReachIntoWall() const;
    // In these functions `force` is how fast the car hits, in metres a second.
    void FeelWall(const Reach& reach, float force);
    void StrikeSparks(const Reach& reach, float force);
    void PlayCrash(float force);
    void Spray(Vector3 from, Vector3 out, int count);

    Drv_CarControllerV3& _car;
    std::vector<Ref<Particles>> _contactSparks;
    Ref<Particles> _dust;
    Ref<BoxCollider> _hull;
    Ref<Body> _lastMet;         // the car that this one touched last
    Ref<BoxCollider> _hullMet;  // its hull
    float _onCar = 0;           // seconds on top of _lastMet
    Vector3 _wall, _course;
    Vector3 _before;                          // the car's velocity as the last step began
    float _sinceWall = 100, _sinceCar = 100;  // seconds since the last touch; at first long ago
};

}  // namespace vexa
