#pragma once

#include <memory>
#include <vector>

#include "gamedata/InventoryCardData.h"

namespace vexa {

// The car takes the place of the one that races now, with the parts that are fitted in its league. False when it can't
// be driven yet.
bool ChooseCar(const std::shared_ptr<InventoryCarData>& car);
// What is won waits until the player fits it: into the car that he races in the part's league, in place of the part
// that was there. False when he hasn't raced there yet.
bool FitPart(const std::shared_ptr<InventoryPartData>& part);

bool IsFitted(const InventoryPartData& part);

// The player's parts that would serve the car that races better than what is in their slots.
std::vector<std::shared_ptr<InventoryPartData>> BetterParts();
// Those of them whose power the player would feel.
std::vector<std::shared_ptr<InventoryPartData>> NoticeableParts();
// What a car's cards and the coins in hand can bring it to.
struct UpgradesInReach {
    int Power = 0;
    int Coins = 0;  // for all of its upgrades

    static UpgradesInReach Of(const InventoryCarData& car);
};
// The car that races when it can be made better, else the one of its league that the cards and coins in hand make
// clearly stronger than it: perhaps it only has to be driven. Null when there is none.
std::shared_ptr<InventoryCarData> CarToUpgrade();

}  // namespace vexa
