#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Makes one car of each model, so that they can be photographed one after the other. All of them stand on the same
// spot.
std::vector<Object*> CreatePreviewCarsOnly();
// Gives a parked car a skin and three strong colours, all drawn by lot.
void RandomizeSplatmap(Object& car);

}  // namespace vexa
