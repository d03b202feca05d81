#pragma once

#include "core/UseEngine.h"

namespace vexa {

// A pack with cards of the featured car can be bought a few times while its challenge runs.
bool IsEventOfferAvailable();
void ShowEventOffer();
// As long as that component lives, what is bought counts.
void CountOffers(Component& listener);

}  // namespace vexa
