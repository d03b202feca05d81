#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "player/record/PlayerData.h"
#include "protocol/SocialRecords.h"

namespace vexa {

// Makes up people whom the player `self` may race against.
class DummyOpponentGenerator {
public:
    explicit DummyOpponentGenerator(std::shared_ptr<PlayerData> self) : _self(std::move(self)) {}

    // Complete players, each with a name, a face and a garage. They own the cars that `self` owns, and drive his active
    // car in other colours.
    std::vector<std::shared_ptr<PlayerData>> GenerateOpponents(int amount) const;

    // Drivers from the catalog, as a server would send them.
    static RivalDTO GenerateDummyRivals(int amount);

    std::string GenerateRandomName(const std::vector<std::string>& excluded = {}) const;
    std::string GenerateRandomAvatar() const;
    std::string GenerateCountryCode() const;
    // The name of an opponent in the tutorial's race. `index` is his number: the first opponent has 0.
    std::string PickTutorialName(int index) const;
    // The id of a car of that league that isn't rarer than `maxRarity`; empty when there is none. Never the Badger,
    // which is to stay a rare sight.
    std::string PickRandomCar(const std::string& leagueId, RarityId maxRarity) const;

private:
    std::shared_ptr<PlayerData> _self;
};

}  // namespace vexa
