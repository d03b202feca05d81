#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Every car of the game, in one place: to be photographed one after the other.
std::vector<Object*> CreatePreviewCarsOnly();
// Gives a parked car a skin and three strong colours, all drawn by lot.
void RandomizeSplatmap(Object& car);

}  // namespace vexa
