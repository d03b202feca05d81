#include "player/saving/MergeRecords.h"

#include <algorithm>
#include <limits>
#include <map>

#include "engine/base/text/Json.h"
#include "protocol/CompactText.h"
#include "protocol/CompressData.h"
#include "protocol/MendRecord.h"

namespace vexa {

static constexpr std::string_view Statistics = "JD/PS/", Tracks = "JD/RT/Progressions";

// Numbers that add up, by their members' short names or the place in a compact text. Of all others (levels, times,
// the last reward claimed) the greater one counts.
static constexpr std::string_view Counted[] = {
    "P/T",
    "P/E",
    "P/LT/A",  // trophies and experience
    "W/C/A",   // money
    "W/BD/0",
    "W/BD/1",
    "W/BD/2",
    "W/BD/3",  // chests and the points for them
    "I/CP/1",
    "I/C/1",
    "I/CC/1",
    "I/C/6",  // cards, and a car's trophies
    "JD/RT/Progressions/ProgressAmount",
};
static constexpr std::string_view Bests[] = {"JD/PS/BestAirTime/Amount", "JD/PS/HighestConsecutiveDaysPlayed/Amount"};

static bool IsCounted(std::string_view path) {
    if (path.starts_with(Statistics)) return std::ranges::find(Bests, path) == std::end(Bests);
    return std::ranges::find(Counted, path) != std::end(Counted);
}

namespace {

struct Merger {
    bool HasBase;

    Json Merge(const Json& base, const Json& here, const Json& there, const std::string& path) const {
        if (here.IsNull() || there.IsNull()) return here.IsNull() ? there : here;
        if (here == (HasBase ? base : there)) return there;
        if (HasBase && there == base) return here;
        if (here.IsNumber() && there.IsNumber()) return MergeNumbers(base, here, there, path);
        if (here.IsBool() && there.IsBool()) return here.AsBool() || there.AsBool();
        if (here.IsString() && there.IsString()) return MergeTexts(base, here, there, path);
        if (here.IsArray() && there.IsArray()) return MergeLists(base, here, there, path);
        if (here.IsObject() && there.IsObject())
            return path == Tracks ? MergeTracks(base, here, there) : MergeObjects(base, here, there, path);
        return here;
    }

    Json MergeNumbers(const Json& base, const Json& here, const Json& there, const std::string& path) const {
        const bool isGreater = here.AsNumber() > there.AsNumber();
        if (!HasBase || !IsCounted(path)) return isGreater ? here : there;
        constexpr std::int64_t most = std::numeric_limits<int>::max();
        if (here.IsInt() && there.IsInt())
            return std::clamp<std::int64_t>(there.AsInt() + here.AsInt() - base.AsInt(), 0, most);
        return std::max(0.0, there.AsNumber() + here.AsNumber() - base.AsNumber());
    }

    Json MergeTexts(const Json& base, const Json& here, const Json& there, const std::string& path) const {
        const auto split = [](const Json& text) { return CompactText::Split(text.AsString()); };
        const auto value = [](const std::vector<std::string>& fields, std::size_t index) {
            if (index >= fields.size()) return Json();
            const auto number = CompactText::ToTime(fields[index]);
            return number ? Json(*number) : Json(fields[index]);
        };
        const auto before = split(base), theirs = split(there);
        auto fields = split(here);
        if (fields.size() == 1 || fields.size() != theirs.size()) return here;
        for (std::size_t i = 0; i < fields.size(); ++i) {
            const Json merged =
                Merge(value(before, i), value(fields, i), value(theirs, i), path + "/" + std::to_string(i));
            fields[i] = merged.IsInt() ? std::to_string(merged.AsInt()) : merged.AsString();
        }
        return CompactText::Join(fields);
    }

    Json MergeLists(const Json& base, const Json& here, const Json& there, const std::string& path) const {
        // A track that one device has left behind is over, whatever the other did on it.
        const auto isRemoved = [&](const Json& item) {
            const Json& before = FindItem(base, NameOf(item));
            return HasBase && !before.IsNull() && (path == Tracks || item == before);
        };
        Json merged = Json::Array();
        for (const Json& item : there.Items()) {
            const std::string name = NameOf(item);
            const Json& mine = FindItem(here, name);
            if (!mine.IsNull())
                merged.Add(Merge(FindItem(base, name), mine, item, path));
            else if (!isRemoved(item))
                merged.Add(item);
        }
        for (const Json& item : here.Items())
            if (FindItem(there, NameOf(item)).IsNull() && !isRemoved(item)) merged.Add(item);
        return merged;
    }

    Json MergeObjects(const Json& base, const Json& here, const Json& there, const std::string& path) const {
        Json merged = there;
        for (const auto& [name, value] : here.Fields())
            merged.Set(name, Merge(base[name], value, there[name], path.empty() ? name : path + "/" + name));
        return merged;
    }

    // A track that began again counts from then on, and both devices count the same new day.
    Json MergeTracks(const Json& base, const Json& here, const Json& there) const {
        const std::int64_t mine = here["ResetTime"].AsInt(), theirs = there["ResetTime"].AsInt();
        if (mine != theirs) return mine > theirs ? here : there;
        return Merger{HasBase && base["ResetTime"].AsInt() == mine}.MergeObjects(base, here, there,
                                                                                 std::string(Tracks));
    }
};

}  // namespace

// With the texts that hold JSON of their own read; without those that can't be.
static Json Open(const PlayerDTO& record) {
    const Json wire = ToJson(record, JsonStyle::Wire);
    Json opened = Json::Object();
    for (const char* name : {"PD", "I", "S", "P", "W"}) opened.Set(name, wire[name]);
    Json texts = Json::Object({{"RT", ParseJson(wire["JD"]["RT"].AsString()).Value}});
    texts.Set("PS", ReadStatistics(wire["JD"]["PS"].AsString()));
    opened.Set("JD", std::move(texts));
    return opened;
}

// Each device has paid for what was claimed on both since they parted.
static void TakeBackPaidTwice(const Json& base, const Json& here, const Json& there, PlayerWalletDTO& wallet) {
    const auto isSameClaim = [](const Json& one, const Json& other) {
        return one["ResetTime"] == other["ResetTime"] && one["ClaimedRewardIndex"] == other["ClaimedRewardIndex"];
    };
    for (const Json& mine : here.Items()) {
        const Json& theirs = FindItem(there, NameOf(mine));
        if (!isSameClaim(mine, theirs) || isSameClaim(mine, FindItem(base, NameOf(mine)))) continue;
        for (PlayerWalletCurrencyDTO& money : *wallet.Currencies) {
            const std::int64_t twice = std::min(mine["Paid"][money.Type].AsInt(), theirs["Paid"][money.Type].AsInt());
            money.Amount = static_cast<int>(std::max<std::int64_t>(0, money.Amount - twice));
        }
    }
}

PlayerDTO MergeRecords(const PlayerDTO* base, const PlayerDTO& here, const PlayerDTO& there) {
    const Json merged = Merger{base != nullptr}.Merge(base ? Open(*base) : Json(), Open(here), Open(there), "");
    Json members = merged;
    members.Remove("JD");
    const auto read = FromJson<PlayerDTO>(members);
    PlayerDTO record = there;
    record.Profile = read.Profile;
    record.Inventory = read.Inventory;
    record.Setups = read.Setups;
    record.Progression = read.Progression;
    record.Wallet = read.Wallet;
    if (base && record.Wallet && record.Wallet->Currencies) {
        const auto tracksOf = [](const PlayerDTO& each) { return Open(each)["JD"]["RT"]["Progressions"]; };
        TakeBackPaidTwice(tracksOf(*base), tracksOf(here), tracksOf(there), *record.Wallet);
    }
    if (!record.JSONData) record.JSONData.emplace();
    const Json &tracks = merged["JD"]["RT"], &statistics = merged["JD"]["PS"];
    if (tracks.IsObject()) record.JSONData->RewardTracks = tracks.Text();
    if (statistics.IsObject()) record.JSONData->PlayerStats = CompressData::CompressAndEncode(statistics.Text());
    record.ContentVersion = std::max(here.ContentVersion, there.ContentVersion);
    return record;
}

bool HasAllCardsOf(const PlayerDTO& later, const PlayerDTO& earlier) {
    const auto levels = [](const PlayerDTO& record) {
        std::map<std::string, int> found;
        if (!record.Inventory) return found;
        for (const auto* cards : {&record.Inventory->Cars, &record.Inventory->CarParts})
            for (const std::string& card : *cards) {
                const auto fields = CompactText::Split(card);
                found[fields[0]] = fields.size() > 2 ? CompactText::ToInt(fields[2]).value_or(0) : 0;
            }
        return found;
    };
    const auto has = levels(later);
    return std::ranges::all_of(levels(earlier), [&](const auto& card) {
        const auto known = has.find(card.first);
        return known != has.end() && known->second >= card.second;
    });
}

}  // namespace vexa
