#include "reports/Hands.h"

#include <algorithm>

namespace vexa {

// The simulated players. They press each key `Reaction` seconds late, weave `Weave` metres to either side, and steer
// only when they are more than `Tolerance` degrees off their line. `Slower` is for races whose result is guessed
// without driving: 0.091 means that the player needs 9.1 % more time than the expert.
static constexpr Hands Known[] = {
    {.Name = "nobody", .Steers = false},
    {.Name = "beginner", .Reaction = 0.2f, .Weave = 2.5f, .Tolerance = 4, .Slower = 0.091f},
    {.Name = "booster", .Boosts = true, .Reaction = 0.2f, .Weave = 2.5f, .Tolerance = 4, .Slower = 0.039f},
    {.Name = "expert", .Boosts = true},
    {.Name = "explorer", .Boosts = true, .Strays = true},
};

const Hands* Hands::Find(std::string_view name) {
    const auto* found = std::ranges::find(Known, name, &Hands::Name);
    return found == std::end(Known) ? nullptr : found;
}

}  // namespace vexa
