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
    // The event points for a cup that was driven in this car and brought `points` chest points.
    virtual int GetMilestonePoints(const std::string& carId, int points) { return 0; }
    // Called after a cup: gives the player the event points that GetMilestonePoints works out for that cup.
    virtual void FinishRace(const std::string& carId, int points) {}
};

}  // namespace vexa
