#pragma once

#include <functional>

#include "core/UseEngine.h"

namespace vexa {

// While the featured car's challenge runs, the player can buy a pack with its cards a few times. True while he still
// can.
bool IsEventOfferAvailable();
// Shows the pack. Calls back when the player closes it without buying.
void ShowEventOffer(std::function<void()> onCancel);
// Counts how often the pack can still be bought, as long as `listener` lives.
void StartCountingOffers(Component& listener);

}  // namespace vexa
