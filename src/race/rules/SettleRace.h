#pragma once

#include "career/RaceObject.h"
#include "career/RaceSettlement.h"

namespace vexa {

// Rates a race by its final positions and pays the player: statistics, medals, coins from the road, the cup's next
// step or its end. Once for each race, however often it is asked; later calls answer the same.
//
// Offline the race's state asks as the player crosses the line, online the race's clock keeper a moment later, when
// nobody can come in before him any more; of the people in the room only the one who sits here is paid.
const RaceSettlement& SettleRace(RaceObject& race);
// The player has come in online, but his place isn't sure: what it would pay now is kept for him until then.
void OweRace(const RaceObject& race);

// A row for each car in the final positions, with the trophies that it gains there; nothing is paid. Screens show it
// while the race is still under way, also after the player was paid. On request, the cars that still drive follow,
// without a time.
CupRows RateRace(const RaceObject& race, bool withThoseOnTheRoad = false);
// Gives each row its trophies, by its place in the list.
void CalculateTrophyGains(const CupRows& results);

// What an advertisement now triples of a cup's rewards. It is offered after every third race, and crate points only
// when enough of them are left.
struct TripleOffer {
    bool CratePoints = false;
    bool EventPoints = false;
};
TripleOffer FindTripleOffer(const std::vector<RewardDataDTO>& rewards);

}  // namespace vexa
