#include "store/PlayerPrefsManager.h"

#include "core/UseEngine.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"

namespace vexa {

static constexpr const char* RefreshCount = "Store.dailyrefreshcount";
static constexpr const char* Before = "Store.before";

struct SetBefore {
    int Purchase = 0;
    int Refreshes = 0;
    StoreProductSetData Set;

    static void Describe(auto& type) {
        type.Field("Purchase", &SetBefore::Purchase);
        type.Field("Refreshes", &SetBefore::Refreshes);
        type.Field("Set", &SetBefore::Set);
    }
};

std::optional<StoreProductSetData> PlayerPrefsManager::IsLocalStoreProductSetActive(const std::string& id) {
    const ParsedJson stored = ParseJson(Preferences::GetString(id));
    if (!stored) return {};
    auto set = FromJson<StoreProductSetData>(stored.Value);
    const bool isOver = TimeUtils::RemainingTimeInSeconds(set.ExpirationTime) <= 0;
    // Sets last until midnight; a clock that once ran ahead has left those that would last longer.
    if (isOver || set.ExpirationTime > TimeUtils::GetNextResetServerTime()) return {};
    return set;
}

void PlayerPrefsManager::SaveLocalProductSetData(const StoreProductSetData& set) {
    Preferences::Set(set.Id, ToJson(set).Text());
    Preferences::Save();
}

int PlayerPrefsManager::RefreshCountForDailyDeals() { return Preferences::GetInt(RefreshCount); }
void PlayerPrefsManager::SetRefreshCountForDailyDeals(int count) { Preferences::Set(RefreshCount, count); }

void PlayerPrefsManager::KeepBefore(int purchase, const StoreProductSetData& set) {
    Preferences::Set(Before, ToJson(SetBefore{purchase, RefreshCountForDailyDeals(), set}).Text());
}

void PlayerPrefsManager::TakeBackWhatWasNotSaved(int purchases) {
    const ParsedJson stored = ParseJson(Preferences::GetString(Before));
    if (!stored) return;
    const auto before = FromJson<SetBefore>(stored.Value);
    if (before.Purchase <= purchases) return;
    SetRefreshCountForDailyDeals(before.Refreshes);
    Preferences::Delete(Before);
    SaveLocalProductSetData(before.Set);
}

}  // namespace vexa
