#pragma once

#include <memory>
#include <vector>

#include "gamedata/InventoryCardData.h"

namespace vexa {

// Makes this the car that races, with the parts that are fitted in its league. False when it can't be driven yet.
bool ChooseCar(const std::shared_ptr<InventoryCarData>& car);
// Fits a part into the car that the player races in the part's league, in place of the part that was there. Only fitted
// parts have an effect. False when the player hasn't raced in that league yet.
bool FitPart(const std::shared_ptr<InventoryPartData>& part);

bool IsFitted(const InventoryPartData& part);

// The player's parts that are better than those now fitted to his racing car.
std::vector<std::shared_ptr<InventoryPartData>> BetterParts();
// The better parts whose power the player would feel.
std::vector<std::shared_ptr<InventoryPartData>> NoticeableParts();
// Fitted parts whose next level can be paid, the one that can gain most power first.
std::vector<std::shared_ptr<InventoryPartData>> PartsToUpgrade();

// The highest level that a card can reach with the cards and coins in hand.
struct UpgradesInReach {
    int Level = 1;
    int Coins = 0;  // the price of all levels up to `Level`

    static UpgradesInReach Of(const InventoryCardData& card);
};

// The same card at another level.
template <class Card>
std::shared_ptr<Card> AtLevel(const Card& card, int level) {
    const auto risen = std::make_shared<Card>(card);
    risen->StatLevel = level;
    return risen;
}

// The best car that the player could race with instead of his current one. It is of the same league, and clearly
// stronger once it has the levels that the player can pay for. Null when there is no such car.
std::shared_ptr<InventoryCarData> StrongerCar();

}  // namespace vexa
