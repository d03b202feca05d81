#pragma once

#include <vector>

namespace vexa {

// Rolls the dice. The first number of the result is the sum of all dice, and the next ones are what each die shows.
// `modifier` is added to each die, but no die shows less than 1 or more than `sidesPerDie`.
std::vector<int> RollDice(int diceCount, int sidesPerDie, int modifier = 0);

}  // namespace vexa
