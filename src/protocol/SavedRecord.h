#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/text/Describe.h"
#include "protocol/RecordWords.h"

namespace vexa {

// A part of a player's record that his game may write, and the most bytes that the part may take: a hundred players
// must fit into one answer. The rest of the record is the server's.
struct SavedPart {
    std::string_view Name;
    std::size_t Longest;
};
inline constexpr SavedPart SavedParts[] = {
    {RecordWords::Profile, 4 << 10},      {RecordWords::Inventory, 64 << 10}, {RecordWords::Setups, 48 << 10},
    {RecordWords::Progression, 48 << 10}, {RecordWords::Wallet, 32 << 10},    {RecordWords::Team, 16 << 10},
    {RecordWords::JSONData, 192 << 10},   {RecordWords::ContentVersion, 32},  {RecordWords::Writer, 64},
    {RecordWords::Runs, 8 << 10},
};
// Those of them that hold what was played for, and the version of the game's content that it belongs to. The others
// only tell the player's team, and which runs of the game have saved.
inline constexpr std::string_view PlayedParts[] = {
    RecordWords::Profile, RecordWords::Inventory, RecordWords::Setups,        RecordWords::Progression,
    RecordWords::Wallet,  RecordWords::JSONData,  RecordWords::ContentVersion};

// The most values in each part: more than any player has cards. In memory a short value takes fifty times as much as
// its text.
inline constexpr std::size_t MostSavedValues = 2000;

// Something for which the server refuses a record.
struct Excess {
    std::string Part, Member;  // Member is a field of the part; empty when the whole part is refused
    std::string Why;
};
// The first excess that is found; none in a record that the server takes.
std::optional<Excess> FindExcess(const engine::Json& record);
engine::Json WithoutExcess(engine::Json record);

// Leaves out what the server would refuse, and what can't be read of the played parts. `unreadable` gets the path of
// each value that was left out, as "W.C".
engine::Json OnlyReadable(engine::Json record, engine::Problems& unreadable);

// A field in a login's answer: the server's last copy of the record, if the record itself is damaged.
inline constexpr std::string_view LastCopy = "LC";

// Read the texts in which a record holds its statistics and its reward tracks. Null when they can't be read.
engine::Json ReadStatistics(const std::string& text);
engine::Json ReadTracks(const std::string& text);

}  // namespace vexa
