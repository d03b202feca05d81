#pragma once

namespace vexa {

// A racing car is seen from behind, where only a driver who sits low and far back shows in the rear window. A standing
// one is also seen from the side.
enum class CarUse { Races, Stands };

}  // namespace vexa
