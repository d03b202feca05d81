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

namespace {

// Undoes here what the other device has claimed, too: each of these things can be had once.
struct Unclaimer {
    const Json &Base, &There;
    const Json Setups;
    std::map<std::string, std::int64_t> Gained = {};

    Json Undo(const Json& here) {
        const auto claimsOf = [](const Json& record) -> const Json& { return record["JD"]["RT"]["Claims"]; };
        Json left = Json::Array();
        for (const Json& claim : claimsOf(here).Items()) {
            const std::string name = NameOf(claim);
            if (FindItem(claimsOf(There), name).IsNull() || !FindItem(claimsOf(Base), name).IsNull())
                left.Add(claim);
            else
                for (const auto& [what, amount] : claim["Gained"].Fields()) Gained[what] += amount.AsInt();
        }
        if (Gained.empty()) return here;
        Json record = Without(here, Base, There, "");
        Json texts = record["JD"], tracks = texts["RT"];
        tracks.Set("Claims", std::move(left));
        texts.Set("RT", std::move(tracks));
        record.Set("JD", std::move(texts));
        return record;
    }

private:
    std::int64_t GainOf(const std::string& what) const {
        const auto found = Gained.find(what);
        return found == Gained.end() ? 0 : found->second;
    }

    Json Without(const Json& here, const Json& base, const Json& there, const std::string& path) const {
        static constexpr std::string_view lists[] = {"W/C", "I/C", "I/CP", "I/CC", Tracks};
        if (path == "W/BD") return WithoutCrates(here);
        if (std::ranges::find(lists, path) != std::end(lists)) return WithoutItems(here, base, there);
        if (!here.IsObject()) return here;
        Json left = here;
        for (const auto& [name, value] : here.Fields())
            left.Set(name, Without(value, base[name], there[name], path.empty() ? name : path + "/" + name));
        return left;
    }

    Json WithoutItems(const Json& here, const Json& base, const Json& there) const {
        Json left = Json::Array();
        for (const Json& item : here.Items()) {
            const std::string name = NameOf(item);
            const bool isOnlyHere = FindItem(base, name).IsNull() && FindItem(there, name).IsNull();
            // A card that is in use stays.
            if (GainOf(name) == 0 || (isOnlyHere && Setups.Text().find(name) != std::string::npos)) {
                left.Add(item);
            } else if (item.IsString()) {
                auto fields = CompactText::Split(item.AsString());
                fields.resize(std::max<std::size_t>(fields.size(), 3));
                const std::int64_t amount = CompactText::ToTime(fields[1]).value_or(0) - GainOf(name);
                if (isOnlyHere && amount <= 0 && CompactText::ToInt(fields[2]).value_or(1) <= 1) continue;
                fields[1] = std::to_string(isOnlyHere ? std::max<std::int64_t>(amount, 0) : amount);
                left.Add(CompactText::Join(fields));
            } else {
                Json less = item;
                for (const char* amount : {"A", "ProgressAmount"})
                    if (item.Has(amount)) less.Set(amount, item[amount].AsInt() - GainOf(name));
                left.Add(std::move(less));
            }
        }
        return left;
    }

    Json WithoutCrates(const Json& here) const {
        static constexpr std::pair<const char*, std::size_t> counters[] = {{"dcSilver", 1}, {"dcGold", 3}};
        auto fields = CompactText::Split(here.AsString());
        for (const auto& [crate, at] : counters)
            if (at < fields.size())
                fields[at] = std::to_string(CompactText::ToTime(fields[at]).value_or(0) - GainOf(crate));
        return CompactText::Join(fields);
    }
};

}  // namespace

PlayerDTO MergeRecords(const PlayerDTO* base, const PlayerDTO& here, const PlayerDTO& there) {
    const Json before = base ? Open(*base) : Json(), theirs = Open(there);
    Json mine = Open(here);
    if (base) mine = Unclaimer{before, theirs, mine["S"]}.Undo(mine);
    const Json merged = Merger{base != nullptr}.Merge(before, mine, theirs, "");
    Json members = merged;
    members.Remove("JD");
    const auto read = FromJson<PlayerDTO>(members);
    PlayerDTO record = there;
    record.Profile = read.Profile;
    record.Inventory = read.Inventory;
    record.Setups = read.Setups;
    record.Progression = read.Progression;
    record.Wallet = read.Wallet;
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
