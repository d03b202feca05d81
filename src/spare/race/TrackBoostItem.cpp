/*
 * Registers the boost item as a component under its class name.
 */
#include "spare/race/TrackBoostItem.h"

namespace vexa {

static RegisterComponent<TrackBoostItem> registered("TrackBoostItem");

}  // namespace vexa
