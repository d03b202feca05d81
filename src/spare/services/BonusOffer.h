#pragma once

namespace vexa {

struct BonusOffer {
    // Seconds from one bonus for an advertisement to the next. In a production build, a remote setting may change them.
    static int BonusOfferAdCooldown();
};

}  // namespace vexa
