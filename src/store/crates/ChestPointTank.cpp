#include "store/crates/ChestPointTank.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "career/CupStorage.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

using engine::Preferences;

static constexpr const char* CHEST_POINT_ADS_REMAINING = "ChestPointAds";
static constexpr const char* CHEST_POINT_ADS_REFRESH_TIME = "ChestPointAdsRefreshTime";
static constexpr const char* RefuelTankCount = "Store.refuelTankCount";

static std::int64_t Read(const char* key, std::int64_t otherwise) {
    try {
        return CupStorage::Read<std::int64_t>(key);
    } catch (const std::exception&) {
        return otherwise;
    }
}

void ChestPointTank::Load() {
    chestPointsAdsRemaining = static_cast<int>(Read(CHEST_POINT_ADS_REMAINING, Gval::chestPointAdsPerDay));
    // On a new device this lies a day ahead: the first new advertisements come after two days.
    _dayBegan =
        Read(CHEST_POINT_ADS_REFRESH_TIME, TimeUtils::CalculateTargetTime(Gval::chestPointAdsGenerationInterval));
    GenerateChestPointAds();
}

void ChestPointTank::Save() const {
    CupStorage::Write(CHEST_POINT_ADS_REMAINING, chestPointsAdsRemaining);
    CupStorage::Write(CHEST_POINT_ADS_REFRESH_TIME, _dayBegan);
}

void ChestPointTank::GenerateChestPointAds() {
    const int day = Gval::chestPointAdsGenerationInterval;
    const bool wasClockWrong = _dayBegan > TimeUtils::CalculateTargetTime(day);
    const std::int64_t began = wasClockWrong ? TimeUtils::SetBackAt() : _dayBegan;
    const std::int64_t days = (TimeUtils::CurrentTime() - began) / day;
    if (days <= 0) return;
    chestPointsAdsRemaining = Gval::chestPointAdsPerDay;
    Preferences::Set(RefuelTankCount, 0);
    _dayBegan = began + days * day;
    Save();
}

ChestPointTank::Refuel ChestPointTank::Offered(bool isAdAvailable) const {
    if (PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints > PlayerWalletManager::ChestPointsPerRefuel())
        return Refuel::None;
    if (chestPointsAdsRemaining > 0 && isAdAvailable) return Refuel::WithAd;
    return NextPriceGems() > 0 ? Refuel::WithGems : Refuel::None;
}

int ChestPointTank::NextPriceGems() const {
    const auto bought = static_cast<std::size_t>(std::max(0, Preferences::GetInt(RefuelTankCount)));
    const std::vector<int>& prices = GameConfig::Economy.RefuelPricesGems;
    return bought < prices.size() ? prices[bought] : 0;
}

void ChestPointTank::RefuelWithAd() { Fill(); }

bool ChestPointTank::RefuelWithGems() {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const int price = NextPriceGems();
    if (price == 0 || !wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    // Fill saves the wallet, and with it what was paid.
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, "refuelTank", "chestPoints");
    Preferences::Set(RefuelTankCount, Preferences::GetInt(RefuelTankCount) + 1);
    Fill();
    return true;
}

void ChestPointTank::Fill() {
    PlayerWalletManager::GenerateUnclaimedChestPointsFromAd(PlayerData::Self->Wallet.LootBoxData);  // saves the wallet
    if (chestPointsAdsRemaining > 0) --chestPointsAdsRemaining;  // a refill for gems uses up an advertisement, too
    Save();
}

}  // namespace vexa
