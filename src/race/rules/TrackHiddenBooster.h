#pragma once

#include "core/UseEngine.h"
#include "engine/physics/Physics.h"

namespace vexa {

// Pushes slow cars forward for a while, without showing it.
class TrackHiddenBooster : public Component {
public:
    struct BoosterData {
        Ref<Body> RigidObject;
        bool BoostActive = false;  // nothing reads it yet
    };

    float BoostTime = 0;  // seconds
    // The push, in the booster's own axes. The force on a car, in newtons, is only a fiftieth of this, because
    // BoostForce is multiplied by the length of a physics step, 0.02 seconds.
    Vector3 BoostForce;
    float TargetSpeed = 120;                  // km/h; the push is for cars that come with less than half of this
    std::vector<BoosterData> ActiveBoosters;  // one for each car that is being pushed

    bool IsBoosterActive(const Body& body) const;
    // The share of the push that a car of this speed gets. From half the target speed on, it is next to none.
    static float SpeedFactor(float speed, float targetSpeed);
    Routine StartHiddenBoost(float boostTime, Ref<Body> body, Vector3 force, float carSpeed);

    void OnTriggerEntered(Collider& other) override;

    static void Describe(auto& type) {
        type.Field("BoostTime", &TrackHiddenBooster::BoostTime);
        type.Field("BoostForce", &TrackHiddenBooster::BoostForce);
        type.Field("TargetSpeed", &TrackHiddenBooster::TargetSpeed);
    }
};

}  // namespace vexa
