#pragma once

#include <functional>

#include "core/UseEngine.h"

namespace vexa {

// While the featured car's challenge runs, a pack with its cards can be bought a few times. True while one is left.
bool IsEventOfferAvailable();
// Shows that pack. Calls back when the player closes it without buying.
void ShowEventOffer(std::function<void()> onCancel);
// Counts the packs that are bought, as long as `listener` lives.
void StartCountingOffers(Component& listener);

}  // namespace vexa
