#pragma once

#include "engine/input/Input.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Sits at the player's keys and drives along the road: for scripts, tests and figures.
class KeyDriver : public Component {
public:
    float LookAhead = 14;    // metres, and more with the speed
    float Tolerance = 2.5f;  // degrees off before a key goes down

    void OnFrame() override;
    void OnDisabled() override { Hold(Key::None); }

private:
    void Hold(Key key);

    Ref<PlayerCar> _car;
    Ref<Track> _track;
    Key _held = Key::None;
};

}  // namespace vexa
