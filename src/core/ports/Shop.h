#pragma once

#include <functional>

#include "core/ports/Port.h"

namespace vexa {

enum class MissingResourceType { Gem, Coin, EventTicket, Card };

class Shop : public Port<Shop> {
public:
    // The player lacks so much of what the action costs: offers a way to get it on the spot. `buy` is what he wanted,
    // done when he has got coins or tickets. False when nobody offers anything.
    virtual bool OfferMissing(MissingResourceType type, int missing, int needed, std::function<void()> buy) {
        return false;
    }
    // A reward after a race, for an advertisement.
    virtual void OfferBonusReward() {}
    // Leads the player to the shop's offers.
    virtual void ShowOffers() {}
};

}  // namespace vexa
