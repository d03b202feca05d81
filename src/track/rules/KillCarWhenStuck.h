#pragma once

#include <optional>

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"
#include "track/build/Killzone.h"

namespace vexa {

class Drv_CarControllerV3;
class Track;

// Has a car put back on the road when it stands, turns in circles or drives the wrong way. Also tells the car to which
// side the road bends, and when the car doesn't follow the road. The car needs both to decide which of its slides count
// as drifts.
class KillCarWhenStuck : public Component {
public:
    float MinimumSpeed = 6;  // km/h; more than 0, because a car that is pressed against a wall still creeps
    float TimeToKillInSeconds = 2.5f;
    Ref<Drv_CarControllerV3> carController;
    float killTimer = 0;           // seconds in which the car has hardly moved
    float WrongWaySeconds = 1.2f;  // a car that spins and recovers within this time isn't put back
    float CirclingSeconds = 5;     // without getting any farther along the road

    void KillCar(KillReason reason = KillReason::STUCK);

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("MinimumSpeed", &KillCarWhenStuck::MinimumSpeed);
        type.Field("TimeToKillInSeconds", &KillCarWhenStuck::TimeToKillInSeconds);
        type.Field("WrongWaySeconds", &KillCarWhenStuck::WrongWaySeconds);
        type.Field("CirclingSeconds", &KillCarWhenStuck::CirclingSeconds);
    }

private:
    void KillIfItStands();
    void FollowRoad();
    void TellCarOfRoad(const Spline& road, const SplinePoint& nearest);
    // `way` is how many metres the car has come along the road in the last `seconds`; below 0 for the wrong way.
    void KillIfItGetsNowhere(float way, float seconds);

    Vector3 _from;  // where the car was when killTimer began

    Ref<Track> _track;
    float _sinceLook = 0;         // seconds since FollowRoad last looked
    std::optional<float> _place;  // metres along the lap where the car was at that look; empty before the first look
    // Progress means: the car has got some metres farther along the road.
    float _sinceProgress = 0;     // seconds since the last progress
    float _waySinceProgress = 0;  // metres that the car has come along the road in that time
    float _backwards = 0;         // seconds of driving the wrong way
};

}  // namespace vexa
