/*
 * Prices the rest of a chest's wait in gems and takes that payment. BuyOut charges what
 * CalculateBuyoutCost returns, and moves ReadyTime to now only after the wallet has been debited.
 */
#include "spare/store/ChestBuyout.h"

#include <cmath>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"

namespace vexa {

int CalculateBuyoutCost(double secondsLeft) {
    if (secondsLeft <= 0) return 0;
    const LootBoxConfigGeneralDTO& config = GameConfig::LootBoxGeneralConfig;
    // A step that has begun costs as much as a full one. With a base value of 2 and steps of 10
    // minutes, 601 seconds make ceil(1.0017) = 2 steps, so 4 gems.
    return static_cast<int>(config.BuyoutGemBaseValue * std::ceil(secondsLeft / 60 / config.BuyoutTimeStepBaseValue));
}

bool BuyOut(LootChestData& chest, double secondsLeft) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const int price = CalculateBuyoutCost(secondsLeft);
    if (!wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    if (price == 0) return true;  // the chest is ready without a payment
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, Constants::RESOURCE_ITEM_TYPE_CUPCHEST, chest.Id);
    const std::string infoForAnalytics = std::to_string(price);
    StatsManager::Instance().UpdateStat(CumulativeStat(StatIds::CHEST_GEM_OPEN, 1, infoForAnalytics));
    chest.ReadyTime = TimeUtils::CurrentTime();  // saved together with the payment, when the chest is opened
    return true;
}

}  // namespace vexa
