#pragma once

#include "player/record/PlayerData.h"

namespace vexa {

// `amount` drivers from the catalog, all different as long as it has enough. Their cars are of the league `leagueId`,
// or of any league when that is empty. A name always stands for the same person, with his face, his country and his
// colours, and in each league for the same car. None brings more parts than `mostParts`, so that a beginner meets
// nobody with more of them than he has. Drivers whose names are `invited` come first.
std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount, int mostParts = 0, const std::string& leagueId = "",
                                                      const std::vector<std::string>& invited = {});

// Names of `amount` drivers from the catalog, the invited ones first. As long as the catalog has enough, each of the
// others has a face and a flag that nobody before him has, and not the player's face.
std::vector<std::string> PickDrivers(int amount, Random& random, const std::vector<std::string>& invited = {});
// What others see of the driver with that name: his face and his country.
PlayerProfile ProfileOfDriver(const std::string& name);

}  // namespace vexa
