#include "reports/Hands.h"

#include <algorithm>

namespace vexa {

// Simulated players. A reaction takes seconds, a weave is in metres, a tolerance in degrees; `Slower` is the share of a
// race's time that is lost against the best hands.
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
