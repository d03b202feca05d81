#pragma once

#include "core/ports/SignedInPlayer.h"

namespace vexa {

// The code of lower rooms asks about the player. This class answers from his record.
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
    // Empty without a progression record.
    std::optional<int> LeagueTrophies(const std::string& league) override;
    bool Owns(const std::string& cardId) override;
    bool CanAfford(const std::string& currency, int amount) override;
};

}  // namespace vexa
