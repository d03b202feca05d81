#include "gamedata/LootTable.h"

#include <algorithm>
#include <cstdio>
#include <random>
#include <stdexcept>

#include "engine/base/Log.h"

namespace vexa {

static engine::Random& Source() {
    static engine::Random source(std::random_device{}());
    return source;
}

void RandomNumberGenerator::SetRandomizer(std::optional<engine::Random> randomizer) {
    Source() = randomizer ? *randomizer : engine::Random(std::random_device{}());
}

double RandomNumberGenerator::GetDoubleValue(double min, double max) {
    constexpr double Step = 1.0 / 9007199254740992.0;  // 2^-53: a double holds 53 of the 64 random bits
    const double share = static_cast<double>(Source().Next() >> 11) * Step;
    return (max - min) * share + min;
}

int RandomNumberGenerator::GetIntValue(int min, int max) {
    if (max < min) throw std::invalid_argument("GetIntValue: the maximum lies below the minimum");
    return Source().Range(min, max);
}

void RGMObject::OnPreResult() {
    for (const auto& listener : PreResult) listener(*this);
}

void RGMObject::OnResultHit() {
    for (const auto& listener : ResultHit) listener(*this);
}

void RGMObject::OnPostResult(const RGMResults& results) {
    for (const auto& listener : PostResult) listener(*this, results);
}

static std::string Indentation(int level) { return std::string(static_cast<std::size_t>(4 * level), ' '); }

std::string RGMObject::Line(int indentationLevel, const std::string& kind, const std::string& about) const {
    char numbers[64];
    // "UAE" are the initials of the three flags: unique, always drops, enabled.
    std::snprintf(numbers, sizeof numbers, "Prob:%g,UAE:%d%d%d", Probability, IsUnique, AlwaysDrops, Enabled);
    return Indentation(indentationLevel) + "(" + kind + ")" + engine::TypeName(typeid(*this)) + " " + about + numbers;
}

void RGMTable::AddEntry(RGMEntry entry) {
    entry->MyLootTable = this;
    _contents.push_back(std::move(entry));
}

void RGMTable::AddEntry(RGMEntry entry, double probability) {
    entry->Probability = probability;
    AddEntry(std::move(entry));
}

void RGMTable::AddEntry(RGMEntry entry, double probability, bool unique, bool always, bool enabled) {
    entry->IsUnique = unique;
    entry->AlwaysDrops = always;
    entry->Enabled = enabled;
    AddEntry(std::move(entry), probability);
}

void RGMTable::RemoveEntry(RGMObject& entry) {
    entry.MyLootTable = nullptr;
    const auto found = std::ranges::find(_contents, &entry, &RGMEntry::get);
    if (found != _contents.end()) _contents.erase(found);
}

void RGMTable::RemoveEntry(std::size_t index) {
    _contents.at(index)->MyLootTable = nullptr;
    _contents.erase(_contents.begin() + static_cast<std::ptrdiff_t>(index));
}

// Calls `call` once for each entry, in order. During its call, an entry may remove itself from the table.
static void Walk(const std::vector<RGMEntry>& contents, auto call) {
    for (std::size_t i = 0; i < contents.size();) {
        const RGMEntry entry = contents[i];
        call(entry);
        if (i < contents.size() && contents[i] == entry) ++i;
    }
}

RGMResults RGMTable::Result() {
    RGMResults results;
    _uniqueDrops.clear();
    Walk(_contents, [](const RGMEntry& entry) { entry->OnPreResult(); });
    Walk(_contents, [&](const RGMEntry& entry) {
        if (entry->AlwaysDrops && entry->Enabled) AddToResult(results, entry);
    });
    // Each entry that always drops takes the place of one draw. But an entry may have changed itself when it dropped:
    // if it doesn't always drop any more, it isn't counted here, and there is one draw more.
    const auto always =
        std::ranges::count_if(_contents, [](auto& entry) { return entry->AlwaysDrops && entry->Enabled; });
    for (int left = ResultCount - static_cast<int>(always); left > 0; --left) DrawByWeight(results);
    for (const RGMEntry& drop : results) drop->OnPostResult(results);
    return results;
}

void RGMTable::DrawByWeight(RGMResults& results) {
    const auto takesPart = [](const RGMEntry& entry) { return entry->Enabled && !entry->AlwaysDrops; };
    double total = 0;
    for (const RGMEntry& entry : _contents)
        if (takesPart(entry)) total += entry->Probability;
    const double hit = RandomNumberGenerator::GetDoubleValue(0, total);
    double sum = 0;
    for (const RGMEntry& entry : _contents) {
        if (!takesPart(entry)) continue;
        sum += entry->Probability;
        if (hit >= sum) continue;
        const RGMEntry drawn = entry;  // keeps the entry alive, even if it removes itself from the table
        return AddToResult(results, drawn);
    }
}

void RGMTable::AddToResult(RGMResults& results, const RGMEntry& entry) {
    if (entry->IsUnique) {
        const bool hasDropped = std::ranges::find(_uniqueDrops, entry.get()) != _uniqueDrops.end();
        if (hasDropped) return;  // this draw brings nothing
        _uniqueDrops.push_back(entry.get());
    }
    entry->DropInto(results);
    entry->OnResultHit();
}

void RGMTable::DropInto(RGMResults& results) {
    for (RGMEntry& drop : Result()) results.push_back(std::move(drop));
}

std::string RGMTable::ToString(int indentationLevel) const {
    std::string text = Line(indentationLevel, "LootTable", "Entries:" + std::to_string(_contents.size()) + ",");
    if (!_contents.empty()) text += "\r\n";
    // Each entry gets the plain line of an RGMObject. So if an entry is itself a table, its own entries aren't listed.
    // The table's indentation comes before the entry's own.
    for (const RGMEntry& entry : _contents)
        text += Indentation(indentationLevel) + entry->RGMObject::ToString(indentationLevel + 1) + "\r\n";
    return text;
}

}  // namespace vexa
