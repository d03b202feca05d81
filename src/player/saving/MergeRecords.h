#pragma once

#include "core/UseEngine.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// What a player has after he went on from the same record (the base) on two devices: what was won, spent or changed
// here is added to what the server holds. Without a base the one with more counts, for each thing by itself.
// Only members that the game saves are merged; the rest is the server's.
PlayerDTO MergeRecords(const PlayerDTO* base, const PlayerDTO& here, const PlayerDTO& there);

// Cars and parts are never lost, nor do their levels fall: a record that lacks some doesn't follow from the earlier
// one.
bool HasAllCardsOf(const PlayerDTO& later, const PlayerDTO& earlier);

}  // namespace vexa
