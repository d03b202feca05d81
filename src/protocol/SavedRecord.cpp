#include "protocol/SavedRecord.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/text/ForeignJson.h"
#include "protocol/CompressData.h"
#include "protocol/PlayerRecords.h"
#include "protocol/RecordWords.h"
#include "protocol/TrackProgressions.h"

namespace vexa {

using namespace engine;

// A player's record has parts, such as his profile and his wallet, and most parts have members. A part or a member can
// be wrong in two ways:
// - It is too large to be true. That is called an excess, and the server refuses it.
// - It is damaged, so that it can't be read.

// After years of play the statistics have some thousand values in 50 KB. A text beyond these limits was made to do
// harm.
static constexpr std::size_t MostValuesInText = 20'000, LongestStatistics = 512 << 10;

Json ReadStatistics(const std::string& text) {
    try {
        return ParseForeignJson(CompressData::DecompressAndDecode(text, LongestStatistics), MostValuesInText).Value;
    } catch (const std::exception&) {
        return {};  // it can't be unpacked
    }
}

// Unlike the text of the statistics, this one isn't packed. So there is nothing to catch: only unpacking throws, while
// ParseForeignJson returns null for a text that it can't read.
Json ReadTracks(const std::string& text) { return ParseForeignJson(text, MostValuesInText).Value; }

static std::size_t CountValues(const Json& json) {
    std::size_t count = 1;
    for (const Json& item : json.Items()) count += CountValues(item);
    for (const auto& [name, value] : json.Fields()) count += CountValues(value);
    return count;
}

static std::size_t BytesOf(const Json::Members::value_type& member) {
    return member.first.size() + member.second.Text().size();
}
static std::size_t ValuesOf(const Json::Members::value_type& member) { return CountValues(member.second); }

std::optional<Excess> FindExcess(const Json& record) {
    // More than anybody can win, but so few that the sum of a full team's trophies still fits into an int.
    constexpr double MostTrophies = 10'000'000;
    if (const double trophies = record[RecordWords::Progression][RecordWords::Trophies].AsNumber();
        trophies < 0 || trophies > MostTrophies)
        return Excess{std::string(RecordWords::Progression), std::string(RecordWords::Trophies),
                      "nobody has so many trophies"};
    for (const SavedPart& part : SavedParts) {
        const Json& saved = record[part.Name];
        const bool isTooLong = saved.Text().size() > part.Longest;
        if (!isTooLong && CountValues(saved) <= MostSavedValues) continue;
        // The part's largest member is refused.
        const auto largest = std::ranges::max_element(saved.Fields(), {}, isTooLong ? &BytesOf : &ValuesOf);
        const bool hasMembers = largest != saved.Fields().end();
        return Excess{std::string(part.Name), hasMembers ? largest->first : "",
                      "a player's " + std::string(part.Name) + " has grown too large"};
    }
    return std::nullopt;
}

// Removes a member of a part; the whole part when no member is named.
static void Remove(Json& record, const std::string& part, const std::string& member) {
    if (member.empty()) return record.Remove(part);
    Json rest = record[part];
    rest.Remove(member);
    record.Set(part, std::move(rest));
}

Json WithoutExcess(Json record) {
    while (const auto excess = FindExcess(record)) Remove(record, excess->Part, excess->Member);
    return record;
}

template <class T>
static bool IsReadable(const Json& json) {
    Problems problems;
    FromJson<T>(json, &problems);
    return json.IsObject() && problems.empty();
}

static bool IsMemberReadable(const std::string& part, const std::string& member, const Json& value) {
    if (part == RecordWords::JSONData && member == RecordWords::Statistics)
        return ReadStatistics(value.AsString()).IsObject();
    if (part == RecordWords::JSONData && member == RecordWords::RewardTracks)
        return IsReadable<TrackProgressions>(ReadTracks(value.AsString()));
    // Every player has a car, and currencies.
    const bool isNeverEmpty = (part == RecordWords::Inventory && member == RecordWords::Cars) ||
                              (part == RecordWords::Wallet && member == RecordWords::Currencies);
    if (isNeverEmpty && value.Size() == 0) return false;
    return IsReadable<PlayerDTO>(Json::Object({{part, Json::Object({{member, value}})}}));
}

Json OnlyReadable(Json record, Problems& unreadable) {
    const auto leaveOut = [&](const std::string& part, const std::string& member) {
        Remove(record, part, member);
        unreadable.push_back(member.empty() ? part : part + "." + member);
    };
    while (const auto excess = FindExcess(record)) leaveOut(excess->Part, excess->Member);
    // These parts hold what the player has got by playing. The other SavedParts aren't checked for damage.
    for (const std::string_view name : PlayedParts) {
        const std::string part(name);
        const Json whole = record[part];  // a copy, because leaveOut changes the record
        if (whole.IsNull()) continue;
        // Every part is an object, except ContentVersion, which is a number.
        if (whole.IsObject()) {
            for (const auto& [member, value] : whole.Fields())
                if (!IsMemberReadable(part, member, value)) leaveOut(part, member);
        } else if (!IsReadable<PlayerDTO>(Json::Object({{part, whole}}))) {
            leaveOut(part, "");
        }
    }
    return record;
}

}  // namespace vexa
