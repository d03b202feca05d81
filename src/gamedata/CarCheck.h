#pragma once

#include "gamedata/CarValues.h"

namespace vexa {

// Finds values with which the car couldn't drive, and puts usable ones in their place. So a bad file spoils neither its
// car nor the garage. Each problem names the file, the field and the reason.
Problems RepairCarValues(CarValues& values);

}  // namespace vexa
