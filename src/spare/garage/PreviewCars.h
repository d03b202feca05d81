#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Every car of the game, in one place: to be photographed one after the other.
std::vector<Object*> CreatePreviewCarsOnly();
// A parked car tries any skin, in any three strong colours.
void RandomizeSplatmap(Object& car);

}  // namespace vexa
