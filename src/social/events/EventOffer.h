#pragma once

#include <functional>

#include "core/UseEngine.h"

namespace vexa {

// A pack with cards of the featured car can be bought a few times while its challenge runs.
bool IsEventOfferAvailable();
// Shows that pack. Calls back when the player closes it without buying.
void ShowEventOffer(std::function<void()> onCancel);
// Counts the packs that are bought, as long as `listener` lives.
void CountOffers(Component& listener);

}  // namespace vexa
