#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Physics.h"

namespace vexa {

class Drv_CarControllerV3;

// What happens when a car hits something. Nothing breaks, but the hit is heard and felt, sparks fly, and another car is
// pushed. A rival is a car that the game drives.
class CarBumper {
public:
    explicit CarBumper(Drv_CarControllerV3& car) : _car(car) {}

    // The force of a hit is the speed with which the two things meet, in metres a second.
    float minimumCollisionForce = 5;    // softer hits aren't heard and push nobody
    float PlayerCollisionImpulse = 10;  // the most speed that a person's car gives to a car that it hits
    int maximumContactSparkle = 1;      // how many spark emitters the car gets; only the first one is used

    // Called once, when the car is made.
    void MakeSparks();
    // Called when the car begins to touch something.
    void Hit(const Contact& contact);

    // The next three are called in each step, in this order.

    // Pushes a rival out of the way when a person's car has run into it. So a rival that stands across the road doesn't
    // stop the person like a wall.
    void PushRivalsAway();
    // A wall takes speed from a car that leans on it, but never holds it: the slower the car, the less the wall rubs.
    void SlideAlongWalls();
    // When this car has landed on another car's roof, where its wheels don't reach the road, makes it slide off.
    void SlideOffCars();

    // Whether another car pushes this one, or has done so just now.
    bool IsPushed() const { return _sinceCar < 0.5f; }
    // The direction out of the wall that the car has touched within the last `seconds`, even if it has bounced off
    // since. Zero when it has touched no wall in that time.
    Vector3 Wall(float seconds = 0.7f) const { return _sinceWall < seconds ? _wall : Vector3::Zero; }
    // The car's mean velocity of the last moments, in metres a second. It shows where the road goes when the car stands
    // square to a wall.
    Vector3 Course() const { return _course; }

private:
    // How the car would touch a wall after this step.
    struct Reach {
        float Depth = 0;  // metres that its hull would be in the wall; 0 when it touches none
        Vector3 Out;      // the direction out of the wall
        Vector3 Point;    // where on the wall
    };
    Reach ReachIntoWall() const;
    void MeetWall(const Reach& reach);
    void FeelWall(const Reach& reach, float hitSpeed);
    void StrikeSparks(const Reach& reach, float hitSpeed);

    void HitCar(const Contact& contact, const Object& other);
    void PushAway(const Contact& contact);
    void NoteStep();  // sets _velocityBefore, _sinceCar and _onCar
    bool IsOnCar() const;

    void PlayCrash(float hitSpeed);
    void Spray(Vector3 from, Vector3 out, int count);

    Drv_CarControllerV3& _car;
    Ref<BoxCollider> _hull;  // the car's own
    std::vector<Ref<Particles>> _contactSparks;
    Ref<Particles> _dust;

    Vector3 _velocityBefore;  // the car's, as the last step began
    Vector3 _course;          // see Course
    Vector3 _wall;            // the direction out of the wall that the car touched last
    float _sinceWall = 100;   // seconds since the car touched a wall; at first long ago

    Ref<Body> _lastMet;         // the car that this one touched last
    Ref<BoxCollider> _hullMet;  // the hull of `_lastMet`
    float _sinceCar = 100;      // seconds since this car touched `_lastMet`; at first long ago
    float _onCar = 0;           // seconds that this car has been on top of `_lastMet`
};

}  // namespace vexa
