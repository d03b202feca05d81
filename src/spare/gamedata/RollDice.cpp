#include "spare/gamedata/RollDice.h"

#include <algorithm>
#include <numeric>

#include "gamedata/LootTable.h"

namespace vexa {

std::vector<int> RollDice(int diceCount, int sidesPerDie, int modifier) {
    std::vector<int> result{0};  // the sum of the dice, which is set at the end; then each die
    for (int i = 0; i < diceCount; ++i)
        result.push_back(std::clamp(modifier + RandomNumberGenerator::GetIntValue(1, sidesPerDie + 1), 1, sidesPerDie));
    result[0] = std::accumulate(result.begin(), result.end(), 0);
    return result;
}

}  // namespace vexa
