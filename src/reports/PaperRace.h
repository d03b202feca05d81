#pragma once

#include <memory>

namespace vexa {

struct Hands;
struct RaceObject;

// Guesses the place, from 0, that a player of this skill (`Hands`) would reach in the cup's next race: by what his car
// can do, how fast his rivals drive, and some luck. So whole months can be tried, which would take hours at the wheel;
// `month-paper-off-places` of the bench says how well the guesses agree with driven races.
int GuessPlace(const Hands& hands);

// The cup's next race with its results written in, as if it had been driven with the player at that place (from 0).
// It isn't settled yet.
std::shared_ptr<RaceObject> DriveOnPaper(int place);

}  // namespace vexa
