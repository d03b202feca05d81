#pragma once

#include "core/UseEngine.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// What a player has after he went on from the same record (the base) on two devices: what was won, spent or changed
// here is added to what the server holds. Without a base, the greater amount of each thing counts. Only members that
// the game saves are merged; the rest is the server's.
PlayerDTO MergeRecords(const PlayerDTO* base, const PlayerDTO& here, const PlayerDTO& there);

// What was damaged in a record: the parts that were mended, and what is lost.
struct Mending {
    bool IsNeeded() const { return !Mended.empty() || !Lost.empty(); }

    Problems Mended, Lost;
};
// The record, with what is missing or unreadable in it taken from another state of the same garage.
Json MendRecord(const Json& record, const Json& other, Mending& mending);

// Puts what a game has saved into the server's record. Members that only the server sets stay as they are.
void TakeSaved(PlayerDTO& record, const Json& saved);

}  // namespace vexa
