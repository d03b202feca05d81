#pragma once

#include <functional>

#include "core/UseEngine.h"

namespace vexa {

// Whether the player can still buy the pack with cards of the featured car. He can do so a few times while its
// challenge runs.
bool IsEventOfferAvailable();
// Shows the pack, and calls `onCancel` when the player closes it without buying. Does nothing at all when the pack
// can't be bought any more.
void ShowEventOffer(std::function<void()> onCancel);
// From now on each purchase of the pack is counted, as long as `listener` lives.
void StartCountingOffers(Component& listener);

}  // namespace vexa
