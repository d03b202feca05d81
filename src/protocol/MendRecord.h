#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "protocol/PlayerRecords.h"

namespace vexa {

// What a player's game may write into his record, with the most bytes that it may take: a hundred players must fit into
// one answer. The rest of the record is the server's.
struct SavedPart {
    std::string_view Name;
    std::size_t Longest;
};
inline constexpr SavedPart SavedParts[] = {
    {"PD", 4 << 10},  {"I", 256 << 10},  {"S", 48 << 10}, {"P", 48 << 10}, {"W", 128 << 10},
    {"TI", 16 << 10}, {"JD", 384 << 10}, {"CV", 32},      {"WR", 64},      {"RN", 8 << 10},
};

// Something for which the server refuses a record.
struct Excess {
    std::string Part, Member;  // no member: the whole part
    std::string Why;
};
std::optional<Excess> FindExcess(const engine::Json& record);
engine::Json WithoutExcess(engine::Json record);

// In a login's answer: the record as it was last copied, when the present one lacks something that the copy has.
inline constexpr std::string_view LastCopy = "LC";

// The places in a record that were mended, and those where nothing could be found.
struct Mending {
    bool IsNeeded() const { return !Mended.empty() || !Lost.empty(); }

    engine::Problems Mended, Lost;
};

// A record in which the game's members that it lacks, and what nobody can read in it or the server would refuse, come
// from another one, which must be a state of the same garage. What neither has is left out. Lists from which nothing is
// ever taken are filled up, too, unless a game has saved them since without what they lack.
engine::Json MendRecord(const engine::Json& record, const engine::Json& other, Mending& mending,
                        bool isSavedSince = false);

// What tells an item of a record's list from the others.
std::string NameOf(const engine::Json& item);
const engine::Json& FindItem(const engine::Json& list, const std::string& name);  // null when there is none

// Null when they can't be read.
engine::Json ReadStatistics(const std::string& text);

}  // namespace vexa
