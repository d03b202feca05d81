#pragma once

#include <cstdint>
#include <string>

#include "core/ports/Port.h"

namespace vexa {

// The challenge of a featured car, which runs for some days.
class RaceEvents : public Port<RaceEvents> {
public:
    virtual bool IsActive() { return false; }
    virtual std::int64_t EndsAt() const { return 0; }  // server time
    // How much stronger the event makes this car.
    virtual double AttributeFactor(const std::string& carId) { return 1; }
    // The event points that a cup brings: they follow from its chest points, and from the car that drove it.
    virtual int GetMilestonePoints(const std::string& carId, int points) { return 0; }
    // Adds the event points of such a cup to the player's.
    virtual void FinishRace(const std::string& carId, int points) {}
};

}  // namespace vexa
