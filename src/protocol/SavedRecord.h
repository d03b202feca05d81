#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/text/Describe.h"
#include "protocol/RecordWords.h"

namespace vexa {

// A part of a player's record that his game may write. The rest of the record is the server's.
struct SavedPart {
    std::string_view Name;
    std::size_t Longest;  // bytes; the server refuses a part that is longer
};
inline constexpr SavedPart SavedParts[] = {
    {RecordWords::Profile, 4 << 10},      {RecordWords::Inventory, 64 << 10}, {RecordWords::Setups, 48 << 10},
    {RecordWords::Progression, 48 << 10}, {RecordWords::Wallet, 32 << 10},    {RecordWords::Team, 16 << 10},
    {RecordWords::JSONData, 192 << 10},   {RecordWords::ContentVersion, 32},  {RecordWords::Writer, 64},
    {RecordWords::Runs, 8 << 10},
};
// The saved parts that hold what the player has got by playing, and the version of the game's content with which he
// played. The other saved parts only tell the player's team, and which runs of the game have saved the record.
inline constexpr std::string_view PlayedParts[] = {
    RecordWords::Profile, RecordWords::Inventory, RecordWords::Setups,        RecordWords::Progression,
    RecordWords::Wallet,  RecordWords::JSONData,  RecordWords::ContentVersion};

// The most values that a saved part may have. No player has so many cards. Without this limit, a part of many short
// values would fill the memory: a short value takes fifty times as much memory as its text.
inline constexpr std::size_t MostSavedValues = 2000;

// Something for which the server refuses a record.
struct Excess {
    std::string Part, Member;  // Member is a field of the part; empty when the whole part is refused
    std::string Why;
};
// The first excess that is found; none in a record that the server takes.
std::optional<Excess> FindExcess(const engine::Json& record);
engine::Json WithoutExcess(engine::Json record);

// Returns the record without the values that the server would refuse. Damaged values in PlayedParts are left out, too.
// `unreadable` gets the path of each value that was left out, as "W.C".
engine::Json OnlyReadable(engine::Json record, engine::Problems& unreadable);

// The answer to a login is the player's record. When that record is damaged, this field is added to it: it holds the
// server's last copy of the whole record.
inline constexpr std::string_view LastCopy = "LC";

// Read the texts in which a record holds its statistics and its reward tracks. Null when they can't be read.
engine::Json ReadStatistics(const std::string& text);
engine::Json ReadTracks(const std::string& text);

}  // namespace vexa
