#pragma once

#include "core/EventManager.h"
#include "gamedata/InventoryCardData.h"
#include "player/Wallet.h"

namespace vexa {

// Which chest counter an operation means.
enum class LootBoxType { Silver, Gold, Free, Tutorial, Premium };

// The one gate through which balances change: it keeps them from going below zero, counts the change in the
// statistics, starts its display and, when asked, saves the wallet.
class PlayerWalletManager : public Component {
public:
    // Made on first use; it outlives scenes.
    static PlayerWalletManager& Instance();
    void Initialize(Wallet& wallet);
    EventManager& Events();
    void ClearListerners();

    // An id that the wallet lacks gets an entry of 0.
    Currency& GetCurrencyById(const std::string& id);
    Currency& GetMoneyById(const std::string& id) { return GetCurrencyById(id); }
    virtual bool CanAfford(const std::string& id, int amount);
    // Both throw std::runtime_error, with nothing changed, when the balance would go below zero.
    void IncrementBy(const std::string& id, int amount, bool saveWallet, const std::string& itemType = {},
                     const std::string& itemId = {}, bool showExplosion = false);
    void DecrementBy(const std::string& id, int amount, bool saveWallet, const std::string& itemType = {},
                     const std::string& itemId = {});
    void SetCurrencyToValue(const Currency& currency);

    // Silver points come out of the unclaimed ones, as far as they reach.
    void AddLootBoxPoints(int points, LootBoxType boxType);
    void AddLootBox(LootBoxType boxType);
    static void GenerateUnclaimedChestPoints(LootBoxData& boxData);
    static void GenerateUnclaimedChestPointsFromAd(LootBoxData& boxData);
    static void GenerateLeagueLootboxes(LootBoxData& boxData,
                                        const std::vector<std::shared_ptr<InventoryCarData>>& carDatas);

    void ResetFreeLootBox();
    bool FreeChestIsReady();

    void InitializeChestRotation(const std::vector<std::string>& rotationList);
    LootChestData GetNextChestFromRotation(const std::vector<std::string>& rotation);
    std::string PeekNextChestIdFromRotation();
    LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& rotation);

    bool PlayerHasLootBoxesInInventory() const;
    bool LootBoxesUnlocking() const;

private:
    Wallet* _wallet = nullptr;
};

}  // namespace vexa
