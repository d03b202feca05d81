#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// Tells the player by a sound that something can't be done. The reason, if there is one, is shown as a message.
void Deny(const std::string& reason = "");
// Also shakes the touched object.
void Deny(Object& touched, const std::string& reason = "", float degrees = 3);

}  // namespace vexa
