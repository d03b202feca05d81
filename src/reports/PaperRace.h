#pragma once

#include <memory>

namespace vexa {

struct Hands;
struct RaceObject;

// Guesses the player's place, from 0, in the cup's next race. It depends on how well he drives (`hands`), on what his
// car can do, on how fast his rivals are, and on some luck. So whole months of play can be tried without driving their
// races, which would take hours. The bench `month-paper-off-places` compares the guesses with driven races.
int GuessPlace(const Hands& hands);

// The cup's next race with its results written in, as if it had been driven with the player at that place (from 0).
// It isn't settled yet.
std::shared_ptr<RaceObject> DriveOnPaper(int place);

}  // namespace vexa
