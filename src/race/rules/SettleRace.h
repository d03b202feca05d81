#pragma once

#include "career/RaceObject.h"
#include "career/RaceSettlement.h"

namespace vexa {

// Rates a race by its final positions and pays the player: statistics, medals, coins from the road, the cup's next
// step or its end. Only the first call for a race does this; later calls return the same settlement.
//
// Offline, `StateRace` calls it as the player crosses the line. Online, `OnlineRace` calls it a moment later, when
// nobody can come in before him any more. Only this device's player is paid, never the others in the room.
const RaceSettlement& SettleRace(RaceObject& race);
// Notes what the player's present place in an online race would pay him. Called when he has finished, but his place
// isn't sure yet. If the game is killed before SettleRace has paid him, he gets the noted reward at the next start.
void OweRace(const RaceObject& race);

// Lists the results without paying anything: a row for each car that has its final position, with the trophies that the
// car gains by it. In an online race, other cars may still be driving. `withThoseOnTheRoad` adds rows for these cars,
// and for cars that have left the race.
CupRows RateRace(const RaceObject& race, bool withThoseOnTheRoad = false);
// Sets the TrophyGain of each row that `results` points to. The rows must be in the order of the places, the winner
// first.
void CalculateTrophyGains(const CupRows& results);

// The cup rewards that the player can triple now by watching an advertisement. The offer comes after every third race,
// and for crate points only when the player's tank still holds enough of them.
struct TripleOffer {
    bool CratePoints = false;
    bool EventPoints = false;
};
TripleOffer FindTripleOffer(const std::vector<RewardDataDTO>& rewards);

}  // namespace vexa
