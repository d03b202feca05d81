#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The developers' buttons for the relay: what is shown of the link to it, and what goes wrong with it.
struct SROptions : Component {
    void ToggleInfo();
    void ToggleLog();
    // Act as if the player's links to the relay had broken, or had never come about.
    void DropLink();
    void FailLink();
};

}  // namespace vexa
