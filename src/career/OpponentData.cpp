#include "career/OpponentData.h"

#include "gamedata/MasterCatalog.h"

namespace vexa {

int OpponentData::EventTier() const {
    if (eventTier == -1) eventTier = MasterCatalog::EventTierOf(EventPosition, PoolSize);
    return eventTier;
}

}  // namespace vexa
