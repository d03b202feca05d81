#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The names of the object and of all above it, as in "Popup/Frame/Close".
std::string PathOf(const Object& object);
// True for the tree's root and all below it.
bool StandsIn(const Object& object, const Object& tree);

}  // namespace vexa
