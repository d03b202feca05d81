#pragma once

#include "core/UseEngine.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// Merges two records of a player who has played on two devices. `here` is the record of this device, and `there` the
// server's, which holds what the other device has saved. Both devices went on from the record `base`: whatever this
// device has won, spent or changed since then is added to the server's record. When no base is known, the greater
// amount of each thing counts. Members that the game doesn't save are taken from the server's record as they are.
PlayerDTO MergeRecords(const PlayerDTO* base, const PlayerDTO& here, const PlayerDTO& there);

// What was damaged in a record: the parts that were mended, and what is lost.
struct Mending {
    bool IsNeeded() const { return !Mended.empty() || !Lost.empty(); }

    Problems Mended, Lost;
};
// Mends a record: whatever is missing or unreadable in `record` is taken from `other`, another state of the same
// player's record. `mending` notes what was damaged.
Json MendRecord(const Json& record, const Json& other, Mending& mending);

// Puts what a game has saved into the server's record. Members that only the server sets stay as they are.
void TakeSaved(PlayerDTO& record, const Json& saved);

}  // namespace vexa
