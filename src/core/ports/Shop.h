#pragma once

#include <functional>

#include "core/ports/Port.h"

namespace vexa {

enum class MissingResourceType { Gem, Coin, EventTicket, Card };

class Shop : public Port<Shop> {
public:
    // Offers a way to get at once what the player lacks for something that he wants to buy. `buy` repeats his purchase,
    // once he has got coins or tickets. False when no offer was shown.
    virtual bool OfferMissing(MissingResourceType type, int missing, int needed, std::function<void()> buy) {
        return false;
    }
    // Offers one more reward after a race, for watching an advertisement.
    virtual void OfferBonusReward() {}
    // Leads the player to the shop's offers.
    virtual void ShowOffers() {}
};

}  // namespace vexa
