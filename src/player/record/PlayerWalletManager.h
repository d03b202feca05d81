#pragma once

#include "core/flow/EventManager.h"
#include "gamedata/InventoryCardData.h"
#include "player/record/Wallet.h"

namespace vexa {

// Kinds of chests. Points are collected for silver and gold ones.
enum class LootBoxType { Silver, Gold, Free, Tutorial, Premium };

// For `saveWallet` below. With SaveLater, the caller saves the wallet himself, together with what the money is for.
inline constexpr bool SaveNow = true, SaveLater = false;
// For `showExplosion` below: the gain flies to its counter from where the player touched.
inline constexpr bool WithExplosion = true;

// The one gate through which the player's money changes: it keeps a balance from going below zero, counts each change
// in the statistics, has it shown and, when asked, saves the wallet. It also gives the player his chests: those that he
// wins in races, and those that come after a wait.
class PlayerWalletManager : public Component {
public:
    // Made on first use; it outlives scenes.
    static PlayerWalletManager& Instance();
    // Binds the wallet of the player who has signed in.
    void Initialize(Wallet& wallet);
    EventManager& Events();  // no event is sent here yet: UIUpdateManager tells of changes
    void ClearListerners();

    // Returns the player's money of one kind. If the wallet has no entry for this id yet, it gets one with an amount of
    // 0. GetMoneyById is only another name for GetCurrencyById.
    Currency& GetCurrencyById(std::string_view id);
    Currency& GetMoneyById(std::string_view id) { return GetCurrencyById(id); }
    virtual bool CanAfford(std::string_view id, int amount);  // nothing overrides it yet
    // IncrementBy and DecrementBy throw std::runtime_error, with nothing changed, when the balance would go below zero.
    // DecrementBy never adds money: -30 takes 30 away, as 30 does. `itemType` and `itemId` label what the money is for;
    // nothing reads them yet.
    void IncrementBy(std::string_view id, int amount, bool saveWallet, std::string_view itemType = {},
                     std::string_view itemId = {}, bool showExplosion = false);
    void DecrementBy(std::string_view id, int amount, bool saveWallet, std::string_view itemType = {},
                     std::string_view itemId = {});
    void SetCurrencyToValue(const Currency& currency);  // not used yet; neither counted, shown nor saved

    // Adds points for silver or gold chests, and turns them into chests when there are enough. Points for silver chests
    // are taken from the tank, LootBoxData::UnclaimedChestPoints: no more are added than the tank holds. Returns how
    // many points were added.
    int AddLootBoxPoints(int points, LootBoxType boxType);
    // Turns the points that the player has for this kind of chest into chests, when there are enough.
    void AddLootBox(LootBoxType boxType);

    // New points come into the tank at regular intervals. This adds those that have come since the last call.
    static void GenerateUnclaimedChestPoints(LootBoxData& boxData);
    // When the next points come into the tank, in unix seconds.
    static std::int64_t NextUnclaimedChestPoints(const LootBoxData& boxData);
    // Adds `ChestPointsPerRefuel` to the tank, for an advertisement that was watched.
    static void GenerateUnclaimedChestPointsFromAd(LootBoxData& boxData);
    static int ChestPointsPerRefuel();
    // False for a newcomer: until he has `trophiesWithFullTank` trophies, the tank is always full.
    static bool CanTankRunEmpty();

    // Each league of the career brings a new chest whenever a certain time has passed. This adds the chests whose time
    // has come. Each chest holds cards of one car, drawn from `carDatas`.
    static void GenerateLeagueLootboxes(LootBoxData& boxData,
                                        const std::vector<std::shared_ptr<InventoryCarData>>& carDatas);
    // When a league brings its next chest, in unix seconds. `slot` is the league's place in the catalog.
    static std::int64_t NextLeagueLootbox(const LootBoxData& boxData, std::size_t slot);

    // Begins the wait for the next free chest.
    void ResetFreeLootBox();
    bool FreeChestIsReady();
    // Seconds from one free chest to the next.
    static int FreeChestWait();

    // These two are always false at present: chests are only counted, in LootBoxData.
    bool PlayerHasLootBoxesInInventory() const;
    bool LootBoxesUnlocking() const;

    // Fills the tank and brings the leagues' chests while the game runs, whichever scene is open.
    void OnFrame() override;

private:
    void ChangeBalance(std::string_view id, int change);

    Wallet* _wallet = nullptr;
};

}  // namespace vexa
