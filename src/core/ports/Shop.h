#pragma once

#include <functional>

#include "core/ports/Port.h"

namespace vexa {

enum class MissingResourceType { Gem, Coin, EventTicket, Card };

// What the shop offers on other pages.
class Shop : public Port<Shop> {
public:
    // Offers the player at once what he lacks for a purchase. Once he has got coins or tickets, `buy` repeats the
    // purchase. After gems or cards he repeats it himself, since they come later. False when no offer was shown.
    virtual bool OfferMissing(MissingResourceType type, int missing, int needed, std::function<void()> buy) {
        return false;
    }
    // Offers one more reward after a race, for watching an advertisement.
    virtual void OfferBonusReward() {}
    // Leads the player to the shop's offers.
    virtual void ShowOffers() {}
};

}  // namespace vexa
