#pragma once

#include "core/UseEngine.h"

namespace vexa {

// "Popup/Frame/Close"
std::string PathOf(const Object& object);
// Is that tree's root or below it.
bool StandsIn(const Object& object, const Object& tree);

}  // namespace vexa
