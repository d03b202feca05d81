#pragma once

#include <memory>

namespace vexa {

struct Hands;
struct RaceObject;

// Where those hands would come in, from 0, in the cup's next race: by what the player's car can do, how fast his rivals
// drive, and some luck. Months are tried so, which would take hours at the wheel; `paper-off-places` of the bench says
// how well it agrees with driven races.
int GuessPlace(const Hands& hands);

// The cup's next race with its results written in, as if it had been driven with the player at that place (from 0).
// It isn't settled yet.
std::shared_ptr<RaceObject> DriveOnPaper(int place);

}  // namespace vexa
