#pragma once

#include <string>

#include "core/ports/Shop.h"
#include "gamedata/CardTypes.h"

namespace vexa {

// An offer of what the player lacks for a purchase.
struct MissingResource {
    Sprite Picture;
    std::string Gained;      // an amount or a chest's name, as the player reads it
    std::string Price;       // also as he reads it
    bool IsOffered = false;  // an offer exists, and the player can pay for it

    // `needed` is the whole price of the purchase, `missing` the part of it that the player lacks.
    static MissingResource Find(MissingResourceType type, int missing, int needed);
    // Pays for the offer, hands over what is in it, and saves both together. For missing gems, this only opens the
    // app store, where the player can buy them. Returns false, and changes nothing, when the offer doesn't exist any
    // more or he can't pay for it.
    static bool Buy(MissingResourceType type, int missing, int needed);
    // The gems that buy `coins` coins, rounded up.
    static int GemsForCoins(int coins);
};

}  // namespace vexa
