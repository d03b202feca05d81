#include "player/record/PlayerWalletManager.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <stdexcept>

#include "core/flow/MainController.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Require.h"
#include "gamedata/LootTable.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "player/record/UIUpdateManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

// The statistics that count what was earned and what was spent of a currency; empty when it isn't counted.
static const char* EarnedStatOf(std::string_view currency) {
    if (currency == Gval::CURRENCY_SOFT) return StatIds::COINS_EARNED;
    return currency == Gval::CURRENCY_HARD ? StatIds::GEMS_EARNED : "";
}
static const char* SpentStatOf(std::string_view currency) {
    if (currency == Gval::CURRENCY_SOFT) return StatIds::COINS_SPENT;
    return currency == Gval::CURRENCY_HARD ? StatIds::GEMS_SPENT : "";
}

PlayerWalletManager& PlayerWalletManager::Instance() { return TheOne<PlayerWalletManager>("PlayerWalletManager"); }

void PlayerWalletManager::Initialize(Wallet& wallet) {
    _wallet = &wallet;
    // One slot for each league, also for those that came with an update.
    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    for (LootBoxData* boxData : {&wallet.LootBoxData, &wallet.LootBoxDataDisplayValues}) {
        boxData->LastLeagueLootboxGenerationTime.resize(leagues);
        boxData->LeagueLootboxAvailable.resize(leagues);
        boxData->LeagueLootboxCarId.resize(leagues);
    }
}

EventManager& PlayerWalletManager::Events() { return Owner().GetOrAdd<EventManager>(); }

void PlayerWalletManager::ClearListerners() { Events().RemoveAll(); }

Currency& PlayerWalletManager::GetCurrencyById(std::string_view id) {
    static Wallet nobody;  // while no player has signed in
    std::vector<Currency>& currencies = (_wallet ? *_wallet : nobody).Currencies;
    const auto found = std::ranges::find(currencies, id, &Currency::Id);
    return found != currencies.end() ? *found : currencies.emplace_back(Currency{std::string(id), 0});
}

bool PlayerWalletManager::CanAfford(std::string_view id, int amount) {
    return id == Gval::CURRENCY_AD || GetCurrencyById(id).Amount >= amount;
}

void PlayerWalletManager::ChangeBalance(std::string_view id, int change) {
    Require(_wallet, "money changes only in the wallet of a player who has signed in");
    Currency& currency = GetCurrencyById(id);
    const std::int64_t balance = std::int64_t{currency.Amount} + change;
    if (balance < 0) throw std::runtime_error("Negative currency amount!");
    currency.Amount = static_cast<int>(std::min<std::int64_t>(balance, std::numeric_limits<int>::max()));
}

void PlayerWalletManager::IncrementBy(std::string_view id, int amount, bool saveWallet, std::string_view,
                                      std::string_view, bool showExplosion) {
    ChangeBalance(id, amount);
    StatsManager::Instance().Count(EarnedStatOf(id), static_cast<float>(amount));
    UIUpdateManager::Instance().AddCurrencyIncreaseUpdate(id, amount, showExplosion);
    if (saveWallet) ServicesController::PlayerDataService().UpdateWallet();
}

void PlayerWalletManager::DecrementBy(std::string_view id, int amount, bool saveWallet, std::string_view,
                                      std::string_view) {
    const int spent = std::abs(amount);
    ChangeBalance(id, -spent);
    StatsManager::Instance().Count(SpentStatOf(id), static_cast<float>(spent));
    UIUpdateManager::Instance().AddCurrencyDecreaseUpdate(id, spent);
    if (saveWallet) ServicesController::PlayerDataService().UpdateWallet();
}

void PlayerWalletManager::SetCurrencyToValue(const Currency& currency) {
    GetCurrencyById(currency.Id).Amount = currency.Amount;
}

// Turns points into as many chests as they pay for, and returns how many; the other points stay.
static int BuyChests(int& points, int price, int& chests) {
    const int made = points / price;
    points -= made * price;
    chests += made;
    return made;
}

void PlayerWalletManager::AddLootBox(LootBoxType boxType) {
    LootBoxData& box = _wallet->LootBoxData;
    if (boxType == LootBoxType::Gold)
        BuyChests(box.GoldChestPoints, Gval::silverChestOpensPerGoldChest, box.GoldChestsUnlocked);
    if (boxType == LootBoxType::Silver) {
        const int made = BuyChests(box.SilverChestPoints, Gval::chestPointsPerSilverChest, box.SilverChestsUnlocked);
        if (made > 0) StatsManager::Instance().Count(StatIds::DROP_CHESTS_EARNED, static_cast<float>(made));
    }
}

int PlayerWalletManager::AddLootBoxPoints(int points, LootBoxType boxType) {
    Require(_wallet, "crate points go to a player who has signed in");
    LootBoxData& box = _wallet->LootBoxData;
    int added = points;
    if (boxType == LootBoxType::Gold) box.GoldChestPoints += added;
    if (boxType == LootBoxType::Silver) {
        int& tank = box.UnclaimedChestPoints;
        // While the tank can't run empty, it must still be full after the points are taken out below.
        if (!CanTankRunEmpty()) tank = Gval::maxChestPoints + points;
        added = std::clamp(points, 0, std::max(0, tank));
        box.SilverChestPoints += added;
        tank -= added;
    }
    AddLootBox(boxType);
    ServicesController::PlayerDataService().UpdateWallet();
    return added;
}

// The tank's points and the leagues' chests come again and again, each after a wait. For each of them the wallet stores
// when the present wait began.
//
// This moment may also lie in the future. A new player's first league chests mustn't all come at once, so some of their
// waits begin only later. The waits for points have always begun already. In the functions below, `mostAhead` is the
// number of seconds by which a beginning can lie in the future while the clock is right.
static constexpr int NeverAhead = 0;

// Returns when the wait begins. Usually that is `stored`, the moment in the wallet. If `stored` lies too far in the
// future, the clock was set back. Then the wait begins at the moment when this was noticed.
static std::int64_t BeginningOf(std::int64_t stored, int mostAhead) {
    const bool wasClockSetBack = stored > TimeUtils::CalculateTargetTime(mostAhead);
    return wasClockSetBack ? TimeUtils::SetBackAt() : std::max<std::int64_t>(stored, 0);  // -1 means long ago
}

// Returns how many waits of `length` seconds have ended since `stored`, the moment in the wallet. If any has ended,
// `stored` becomes the moment at which the present wait began.
static std::int64_t TakeWaitsThatAreOver(std::int64_t& stored, int length, int mostAhead) {
    const std::int64_t begun = BeginningOf(stored, mostAhead);
    const std::int64_t over = std::max<std::int64_t>(0, (TimeUtils::CurrentTime() - begun) / length);
    if (over > 0) stored = begun + over * length;
    return over;
}

void PlayerWalletManager::GenerateUnclaimedChestPoints(LootBoxData& boxData) {
    const std::int64_t waits = TakeWaitsThatAreOver(boxData.LastUnclaimedChestPointGenerationTime,
                                                    Gval::chestPointsGenerationInterval, NeverAhead);
    if (waits == 0) return;
    const std::int64_t points = boxData.UnclaimedChestPoints + waits * Gval::chestPointsGeneratedPerInterval;
    boxData.UnclaimedChestPoints = static_cast<int>(std::clamp<std::int64_t>(points, 0, Gval::maxChestPoints));
}

std::int64_t PlayerWalletManager::NextUnclaimedChestPoints(const LootBoxData& boxData) {
    return BeginningOf(boxData.LastUnclaimedChestPointGenerationTime, NeverAhead) + Gval::chestPointsGenerationInterval;
}

void PlayerWalletManager::GenerateUnclaimedChestPointsFromAd(LootBoxData& boxData) {
    boxData.UnclaimedChestPoints =
        std::clamp(boxData.UnclaimedChestPoints + ChestPointsPerRefuel(), 0, Gval::maxChestPoints);
    ServicesController::PlayerDataService().UpdateWallet();
}

int PlayerWalletManager::ChestPointsPerRefuel() { return Gval::maxChestPoints / 2; }

bool PlayerWalletManager::CanTankRunEmpty() {
    return PlayerData::Self->Progression.CareerTrophies >= Gval::trophiesWithFullTank;
}

void PlayerWalletManager::GenerateLeagueLootboxes(LootBoxData& boxData,
                                                  const std::vector<std::shared_ptr<InventoryCarData>>& carDatas) {
    if (carDatas.empty()) return;
    const int wait = Gval::leagueChestCycleTime;
    for (std::size_t i = 0; i < boxData.LastLeagueLootboxGenerationTime.size(); ++i) {
        const int mostAhead = wait;  // a new player's first waits begin within this time
        if (TakeWaitsThatAreOver(boxData.LastLeagueLootboxGenerationTime[i], wait, mostAhead) == 0) continue;
        boxData.LeagueLootboxAvailable.at(i) = true;
        boxData.LeagueLootboxCarId.at(i) = Random::Shared().Pick(carDatas)->Id;
    }
}

std::int64_t PlayerWalletManager::NextLeagueLootbox(const LootBoxData& boxData, std::size_t slot) {
    const int wait = Gval::leagueChestCycleTime, mostAhead = wait;
    return BeginningOf(boxData.LastLeagueLootboxGenerationTime.at(slot), mostAhead) + wait;
}

void PlayerWalletManager::OnFrame() {
    // During a login, `_wallet` may already belong to the new record, while Self is still the old one.
    if (!PlayerData::Self || _wallet != &PlayerData::Self->Wallet) return;
    GenerateUnclaimedChestPoints(_wallet->LootBoxData);
    if (!CanTankRunEmpty()) _wallet->LootBoxData.UnclaimedChestPoints = Gval::maxChestPoints;
    // A new league chest replaces the old one, and may hold cards of another car. So none comes during a race: the
    // player may be driving for the old chest.
    if (!MainController::IsRacing())
        GenerateLeagueLootboxes(_wallet->LootBoxData, PlayerData::Self->Inventory.CarDatas);
}

int PlayerWalletManager::FreeChestWait() { return MasterCatalog::GetChest("fcDaily").BoxUnlockTime; }

void PlayerWalletManager::ResetFreeLootBox() {
    LootChestData chest("fcDaily", ChestTypes::Free, LootChestStates::Unlocking);
    chest.ReadyTime = TimeUtils::CalculateTargetTime(FreeChestWait());
    _wallet->FreeLootBox = chest;
}

bool PlayerWalletManager::FreeChestIsReady() { return _wallet->FreeLootBox.State() == LootChestStates::Ready; }

bool PlayerWalletManager::PlayerHasLootBoxesInInventory() const { return !_wallet->LootChests.empty(); }

bool PlayerWalletManager::LootBoxesUnlocking() const {
    return std::ranges::any_of(_wallet->LootChests,
                               [](LootChestData& chest) { return chest.State() == LootChestStates::Unlocking; });
}

}  // namespace vexa
