#pragma once

#include "core/UseEngine.h"
#include "track/build/Killzone.h"

namespace vexa {

class Drv_CarControllerV3;
class Track;

// Has a car put back when it stands, turns in circles or drives the wrong way. Also tells the car how the road turns,
// and when its course leads astray: which slides count as drifts depends on both.
class KillCarWhenStuck : public Component {
public:
    float MinimumSpeed = 6;  // km/h; a car that is pressed against a wall creeps
    float TimeToKillInSeconds = 2.5f;
    Ref<Drv_CarControllerV3> carController;
    float killTimer = 0;
    float WrongWaySeconds = 1.2f;  // enough for a spin that ends well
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
    // Kills a car that circles or drives the wrong way, and tells the car about the road.
    void FollowRoad();

    Vector3 _from;  // where the car was when killTimer began
    Ref<Track> _track;
    float _sinceLook = 0;
    float _at = -1;                          // metres along the lap at the last look; -1 before the first one
    float _gain = 0;                         // metres since _withoutGain began
    float _withoutGain = 0, _backwards = 0;  // seconds without getting farther, and the wrong way
};

}  // namespace vexa
