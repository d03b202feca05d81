#include "store/PlayerPrefsManager.h"

#include <algorithm>
#include <ranges>

#include "core/UseEngine.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static constexpr const char* RefreshCount = "Store.dailyrefreshcount";
static constexpr const char* KeptSets = "Store.before";

// A set, which is a row of the shop, as it was before a purchase. It comes back if that purchase gets lost.
struct KeptSet {
    int Purchase = 0;   // its number in the player's record
    int Refreshes = 0;  // how often the player had exchanged the day's offers until then
    StoreProductSetData Set;

    static void Describe(auto& type) {
        type.Field("Purchase", &KeptSet::Purchase);
        type.Field("Refreshes", &KeptSet::Refreshes);
        type.Field("Set", &KeptSet::Set);
    }
};

// Answers with the set itself, in spite of the name.
std::optional<StoreProductSetData> PlayerPrefsManager::IsLocalStoreProductSetActive(const std::string& id) {
    const ParsedJson stored = ParseJson(Preferences::GetString(id));
    if (!stored) return {};
    auto set = FromJson<StoreProductSetData>(stored.Value);
    // A wrong clock may have written an end that lies days ahead. EndOfDay replaces such an end by an earlier midnight,
    // and returns any other end as it is.
    if (TimeUtils::RemainingTimeInSeconds(TimeUtils::EndOfDay(set.ExpirationTime)) <= 0) return {};
    return set;
}

void PlayerPrefsManager::SaveLocalProductSetData(const StoreProductSetData& set) {
    Preferences::Set(set.Id, ToJson(set).Text());
    Preferences::Save();
}

int PlayerPrefsManager::RefreshCountForDailyDeals() { return Preferences::GetInt(RefreshCount); }
void PlayerPrefsManager::SetRefreshCountForDailyDeals(int count) { Preferences::Set(RefreshCount, count); }

static std::vector<KeptSet> ReadKeptSets() {
    const ParsedJson stored = ParseJson(Preferences::GetString(KeptSets));
    return stored && stored.Value.IsArray() ? FromJson<std::vector<KeptSet>>(stored.Value) : std::vector<KeptSet>();
}

void PlayerPrefsManager::KeepBefore(int purchase, const StoreProductSetData& set) {
    std::vector<KeptSet> kept = ReadKeptSets();
    if (ServicesController::PlayerDataService().IsSaved()) kept.clear();  // no earlier purchase can get lost any more
    kept.push_back({purchase, RefreshCountForDailyDeals(), set});
    Preferences::Set(KeptSets, ToJson(kept).Text());
}

void PlayerPrefsManager::TakeBackWhatWasNotSaved(int purchases) {
    std::vector<KeptSet> kept = ReadKeptSets();
    // `purchases` is the number of the last purchase in the player's record. Any purchase after it is lost.
    const auto isLost = [purchases](const KeptSet& old) { return old.Purchase > purchases; };
    if (std::ranges::none_of(kept, isLost)) return;
    Preferences::Delete(KeptSets);
    // Goes back from the latest lost purchase to the earliest. So each set ends up as it was before all of them.
    for (const KeptSet& old : kept | std::views::reverse | std::views::filter(isLost)) {
        SetRefreshCountForDailyDeals(old.Refreshes);
        SaveLocalProductSetData(old.Set);
    }
}

}  // namespace vexa
