#pragma once

#include <vector>

namespace vexa {

// The sum, then each die. The modifier is added to each die, which stays within its sides.
std::vector<int> RollDice(int diceCount, int sidesPerDie, int modifier = 0);

}  // namespace vexa
