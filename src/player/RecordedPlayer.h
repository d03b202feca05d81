#pragma once

#include "core/ports/SignedInPlayer.h"

namespace vexa {

// Answers from the player's record what code in lower folders asks about him.
class RecordedPlayer : public SignedInPlayer {
public:
    std::string Id() override;
    std::string Name() override;
    std::string Avatar() override;
    std::string CountryCode() override;
    int Rank() override;
    int CareerTrophies() override;
    int CarTrophies() override;  // of all his cars
    User AsUser() override;      // what the second backend and online rooms are told of him
    // Empty when his record has no progress in any league.
    std::optional<int> LeagueTrophies(const std::string& league) override;
    bool Owns(const std::string& cardId) override;
    bool CanAfford(const std::string& currency, int amount) override;
};

}  // namespace vexa
