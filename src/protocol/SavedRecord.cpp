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

Json ReadTracks(const std::string& text) { return ParseForeignJson(text, MostValuesInText).Value; }

static std::size_t CountValues(const Json& json) {
    std::size_t count = 1;
    for (const Json& item : json.Items()) count += CountValues(item);
    for (const auto& [name, value] : json.Fields()) count += CountValues(value);
    return count;
}

std::optional<Excess> FindExcess(const Json& record) {
    constexpr double MostTrophies = 10'000'000;  // a team adds up those of its members
    if (const double trophies = record[RecordWords::Progression][RecordWords::Trophies].AsNumber();
        trophies < 0 || trophies > MostTrophies)
        return Excess{std::string(RecordWords::Progression), std::string(RecordWords::Trophies),
                      "nobody has so many trophies"};
    for (const SavedPart& part : SavedParts) {
        const Json& saved = record[part.Name];
        const bool isLong = saved.Text().size() > part.Longest;
        if (!isLong && CountValues(saved) <= MostSavedValues) continue;
        // In bytes when the part's text is too long, else in values.
        const auto size = [=](const auto& member) {
            return isLong ? member.first.size() + member.second.Text().size() : CountValues(member.second);
        };
        const auto largest = std::ranges::max_element(saved.Fields(), {}, size);
        return Excess{std::string(part.Name), largest == saved.Fields().end() ? "" : largest->first,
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

static bool IsReadable(const std::string& part, const std::string& member, const Json& value) {
    if (part == RecordWords::JSONData && member == RecordWords::Statistics)
        return ReadStatistics(value.AsString()).IsObject();
    if (part == RecordWords::JSONData && member == RecordWords::RewardTracks)
        return IsReadable<TrackProgressions>(ReadTracks(value.AsString()));
    // Every player has a car, and currencies.
    const bool isNeverEmpty = (part == RecordWords::Inventory && member == RecordWords::Cars) ||
                              (part == RecordWords::Wallet && member == RecordWords::Currencies);
    return !(isNeverEmpty && value.Size() == 0) &&
           IsReadable<PlayerDTO>(Json::Object({{part, Json::Object({{member, value}})}}));
}

Json OnlyReadable(Json record, Problems& unreadable) {
    const auto leaveOut = [&](const std::string& part, const std::string& member) {
        Remove(record, part, member);
        unreadable.push_back(member.empty() ? part : part + "." + member);
    };
    while (const auto excess = FindExcess(record)) leaveOut(excess->Part, excess->Member);
    for (const std::string_view name : PlayedParts) {  // the other saved parts hold nothing that was played for
        const std::string part(name);
        const Json whole = record[part];
        for (const auto& [member, value] : whole.Fields())
            if (!IsReadable(part, member, value)) leaveOut(part, member);
        // A part that isn't an object has no members to look at. Only the content's version, a number, may be so.
        if (!whole.IsNull() && !whole.IsObject() && !IsReadable<PlayerDTO>(Json::Object({{part, whole}})))
            leaveOut(part, "");
    }
    return record;
}

}  // namespace vexa
