#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"

namespace vexa {

class Drv_CarControllerV3;

// Counts drifts and jumps.
class CarStunts {
public:
    explicit CarStunts(Drv_CarControllerV3& car) : _car(car) {}

    float driftStartStresshold = 0.2f;  // seconds of sliding that begin a drift; short slides add up
    float driftStopStresshold = 1;      // seconds without sliding that end it
    float airStopStresshold = 0.1f;     // seconds on the ground that end a jump
    float DriftPointsIncreaseSpeed = 100, AirPointsIncreaseSpeed = 300;  // points a second
    float InAirPoints = 0, DriftPoints = 0, airTime = 0;  // of the present jump or drift; the time in seconds
    // Whether a drift or a jump is under way. DriftingNow stays true when the slide pauses for a moment; IsDrifting
    // doesn't.
    bool DriftingNow = false, AirNow = false;
    float RoadTurn = 0;  // above 0 where the road turns right, below where it turns left; 0: straight on, or no road
    Ref<Particles> VFXDriftLeft, VFXDriftRight;  // set by CarChassisEffects

    // Called in each step: counts the time and points of a jump while all four wheels are in the air.
    void CheckInAirTime(int wheelsInAir);
    // Ends the jump. Also called when the car hits something.
    void StopAir();
    // Called when a wall has thrown the car, or when it is put back on the road: this flight earns nothing, and neither
    // does another one right after it.
    void ForbidAir();
    // Called in each step, with the number of wheels that skid.
    void CountDriftPoints(int skiddingWheels);
    // Called when the car doesn't go where the road goes: this slide is no drift, and neither is another one right
    // after it.
    void ForbidDrift();
    // True while the car slides through a bend, and hasn't just hit a wall. This earns points, and boost in some
    // classes.
    bool IsDrifting() const { return _drifts; }
    // How much the slide is worth now: 0 without one, 1 at 20 degrees, 2 at most.
    float DriftDepth() const;
    void CheckDriftEffects(int skiddingWheels);  // lets the wheels smoke when the car has slid for a while

private:
    void FollowSlide(int skiddingWheels);  // finds whether the car slides through a bend now
    void BreakOffDrift();                  // without points

    Drv_CarControllerV3& _car;
    Vector3 _course;       // the car's velocity in the last step
    float _slideTurn = 0;  // degrees that the course has turned in this slide; above 0 to the right
    float _slide = 0;      // degrees between nose and course
    float _slidFor = 0;    // seconds for which the car has slid without a break
    bool _drifts = false;
    float _driftStartTimer = 0;  // seconds of sliding so far; a drift begins at driftStartStresshold
    float _driftStopTimer = 0;   // seconds without sliding so far; the drift ends at driftStopStresshold
    float _airStopTimer = 0;     // seconds on the ground so far; the jump ends at airStopStresshold
    float _airForbidden = 0, _driftForbidden = 0;  // seconds for which no jump or drift counts
};

}  // namespace vexa
