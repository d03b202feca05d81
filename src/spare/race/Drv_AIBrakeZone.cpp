/*
 * Registers both brake zone components under their class names, nothing more.
 */
#include "spare/race/Drv_AIBrakeZone.h"

namespace vexa {

static RegisterComponent<Drv_AIBrakeZone> zone("Drv_AIBrakeZone");
static RegisterComponent<Drv_AIBrakeZonesContainer> zones("Drv_AIBrakeZonesContainer");

}  // namespace vexa
