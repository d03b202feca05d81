#pragma once

#include "core/ports/Port.h"
#include "store/LootGrants.h"

namespace vexa {

// Where the player sees what he has just got out of a crate. Without this screen he gets it all the same.
class LootScreen : public Port<LootScreen> {
public:
    // False while the player is busy with something that has to be finished first.
    virtual bool MayOpen() { return true; }
    virtual void Show(const Loot& loot) {}
};

}  // namespace vexa
