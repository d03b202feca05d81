#pragma once

#include <string>

#include "core/ports/Shop.h"
#include "gamedata/CardTypes.h"

namespace vexa {

// An offer of what the player lacks for a purchase.
struct MissingResource {
    Sprite Picture;
    std::string Gained;      // an amount or a crate's name, as the player reads it
    std::string Price;       // also as he reads it
    bool IsOffered = false;  // an offer exists, and the player can pay for it

    // `needed` is the whole price of the purchase, `missing` the part of it that the player lacks.
    static MissingResource Find(MissingResourceType type, int missing, int needed);
    // Pays for the offer and hands over what is in it, saved together. For gems it only opens the app store. False,
    // with nothing changed, when there is no such offer any more.
    static bool Buy(MissingResourceType type, int missing, int needed);
    // The gems that buy `coins` coins, rounded up.
    static int GemsForCoins(int coins);
};

}  // namespace vexa
