#include "protocol/MendRecord.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/text/ForeignJson.h"
#include "protocol/CompactText.h"
#include "protocol/CompressData.h"
#include "protocol/TrackProgressions.h"

namespace vexa {

using namespace engine;

// Nothing ever leaves these lists, and these marks are never taken from a player. Of all other lists one that was
// damaged is filled up again.
static constexpr std::string_view Lasting[] = {
    "I/C/",
    "I/CP/",
    "I/CC/",
    "S/CB/",
    "W/C/",
    "P/LT/",
    "P/M/LeagueKit.",
    "P/M/InterstitialProgress",
    "P/M/EventTicketGain",
    "P/M/CommercialBreaksDisabled",
    "P/M/BundlePurchased",
};

// Every player has a car, and currencies.
static constexpr std::string_view NeverEmpty[] = {"I/C", "W/C"};

// Isn't there in records of earlier versions.
static constexpr std::string_view Passing = "JD/RT/Claims";

// The team is told by the server, and a state's history is its own.
static constexpr std::string_view Mendable[] = {"PD", "I", "S", "P", "W", "JD", "CV"};

std::optional<Excess> FindExcess(const Json& record) {
    constexpr double MostTrophies = 10'000'000;  // teams add them up
    if (const double trophies = record["P"]["T"].AsNumber(); trophies < 0 || trophies > MostTrophies)
        return Excess{"P", "T", "nobody has so many trophies"};
    for (const SavedPart& part : SavedParts) {
        const Json& saved = record[part.Name];
        if (saved.Text().size() <= part.Longest) continue;
        const auto length = [](const auto& member) { return member.first.size() + member.second.Text().size(); };
        const auto longest = std::ranges::max_element(saved.Fields(), {}, length);
        return Excess{std::string(part.Name), longest == saved.Fields().end() ? "" : longest->first,
                      "a player's " + std::string(part.Name) + " has grown too long"};
    }
    return std::nullopt;
}

static void Remove(Json& record, const Excess& excess) {
    if (excess.Member.empty()) return record.Remove(excess.Part);
    Json part = record[excess.Part];
    part.Remove(excess.Member);
    record.Set(excess.Part, std::move(part));
}

Json WithoutExcess(Json record) {
    while (const auto excess = FindExcess(record)) Remove(record, *excess);
    return record;
}

std::string NameOf(const Json& item) {
    if (item.IsString()) return CompactText::Split(item.AsString())[0];
    return item[item.Has("Id") ? "Id" : "T"].AsString();
}

const Json& FindItem(const Json& list, const std::string& name) {
    static const Json none;
    const auto found = std::ranges::find(list.Items(), name, NameOf);
    return found == list.Items().end() ? none : *found;
}

// Texts in a record that hold JSON of their own. After years of play they have some thousand values in 50 KB; one that
// grows beyond these was made to do harm.
static constexpr std::size_t MostValues = 20'000, LongestStatistics = 512 << 10;

static Json ReadText(const std::string& text) { return ParseForeignJson(text, MostValues).Value; }

Json ReadStatistics(const std::string& text) {
    try {
        return ReadText(CompressData::DecompressAndDecode(text, LongestStatistics));
    } catch (const std::exception&) {
        return {};
    }
}

static bool IsReadable(const ValueInfo& type, const Json& value, const std::string& path) {
    if (value.IsNull()) return false;
    switch (type.Kind) {
        case ValueKind::Optional:
            return IsReadable(*type.Element, value, path);
        case ValueKind::Record:
        case ValueKind::Map:
            return value.IsObject();
        case ValueKind::List:
            return value.IsArray() && (value.Size() > 0 || std::ranges::find(NeverEmpty, path) == std::end(NeverEmpty));
        case ValueKind::String:
            if (path == "JD/PS") return ReadStatistics(value.AsString()).IsObject();
            if (path == "JD/RT") return ReadText(value.AsString()).IsObject();
            return value.IsString();
        default: {
            std::int64_t number = 0;
            Problems problems;
            ReadValue(type, &number, value, "", &problems);
            return problems.empty();
        }
    }
}

static bool IsNumber(const std::string& field, const std::string& path) {
    return path == "P/M" ? CompactText::ToNumber(field).has_value() : CompactText::ToTime(field).has_value();
}

namespace {

struct Mender {
    Mending& Found;
    bool FillsLists;

    Json Mend(const ValueInfo& type, const Json& mine, const Json& other, const std::string& path) {
        static const Json none;
        if (mine.IsNull() && path == Passing) return none;
        const bool isKnown = IsReadable(type, other, path);
        if (!IsReadable(type, mine, path)) {
            if (isKnown || !mine.IsNull()) (isKnown ? Found.Mended : Found.Lost).push_back(path);
            return isKnown ? Mend(type, other, none, path) : none;
        }
        switch (type.Kind) {
            case ValueKind::Optional:
                return Mend(*type.Element, mine, other, path);
            case ValueKind::Record:
                return MendMembers(type.Record(), mine, isKnown ? other : none, path);
            case ValueKind::List:
                return MendList(*type.Element, mine, isKnown ? other : none, path);
            case ValueKind::String:
                if (path == "JD/RT") return MendTracks(mine, other);
                return path.starts_with("I/") || path.starts_with("W/") || path == "P/M" ? MendText(mine, other, path)
                                                                                         : mine;
            default:
                return mine;
        }
    }

    Json MendMembers(const TypeInfo& type, const Json& mine, const Json& other, const std::string& path) {
        Json whole = mine;
        for (const FieldInfo& field : type.Fields) {
            const std::string name = field.Key;
            Json member = Mend(*field.Value, mine[name], other[name], path.empty() ? name : path + "/" + name);
            if (!member.IsNull())
                whole.Set(name, std::move(member));
            else
                whole.Remove(name);
        }
        return whole;
    }

    Json MendList(const ValueInfo& type, const Json& mine, const Json& other, const std::string& path) {
        Json whole = Json::Array();
        for (const Json& item : mine.Items())
            if (IsReadable(type, item, path) && !NameOf(item).empty())
                whole.Add(Mend(type, item, FindItem(other, NameOf(item)), path));
        std::size_t lost = mine.Size() - whole.Size();
        const bool isDamaged = lost > 0 || (FillsLists && mine.Size() == 0);
        for (const Json& item : other.Items()) {
            const std::string place = path + "/" + NameOf(item);
            const auto isPlace = [&](std::string_view lasting) { return place.starts_with(lasting); };
            const bool isMissing = isDamaged || (FillsLists && std::ranges::any_of(Lasting, isPlace));
            if (!isMissing || !IsReadable(type, item, path) || !FindItem(whole, NameOf(item)).IsNull()) continue;
            Found.Mended.push_back(place);
            whole.Add(Mend(type, item, Json(), path));
            if (lost > 0) --lost;
        }
        if (lost > 0) Found.Lost.push_back(path);
        return whole;
    }

    // Where the other one has a number, this one must have one, too.
    Json MendText(const Json& mine, const Json& other, const std::string& path) {
        auto fields = CompactText::Split(mine.AsString());
        const auto others = CompactText::Split(other.AsString());
        fields.resize(std::max(fields.size(), others.size()));
        for (std::size_t i = 0; i < others.size(); ++i)
            if (IsNumber(others[i], path) && !IsNumber(fields[i], path)) {
                Found.Mended.push_back(path + "/" + mine.AsString());
                fields[i] = others[i];
            }
        return CompactText::Join(fields);
    }

    Json MendTracks(const Json& mine, const Json& other) {
        const Json tracks = ReadText(mine.AsString());
        const Json whole = MendMembers(TypeOf<TrackProgressions>(), tracks, ReadText(other.AsString()), "JD/RT");
        return whole == tracks ? mine : Json(whole.Text());
    }
};

}  // namespace

Json MendRecord(const Json& record, const Json& other, Mending& mending, bool isSavedSince) {
    Json mine = record;
    std::vector<Excess> refused;
    while (const auto excess = FindExcess(mine)) {
        Remove(mine, *excess);
        refused.push_back(*excess);
    }
    const Json whole = WithoutExcess(other);
    const auto parts = [](const Json& state) {
        Json saved = Json::Object();
        for (const std::string_view name : Mendable) saved.Set(name, state[name]);
        // Only a player who has yet to begin has no version.
        if (saved["CV"].IsNumber() && saved["CV"].AsNumber() <= 0) saved.Remove("CV");
        return saved;
    };
    const auto runs = [](const Json& state) { return FromJson<SavedRuns>(state["RN"]); };
    Mender mender{mending, !isSavedSince && FollowsFrom(runs(mine), runs(whole))};
    const Json mended = mender.MendMembers(TypeOf<PlayerDTO>(), parts(mine), parts(whole), "");
    for (const std::string_view name : Mendable) {
        if (mended.Has(name))
            mine.Set(name, mended[name]);
        else
            mine.Remove(name);
    }
    for (const Excess& excess : refused)
        if (const Json& part = mine[excess.Part]; part.IsNull() || !part.Has(excess.Member))
            mending.Lost.push_back(excess.Part + "/" + excess.Member);
    return mine;
}

}  // namespace vexa
