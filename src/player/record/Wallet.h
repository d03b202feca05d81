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

// Adds a gain to the entry with its id, or makes that entry.
inline void AddTo(std::vector<Currency>& all, const Currency& gain) {
    const auto same = std::ranges::find(all, gain.Id, &Currency::Id);
    if (same == all.end())
        all.push_back(gain);
    else
        same->Amount += gain.Amount;
}

// Races bring silver points, and each silver chest that is opened brings a gold point. Enough points turn into a chest.
// The league lists have one entry for each league of the catalog, in its order.
struct LootBoxData {
    int SilverChestPoints = 0;
    int SilverChestsUnlocked = 0;  // chests that wait to be opened
    int GoldChestPoints = 0;
    int GoldChestsUnlocked = 0;
    int UnclaimedChestPoints = 200;  // the tank, full at first: races take crate points from it, and time refills it
    std::int64_t LastUnclaimedChestPointGenerationTime = 0;
    std::vector<std::int64_t> LastLeagueLootboxGenerationTime;
    std::vector<std::uint8_t> LeagueLootboxAvailable;
    std::vector<std::string> LeagueLootboxCarId;  // the car that the waiting chest holds cards for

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
    std::vector<Currency> Currencies = {{"SC", 0}, {"HC", 0}, {"CC", 0}};               // coins, gems; CC buys nothing
    LootChestData FreeLootBox{"fcDaily", ChestTypes::Free, -1, LootChestStates::Free};  // -1: opens at once
    std::vector<LootChestData> LootChests;  // stays empty: chests are only counted, in LootBoxData
    vexa::LootBoxData LootBoxData;
    // The counters as the screens show them; they follow in animations.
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
