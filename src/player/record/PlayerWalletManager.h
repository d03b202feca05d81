#pragma once

#include "core/flow/EventManager.h"
#include "gamedata/InventoryCardData.h"
#include "player/record/Wallet.h"

namespace vexa {

// Kinds of chests. Points are collected for silver and gold ones.
enum class LootBoxType { Silver, Gold, Free, Tutorial, Premium };

// For `saveWallet` below: the caller saves the wallet himself, together with what the money is for.
inline constexpr bool SaveLater = false;
// For `showExplosion` below: the gain flies to its counter from where the player touched.
inline constexpr bool WithExplosion = true;

// The one gate through which balances change: it keeps them from going below zero, counts changes in the statistics,
// has them shown and, when asked, saves the wallet.
class PlayerWalletManager : public Component {
public:
    // Made on first use; it outlives scenes.
    static PlayerWalletManager& Instance();
    // Binds the wallet of the player who has signed in.
    void Initialize(Wallet& wallet);
    EventManager& Events();
    void ClearListerners();

    // Both give the same. An id that the wallet lacks gets an entry of 0.
    Currency& GetCurrencyById(std::string_view id);
    Currency& GetMoneyById(std::string_view id) { return GetCurrencyById(id); }
    virtual bool CanAfford(std::string_view id, int amount);
    // IncrementBy and DecrementBy throw std::runtime_error, with nothing changed, when the balance would go below zero.
    // `itemType` and `itemId` label what the money is for; nothing reads them yet.
    void IncrementBy(std::string_view id, int amount, bool saveWallet, std::string_view itemType = {},
                     std::string_view itemId = {}, bool showExplosion = false);
    void DecrementBy(std::string_view id, int amount, bool saveWallet, std::string_view itemType = {},
                     std::string_view itemId = {});
    void SetCurrencyToValue(const Currency& currency);

    // Silver points come out of the tank, LootBoxData::UnclaimedChestPoints: no more are added than it holds. Returns
    // how many were added.
    int AddLootBoxPoints(int points, LootBoxType boxType);
    // Turns collected points into chests, when they are enough.
    void AddLootBox(LootBoxType boxType);
    // Adds the unclaimed points that the time since the last call has brought. When the clock was set back, only the
    // time since then counts.
    static void GenerateUnclaimedChestPoints(LootBoxData& boxData);
    // Adds `ChestPointsPerRefuel`, for an advertisement that was watched.
    static void GenerateUnclaimedChestPointsFromAd(LootBoxData& boxData);
    static int ChestPointsPerRefuel();
    // False for a newcomer: until he has `trophiesWithFullTank` trophies, the tank is always full.
    static bool CanTankRunEmpty();
    // When the next unclaimed points come, in unix seconds.
    static std::int64_t NextUnclaimedChestPoints(const LootBoxData& boxData);
    // When the league of that slot has its next chest, in unix seconds.
    static std::int64_t NextLeagueLootbox(const LootBoxData& boxData, std::size_t slot);
    // Where a league's wait is over, adds its chest, with cards of one of these cars.
    static void GenerateLeagueLootboxes(LootBoxData& boxData,
                                        const std::vector<std::shared_ptr<InventoryCarData>>& carDatas);

    // Begins the wait for the next free chest.
    void ResetFreeLootBox();
    bool FreeChestIsReady();
    // Seconds from one free chest to the next; VIP players wait less.
    static int FreeChestWait();

    // These two are always false at present: chests are only counted, in LootBoxData.
    bool PlayerHasLootBoxesInInventory() const;
    bool LootBoxesUnlocking() const;

    // Brings crate points and league crates while the game runs, whichever scene is open.
    void OnFrame() override;

private:
    void ChangeBalance(std::string_view id, int change);

    Wallet* _wallet = nullptr;
};

}  // namespace vexa
