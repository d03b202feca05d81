#pragma once

#include "career/RaceObject.h"
#include "career/RaceSettlement.h"

namespace vexa {

// Rates a race by its final positions and pays the player: statistics, medals, coins from the road, the cup's next
// step or its end. Once for each race, however often it is asked; later calls answer the same.
//
// Offline, `StateRace` calls it as the player crosses the line. Online, `OnlineRace` calls it a moment later, when
// nobody can come in before him any more. Only this device's player is paid, never the others in the room.
const RaceSettlement& SettleRace(RaceObject& race);
// For an online race that the player has finished, while his place isn't sure: keeps what his present place would pay.
void OweRace(const RaceObject& race);

// A row for each car in the final positions, with the trophies that it gains there; nothing is paid. Screens show it
// while the race is still under way, also after the player was paid. `withThoseOnTheRoad` adds a row without a time for
// each car that still drives.
CupRows RateRace(const RaceObject& race, bool withThoseOnTheRoad = false);
// Gives each row to which the list points its trophies, by its place there.
void CalculateTrophyGains(const CupRows& results);

// The cup rewards that the player can triple now by watching an advertisement. The offer comes after every third race,
// and for crate points only when enough of them are left.
struct TripleOffer {
    bool CratePoints = false;
    bool EventPoints = false;
};
TripleOffer FindTripleOffer(const std::vector<RewardDataDTO>& rewards);

}  // namespace vexa
