#pragma once

#include "player/record/PlayerData.h"

namespace vexa {

// Makes `amount` opponents from the drivers of the catalog. Drivers whose names are in `invited` come first. All are
// different people, as long as the catalog has enough of them.
//
// Their cars are of the league `leagueId`, or of any league when `leagueId` is empty. A driver's name decides his face,
// his country and his colours, and which car he drives in a league. No car has more than `mostParts` parts, so that a
// beginner meets nobody with more parts than he has. When `mostParts` is 0, the cars have no parts.
std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount, int mostParts = 0, const std::string& leagueId = "",
                                                      const std::vector<std::string>& invited = {});

// Names of `amount` drivers from the catalog. Those in `invited` come first. After them come drivers who share neither
// their face nor their flag with an earlier one, and who don't have the player's face. If the catalog has too few of
// these, the last drivers look like somebody else.
std::vector<std::string> PickDrivers(int amount, Random& random, const std::vector<std::string>& invited = {});
// What others see of the driver with that name: his face and his country.
PlayerProfile ProfileOfDriver(const std::string& name);

}  // namespace vexa
