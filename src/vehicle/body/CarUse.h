#pragma once

namespace vexa {

// A racing car is seen from behind, where only a driver who sits low and far back shows in the rear window.
enum class CarUse { Races, Stands };

}  // namespace vexa
