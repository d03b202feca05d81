#pragma once

#include "gamedata/CarValues.h"

namespace vexa {

// Finds values of a car file with which no car drives, and puts sound ones in their place, so that the car and
// the rest of the garage still do. Each problem names the file, the field and the reason.
Problems RepairCarValues(CarValues& values);

}  // namespace vexa
