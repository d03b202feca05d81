#pragma once

#include <optional>
#include <vector>

#include "engine/input/Input.h"
#include "reports/Hands.h"
#include "reports/RacingLine.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Drives the player's car along the road by pressing the keys that a player would press. Scripts, benchmarks and
// reports use it.
class KeyDriver : public Component {
public:
    vexa::Hands Hands;  // the driver's skill

    void OnFrame() override;
    void OnDisabled() override { Press({}); }

private:
    struct Keys {
        Key Steer = Key::None, Boost = Key::None;
        bool operator==(const Keys&) const = default;
    };
    struct Wish {
        double Seen = 0;  // the time at which the driver saw a reason for this wish
        Keys Wanted;
    };
    void FindCarAndTrack();
    Keys Decide();
    Key ChooseSteeringKey();
    Vector3 ChooseAim();
    void Press(Keys keys);

    Ref<PlayerCar> _car;
    Ref<Track> _track;
    std::optional<RacingLine> _otherWay;  // empty while the driver keeps to the main road
    std::vector<Wish> _wishes;            // what he will press once his reaction time has passed
    Keys _held;                           // pressed now
    // A beginner weaves from one side of the road to the other and back. His weaving is timed from this moment. The
    // moment is random, so that he doesn't begin each race on the same side.
    double _weaveStart = 0;
};

}  // namespace vexa
