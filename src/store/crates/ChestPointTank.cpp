#include "store/crates/ChestPointTank.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "backend/AES.h"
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

static std::int64_t ReadEncrypted(const char* key, std::int64_t otherwise) {
    std::int64_t value = otherwise;
    try {
        const std::string text = AES::Decrypt(Preferences::GetString(key), CupStorage::CupPassphrase);
        std::from_chars(text.data(), text.data() + text.size(), value);
    } catch (const std::exception&) {
    }
    return value;
}

static void WriteEncrypted(const char* key, std::int64_t value) {
    Preferences::Set(key, AES::Encrypt(std::to_string(value), CupStorage::CupPassphrase));
}

void ChestPointTank::Load() {
    chestPointsAdsRemaining = static_cast<int>(ReadEncrypted(CHEST_POINT_ADS_REMAINING, Gval::chestPointAdsPerDay));
    constexpr std::int64_t Never = std::numeric_limits<std::int64_t>::max();
    _nextChestPointsAdsGenerationTime = TimeUtils::NoFurtherThan(Gval::chestPointAdsGenerationInterval,
                                                                 ReadEncrypted(CHEST_POINT_ADS_REFRESH_TIME, Never));
    GenerateChestPointAds();
}

void ChestPointTank::Save() const {
    WriteEncrypted(CHEST_POINT_ADS_REMAINING, chestPointsAdsRemaining);
    WriteEncrypted(CHEST_POINT_ADS_REFRESH_TIME, _nextChestPointsAdsGenerationTime);
}

void ChestPointTank::GenerateChestPointAds() {
    const std::int64_t passed = TimeUtils::CurrentTime() - _nextChestPointsAdsGenerationTime;
    const std::int64_t periods = passed / Gval::chestPointAdsGenerationInterval;
    if (periods <= 0) return;
    chestPointsAdsRemaining = Gval::chestPointAdsPerDay;
    Preferences::Set(RefuelTankCount, 0);
    _nextChestPointsAdsGenerationTime += periods * Gval::chestPointAdsGenerationInterval;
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
    // Filling saves the wallet, and with it what was paid.
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, false, "refuelTank", "chestPoints");
    Preferences::Set(RefuelTankCount, Preferences::GetInt(RefuelTankCount) + 1);
    Fill();
    return true;
}

void ChestPointTank::Fill() {
    PlayerWalletManager::GenerateUnclaimedChestPointsFromAd(PlayerData::Self->Wallet.LootBoxData);
    if (chestPointsAdsRemaining > 0) --chestPointsAdsRemaining;
    Save();
}

}  // namespace vexa
