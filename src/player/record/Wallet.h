#pragma once

#include <algorithm>

#include "player/record/LootChestData.h"

namespace vexa {

struct Currency {
    std::string Id;
    int Amount = 0;

    static void Describe(auto& type) {
        type.Field("Id", &Currency::Id);
        type.Field("Amount", &Currency::Amount);
    }
};

// Adds the gain to the entry for its currency. When there is none yet, the gain becomes a new entry.
inline void AddTo(std::vector<Currency>& all, const Currency& gain) {
    const auto entry = std::ranges::find(all, gain.Id, &Currency::Id);
    if (entry == all.end())
        all.push_back(gain);
    else
        entry->Amount += gain.Amount;
}

// The player's chests, and his points for the next ones. Enough silver points turn into a silver chest, and enough gold
// points into a gold one.
struct LootBoxData {
    int SilverChestPoints = 0;     // from races
    int SilverChestsUnlocked = 0;  // chests that wait to be opened
    int GoldChestPoints = 0;       // one for each silver chest that was opened
    int GoldChestsUnlocked = 0;    // chests that wait to be opened

    // The tank holds the points that races can still pay. Time refills it.
    int UnclaimedChestPoints = 200;                          // in the tank; at first it is full
    std::int64_t LastUnclaimedChestPointGenerationTime = 0;  // when time last added points

    // Each league gives a chest from time to time. These lists have one entry for each league, in the catalog's
    // order.
    std::vector<std::int64_t> LastLeagueLootboxGenerationTime;  // when the wait for its next chest began
    std::vector<std::uint8_t> LeagueLootboxAvailable;           // 1 while a chest waits to be opened
    std::vector<std::string> LeagueLootboxCarId;                // the car that this chest holds cards for

    static void Describe(auto& type) {
        type.Field("SilverChestPoints", &LootBoxData::SilverChestPoints);
        type.Field("SilverChestsUnlocked", &LootBoxData::SilverChestsUnlocked);
        type.Field("GoldChestPoints", &LootBoxData::GoldChestPoints);
        type.Field("GoldChestsUnlocked", &LootBoxData::GoldChestsUnlocked);
        type.Field("UnclaimedChestPoints", &LootBoxData::UnclaimedChestPoints);
        type.Field("LastUnclaimedChestPointGenerationTime", &LootBoxData::LastUnclaimedChestPointGenerationTime);
        type.Field("LastLeagueLootboxGenerationTime", &LootBoxData::LastLeagueLootboxGenerationTime);
        type.Field("LeagueLootboxAvailable", &LootBoxData::LeagueLootboxAvailable);
        type.Field("LeagueLootboxCarId", &LootBoxData::LeagueLootboxCarId);
    }
};

struct Wallet {
    // Coins, gems, and a third currency that isn't used.
    std::vector<Currency> Currencies = {{"SC", 0}, {"HC", 0}, {"CC", 0}};
    // A new player's free chest opens at once: its ReadyTime -1 is long past.
    LootChestData FreeLootBox{"fcDaily", ChestTypes::Free, -1, LootChestStates::Free};
    std::vector<LootChestData> LootChests;  // stays empty: chests are only counted, in LootBoxData
    vexa::LootBoxData LootBoxData;
    // The chests and points that the screens show. After a gain, these numbers stay behind those of LootBoxData until
    // the screen has shown the gain.
    vexa::LootBoxData LootBoxDataDisplayValues;

    static void Describe(auto& type) {
        type.Field("Currencies", &Wallet::Currencies);
        type.Field("FreeLootBox", &Wallet::FreeLootBox);
        type.Field("LootChests", &Wallet::LootChests);
        type.Field("LootBoxData", &Wallet::LootBoxData);
        type.Field("LootBoxDataDisplayValues", &Wallet::LootBoxDataDisplayValues);
    }
};

}  // namespace vexa
