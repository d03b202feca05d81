#include "player/saving/MergeRecords.h"

#include <algorithm>
#include <limits>
#include <map>

#include "core/values/TimeUtils.h"
#include "protocol/CompactText.h"
#include "protocol/CompressData.h"
#include "protocol/RecordWords.h"
#include "protocol/SavedRecord.h"

namespace vexa {

// When a player has played on two devices, there are three states of his record. Both devices went on from the `base`.
// This device made `here` of it, and the other device made `there`. They are merged value by value.
//
// A `place` is the path to a value, made of the short names in PlayerRecords.h. In a list, "*" and a name lead to an
// item. A text may have several fields, counted from 0: in "v_str#3|10|1", "I/C/*v_str#3/1" is the 10. The tables
// below leave the name out: "I/C/*/1" is this field of any car.

// When both devices have changed one of these numbers, both changes count. The same holds for all statistics except
// Bests. Of any other number, the greater value counts.
static constexpr std::string_view Counted[] = {
    "P/T",                                  // career trophies
    "P/E",                                  // experience
    "P/LT/*/A",                             // trophies won in a league
    "W/C/*/A",                              // money: coins, gems and the like
    "W/BD/0",                               // points for the next silver crate
    "W/BD/1",                               // silver crates
    "W/BD/2",                               // points for the next gold crate
    "W/BD/3",                               // gold crates
    "I/C/*/1",                              // cards of a car
    "I/C/*/6",                              // a car's trophies
    "I/CP/*/1",                             // cards of a part
    "I/CC/*/1",                             // cards of a paint or another cosmetic
    "JD/RT/Progressions/*/ProgressAmount",  // progress on a reward track
};
static constexpr std::string_view Bests[] = {"JD/PS/BestAirTime/Amount", "JD/PS/HighestConsecutiveDaysPlayed/Amount"};

// Items and marks that a player never loses: a record that lacks one was damaged.
static constexpr std::string_view Lasting[] = {
    "I/C/*",            // cars
    "I/CP/*",           // parts
    "I/CC/*",           // paints and other cosmetics
    "S/CB/*",           // a build for each league
    "W/C/*",            // currencies
    "P/LT/*",           // trophies by league
    "P/M/*LeagueKit.",  // opened crates that let a newcomer race in a league
    "P/M/*InterstitialProgress",
    "P/M/*EventTicketGain",
    "P/M/*CommercialBreaksDisabled",
    "P/M/*BundlePurchased",
};

static constexpr std::string_view StatisticsPlace = "JD/PS";
static constexpr std::string_view TracksPlace = "JD/RT";                // all that is stored of the reward tracks
static constexpr std::string_view TrackPlace = "JD/RT/Progressions/*";  // one of them
static constexpr std::string_view Claims = "JD/RT/Claims";              // one-time rewards that the player has claimed

static bool IsAmong(const auto& places, std::string_view place) {
    return std::ranges::find(places, place) != std::end(places);
}

// Turns "I/C/*v_str#3/1" into "I/C/*/1".
static std::string WithoutItemName(const std::string& place) {
    const std::size_t star = place.find('*');
    if (star == place.npos) return place;
    const std::size_t nameEnd = std::min(place.find('/', star), place.size());
    return place.substr(0, star + 1) + place.substr(nameEnd);
}

static bool IsCounted(const std::string& place) {
    if (place.starts_with(StatisticsPlace)) return !IsAmong(Bests, place);
    return IsAmong(Counted, WithoutItemName(place));
}

// True for the place of a whole item of a list, as "I/C/*v_str#3".
static bool IsItem(std::string_view place) {
    const std::string_view lastName = place.substr(place.rfind('/') + 1);
    return lastName.find('*') != lastName.npos;
}

// A record may lack what players use up. Anything else that is missing was lost by damage.
static bool MayBeMissing(std::string_view place) {
    if (place == Claims) return true;  // earlier versions wrote none
    const auto covers = [&](std::string_view lasting) { return place.starts_with(lasting); };
    return IsItem(place) && std::ranges::none_of(Lasting, covers);
}

// True for a text that holds more than one value.
static bool IsPacked(std::string_view place) {
    return place == StatisticsPlace || place == TracksPlace || place == "W/BD" ||
           (IsItem(place) && (place.starts_with("I/") || place.starts_with("P/M/")));
}

static Json Unpack(const std::string& text, std::string_view place) {
    if (place == StatisticsPlace) return ReadStatistics(text);
    if (place == TracksPlace) return ReadTracks(text);
    Json::Members fields;
    for (std::string& field : CompactText::Split(text)) {
        // A text such as "007" isn't taken for a number: Pack would write it as "7".
        const auto number = CompactText::ToNumber(field);
        const bool isNumber = number && CompactText::Text(*number) == field;
        fields.emplace_back(std::to_string(fields.size()), isNumber ? Json(*number) : Json(std::move(field)));
    }
    return Json::Object(std::move(fields));
}

static std::string Pack(const Json& values, std::string_view place) {
    if (place == StatisticsPlace) return CompressData::CompressAndEncode(values.Text());
    if (place == TracksPlace) return values.Text();
    std::vector<std::string> fields;
    for (const auto& [number, field] : values.Fields())
        fields.push_back(field.IsNumber() ? CompactText::Text(field.AsNumber()) : field.AsString());
    return CompactText::Join(fields);
}

// An object's members, or a list's items by name.
static Json Named(const Json& json) {
    if (!json.IsArray()) return json;
    Json::Members items;
    for (const Json& item : json.Items()) {
        const char* id = item.Has("Id") ? "Id" : "T";  // currencies and leagues have their name in "T"
        const std::string name = item.IsString() ? CompactText::Split(item.AsString())[0] : item[id].AsString();
        if (!name.empty()) items.emplace_back("*" + name, item);
    }
    return Json::Object(std::move(items));
}

namespace {

struct Merger {
    // What this device got by rewards that both devices have claimed, by place. It is taken away again: the player
    // keeps what the other device got.
    std::map<std::string, double> ClaimedTwice = {};
    // This device's setups as text: a card named there is in use.
    std::string InUse = {};

    // The base is null when nothing is known of a common state.
    Json Merge(const Json* base, const Json& here, const Json& there, const std::string& place) const {
        if (here.IsNull()) return MergeSingle(base, there, place);
        if (there.IsNull()) return MergeSingle(base, here, place);
        if (here.IsString() && there.IsString() && IsPacked(place)) return MergePacked(base, here, there, place);
        if ((here.IsArray() && there.IsArray()) || (here.IsObject() && there.IsObject())) {
            const bool isClaim = place.starts_with(Claims) && IsItem(place);
            if (isClaim) return there;  // both devices have noted the same
            const bool isTrack = place.starts_with(TrackPlace) && here.Has("ResetTime");
            return isTrack ? MergeTrack(base, here, there, place) : MergeMembers(base, here, there, place);
        }
        if (here.IsNumber() != there.IsNumber()) return here.IsNumber() ? here : there;  // the other one is damaged
        return MergeValues(base, here, there, place);
    }

private:
    static constexpr const char *Amount = "1", *Level = "2";  // the numbers of these fields in a card's text

    // For a thing that only one of the two records has.
    Json MergeSingle(const Json* base, const Json& single, const std::string& place) const {
        const bool wasInBase = base && !base->IsNull();
        const bool isUsedUp = wasInBase && MayBeMissing(place);  // by the device that lacks it
        const bool isTrack = place.starts_with(TrackPlace);
        // What was used up goes, unless this record has changed it since the base. A reward track goes in any case: it
        // is finished.
        if (isUsedUp && (isTrack || single == *base)) return {};
        // Both devices may have found different cards in the same crate. ClaimedTwice has those of this device.
        const auto claimed = ClaimedTwice.find(place + "/" + Amount);
        return claimed == ClaimedTwice.end() ? single : WithoutClaim(single, claimed->second, place);
    }

    // Takes away the cards that a claim has brought.
    Json WithoutClaim(const Json& card, double claimed, const std::string& place) const {
        const std::string id = place.substr(place.find('*') + 1);
        // In a setup, one of these separators follows each id. So "cp_eng#1" isn't found in "cp_eng#10".
        const auto isInUse = [&](char separator) { return InUse.find(id + separator) != InUse.npos; };
        if (isInUse('|') || isInUse(':')) return card;
        Json left = Unpack(card.AsString(), place);
        const double amount = left[Amount].AsNumber() - claimed;
        const bool isUpgraded = left[Level].AsNumber() > 1;
        if (amount <= 0 && !isUpgraded) return {};
        left.Set(Amount, std::max(0.0, amount));
        return Pack(left, place);
    }

    Json MergePacked(const Json* base, const Json& here, const Json& there, const std::string& place) const {
        const Json before = base ? Unpack(base->AsString(), place) : Json(), theirs = Unpack(there.AsString(), place);
        const Json merged = Merge(base ? &before : nullptr, Unpack(here.AsString(), place), theirs, place);
        return merged == theirs ? there : Pack(merged, place);
    }

    // Progress on some reward tracks counts for one day only. ResetTime is the end of that day. A wrong clock may have
    // written a later one, which EndOfDay corrects.
    Json MergeTrack(const Json* base, const Json& here, const Json& there, const std::string& place) const {
        // An unchanged `here` gives way even to an earlier day: MendRecord relies on that.
        if (base && here == *base) return there;
        const auto dayOf = [](const Json& track) { return TimeUtils::EndOfDay(track["ResetTime"].AsInt()); };
        if (dayOf(here) != dayOf(there)) return dayOf(here) > dayOf(there) ? here : there;
        // On a new day both devices began from 0, not from the base.
        const bool isNewDay = base && dayOf(*base) != dayOf(here);
        return MergeMembers(isNewDay ? nullptr : base, here, there, place);
    }

    Json MergeMembers(const Json* base, const Json& here, const Json& there, const std::string& place) const {
        const Json before = base ? Named(*base) : Json(), mine = Named(here), theirs = Named(there);
        Json::Members merged;
        const auto add = [&](const std::string& name, const Json& own, const Json& other) {
            Json value = Merge(base ? &before[name] : nullptr, own, other, place.empty() ? name : place + "/" + name);
            if (!value.IsNull()) merged.emplace_back(name, std::move(value));
        };
        for (const auto& [name, value] : theirs.Fields()) add(name, mine[name], value);
        for (const auto& [name, value] : mine.Fields())
            if (!theirs.Has(name)) add(name, value, Json());
        if (!there.IsArray()) return Json::Object(std::move(merged));
        Json list = Json::Array();
        for (auto& [name, item] : merged) list.Add(std::move(item));
        return list;
    }

    // For numbers, texts and marks that are true or false.
    Json MergeValues(const Json* base, const Json& here, const Json& there, const std::string& place) const {
        const auto claim = ClaimedTwice.find(place);
        const bool isClaimedTwice = claim != ClaimedTwice.end();
        if (base && !isClaimedTwice) {
            // What only one device has changed is taken from that device.
            if (here == *base) return there;
            if (there == *base) return here;
        }
        if (here.IsBool()) return here.AsBool() || there.AsBool();
        const bool isText = !here.IsNumber();
        if (isText) return here;  // neither is the greater one, so this device's counts
        const bool addsUp = base && IsCounted(place);
        if (!addsUp) return here.AsNumber() > there.AsNumber() ? here : there;
        // Both numbers contain the base's number, and a reward that both devices have claimed.
        constexpr double Most = std::numeric_limits<int>::max();
        const double countedTwice = base->AsNumber() + (isClaimedTwice ? claim->second : 0);
        const double sum = std::clamp(there.AsNumber() + here.AsNumber() - countedTwice, 0.0, Most);
        return here.IsInt() && there.IsInt() ? Json(static_cast<std::int64_t>(sum)) : Json(sum);
    }
};

}  // namespace

// The places in a record where the amount of a thing may stand, by the thing's id.
static std::vector<std::string> PlacesOf(const std::string& id) {
    if (id == "dcSilver") return {"W/BD/1"};  // silver crates
    if (id == "dcGold") return {"W/BD/3"};    // gold crates
    return {"W/C/*" + id + "/A", "I/C/*" + id + "/1", "I/CP/*" + id + "/1", "I/CC/*" + id + "/1",
            std::string(TrackPlace) + id + "/ProgressAmount"};
}

static std::map<std::string, double> FindClaimedTwice(const Json& base, const Json& here, const Json& there) {
    const auto claimsOf = [](const Json& record) {
        return Named(ReadTracks(record[RecordWords::JSONData][RecordWords::RewardTracks].AsString())["Claims"]);
    };
    const Json before = claimsOf(base), mine = claimsOf(here), theirs = claimsOf(there);
    std::map<std::string, double> gained;
    for (const auto& [name, claim] : mine.Fields()) {
        const bool isClaimedTwice = theirs.Has(name) && !before.Has(name);
        if (!isClaimedTwice) continue;
        for (const auto& [id, amount] : claim["Gained"].Fields())
            for (const std::string& place : PlacesOf(id)) gained[place] += amount.AsNumber();
    }
    return gained;
}

// The parts of the record that only a game writes.
static Json OnlyPlayed(const Json& record) {
    Json parts = Json::Object();
    for (const std::string_view name : PlayedParts)
        if (record.Has(name)) parts.Set(name, record[name]);
    // A version of 0 means that none is known. Without it here, the merge takes the version of the other record.
    if (parts[RecordWords::ContentVersion] == Json(0)) parts.Remove(RecordWords::ContentVersion);
    return parts;
}

PlayerDTO MergeRecords(const PlayerDTO* base, const PlayerDTO& here, const PlayerDTO& there) {
    const auto read = [](const PlayerDTO& record) { return OnlyPlayed(ToJson(record, JsonStyle::Wire)); };
    const Json before = base ? read(*base) : Json(), mine = read(here), theirs = read(there);
    Merger merger;
    if (base) merger = {FindClaimedTwice(before, mine, theirs), mine[RecordWords::Setups].Text()};
    PlayerDTO record = there;
    TakeSaved(record, merger.Merge(base ? &before : nullptr, mine, theirs, ""));
    return record;
}

Json MendRecord(const Json& record, const Json& other, Mending& mending) {
    Json mended = OnlyReadable(record, mending.Lost);
    // `other` is merged as a device that has changed nothing since the base. So all values of `record` stay, and
    // `other` only gives what `record` lacks.
    Problems ignored;
    const Json known = OnlyPlayed(OnlyReadable(other, ignored));
    const Json whole = Merger().Merge(&known, known, OnlyPlayed(mended), "");
    for (const auto& [part, saved] : whole.Fields()) {
        if (saved == record[part]) continue;
        mended.Set(part, saved);
        mending.Mended.push_back(part);
    }
    // What was taken from `other` isn't lost.
    std::erase_if(mending.Lost, [&](const std::string& place) { return !mended.At(place).IsNull(); });
    return mended;
}

void TakeSaved(PlayerDTO& record, const Json& saved) {
    auto taken = FromJson<PlayerDTO>(saved);
    if (record.Profile && taken.Profile) {  // only the server sets these two
        taken.Profile->IsCheater = record.Profile->IsCheater;
        taken.Profile->ShortId = record.Profile->ShortId;
    }
    if (taken.Profile) record.Profile = std::move(taken.Profile);
    record.NewPlayer = false;
    record.Inventory = std::move(taken.Inventory);
    record.Setups = std::move(taken.Setups);
    record.Progression = std::move(taken.Progression);
    record.Wallet = std::move(taken.Wallet);
    record.JSONData = std::move(taken.JSONData);
    record.ContentVersion = taken.ContentVersion;
}

}  // namespace vexa
