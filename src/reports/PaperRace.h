#pragma once

#include <memory>

namespace vexa {

struct RaceObject;

// The cup's next race with its results written in, as if it had been driven with the player at that place (from 0).
// It isn't settled yet.
std::shared_ptr<RaceObject> DriveOnPaper(int place);

}  // namespace vexa
