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

// What the device keeps. CupStorage enciphers the first two; the third is a plain number.
static constexpr const char* CHEST_POINT_ADS_REMAINING = "ChestPointAds";
static constexpr const char* CHEST_POINT_ADS_REFRESH_TIME = "ChestPointAdsRefreshTime";  // when the day began
static constexpr const char* RefuelTankCount = "Store.refuelTankCount";                  // refills for gems today

static std::int64_t Read(const char* key, std::int64_t otherwise) {
    try {
        return CupStorage::Read<std::int64_t>(key);
    } catch (const std::exception&) {
        return otherwise;
    }
}

void ChestPointTank::Load() {
    chestPointsAdsRemaining = static_cast<int>(Read(CHEST_POINT_ADS_REMAINING, Gval::chestPointAdsPerDay));
    // On a new device nothing is stored yet. Its first day is noted as if it began only tomorrow, and so it lasts twice
    // as long as any other.
    const std::int64_t tomorrow = TimeUtils::CalculateTargetTime(Gval::chestPointAdsGenerationInterval);
    _dayBegan = Read(CHEST_POINT_ADS_REFRESH_TIME, tomorrow);
    GenerateChestPointAds();
}

void ChestPointTank::Save() const {
    CupStorage::Write(CHEST_POINT_ADS_REMAINING, chestPointsAdsRemaining);
    CupStorage::Write(CHEST_POINT_ADS_REFRESH_TIME, _dayBegan);
}

void ChestPointTank::GenerateChestPointAds() {
    const int day = Gval::chestPointAdsGenerationInterval;  // seconds
    // Only a wrong clock can have put the beginning more than a day ahead. Then the day counts from the moment when
    // that was noticed.
    const bool wasClockWrong = _dayBegan > TimeUtils::CalculateTargetTime(day);
    const std::int64_t began = wasClockWrong ? TimeUtils::SetBackAt() : _dayBegan;
    const std::int64_t daysSince = (TimeUtils::CurrentTime() - began) / day;
    if (daysSince <= 0) return;
    chestPointsAdsRemaining = Gval::chestPointAdsPerDay;
    Preferences::Set(RefuelTankCount, 0);
    _dayBegan = began + daysSince * day;
    Save();
}

ChestPointTank::Refuel ChestPointTank::Offered(bool isAdAvailable) const {
    // A refill is half a tank, so there is room for all of it as long as the tank is at most half full.
    const int halfTank = PlayerWalletManager::ChestPointsPerRefuel();
    const bool hasRoom = PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints <= halfTank;
    if (!hasRoom) return Refuel::None;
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
    // Saved by Fill, together with the points.
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, "refuelTank", "chestPoints");
    Preferences::Set(RefuelTankCount, Preferences::GetInt(RefuelTankCount) + 1);
    Fill();
    return true;
}

void ChestPointTank::Fill() {
    // The tank's points lie in the player's wallet. This adds some, and saves the wallet.
    PlayerWalletManager::GenerateUnclaimedChestPointsFromAd(PlayerData::Self->Wallet.LootBoxData);
    if (chestPointsAdsRemaining > 0) --chestPointsAdsRemaining;  // a refill for gems uses up an advertisement, too
    Save();
}

}  // namespace vexa
