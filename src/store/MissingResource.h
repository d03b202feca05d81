#pragma once

#include <string>

#include "core/ports/Shop.h"
#include "gamedata/CardTypes.h"

namespace vexa {

// The smallest offer that ends a lack.
struct MissingResource {
    Sprite Picture;
    std::string Gained;
    std::string Price;
    bool IsOffered = false;  // there is one, and the player can pay it

    static MissingResource Find(MissingResourceType type, int missing, int needed);
    // Pays for the offer and hands over what is in it, saved together; gems go through the app store. False, with
    // nothing changed, when it isn't offered any more.
    static bool Buy(MissingResourceType type, int missing, int needed);
    // The gems that buy `coins` coins, rounded up.
    static int GemsForCoins(int coins);
};

}  // namespace vexa
