#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Buttons for developers of the relay: they show the panel of `Stats`, and break the links on purpose.
struct SROptions : Component {
    void ToggleInfo();
    void ToggleLog();
    void DropLink();  // as if the player's links to the relay had broken
    void FailLink();  // as if he hadn't reached the relay at all
};

}  // namespace vexa
