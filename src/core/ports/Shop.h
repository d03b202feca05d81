#pragma once

#include <functional>

#include "core/ports/Port.h"

namespace vexa {

enum class MissingResourceType { Gem, Coin, EventTicket, Card };

// What the shop offers on other pages.
class Shop : public Port<Shop> {
public:
    // Offers the player what he lacks for a purchase. `needed` is the whole price, and `missing` the part of it that he
    // lacks. When he accepts coins or tickets, `buy` repeats the purchase for him. After an offer of gems or cards he
    // has to repeat the purchase himself. Returns false when no offer was shown.
    virtual bool OfferMissing(MissingResourceType type, int missing, int needed, std::function<void()> buy) {
        return false;
    }
    // Offers one more reward after a race, for watching an advertisement.
    virtual void OfferBonusReward() {}
    // Leads the player to the shop's offers.
    virtual void ShowOffers() {}
};

}  // namespace vexa
