#pragma once

namespace vexa {

// What a car is made for: it decides where the driver sits. A racing car is seen from behind, so he sits low and far
// back, to show in the rear window. In a standing car, which is also seen from the side, he sits where a real driver
// would.
enum class CarUse { Races, Stands };

}  // namespace vexa
