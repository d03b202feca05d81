#pragma once

#include <vector>

#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Steers a car on along the road after the finish, lets it slow down and keeps it off the other cars, until somebody
// gets control of the car again.
class RollOut : public Component {
public:
    // Does nothing for ghosts, nor where the road isn't known: there the cars brake by themselves.
    static void Begin(CarBaseData& car, const Track& track, const std::vector<CarBaseData*>& others);

    void OnFixedStep() override;

private:
    void End();
    // How fast the car may go now, in metres a second. Close behind another car, this may be less than planned.
    float AllowedSpeed() const;

    Ref<CarBaseData> _car;
    Ref<const Track> _track;
    std::vector<Ref<CarBaseData>> _others;
    float _speed = 0;  // the planned speed, in metres a second
    float _aside = 0;  // metres off the middle of the road
};

}  // namespace vexa
