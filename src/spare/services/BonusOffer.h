#pragma once

namespace vexa {

struct BonusOffer {
    // Seconds from one bonus for an advertisement to the next; in production it can be set from outside.
    static int BonusOfferAdCooldown();
};

}  // namespace vexa
