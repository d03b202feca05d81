#pragma once

#include <optional>
#include <string>

#include "core/ports/Port.h"
#include "protocol/BackendRecords.h"

namespace vexa {

// What cards, pictures and server calls need to know about the player.
class SignedInPlayer : public Port<SignedInPlayer> {
public:
    virtual std::string Id() { return ""; }
    virtual std::string Name() { return ""; }
    virtual std::string Avatar() { return ""; }
    virtual std::string CountryCode() { return ""; }
    virtual int Rank() { return 0; }  // in the career
    virtual int CareerTrophies() { return 0; }
    virtual int CarTrophies() { return 0; }  // of all his cars
    // What the second backend and online rooms are told about the player.
    virtual User AsUser() { return {}; }
    // The player's trophies in that league. Empty, and not 0, when his record has no progress in any league.
    virtual std::optional<int> LeagueTrophies(const std::string& league) { return {}; }
    virtual bool Owns(const std::string& cardId) { return false; }
    virtual bool CanAfford(const std::string& currency, int amount) { return false; }
};

}  // namespace vexa
