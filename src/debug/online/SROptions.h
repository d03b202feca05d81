#pragma once

#include "core/UseEngine.h"

namespace vexa {

// What the buttons for developers of the relay do: show how well the link to it works, or break it on purpose.
struct SROptions : Component {
    void ToggleInfo();  // the panel about the link
    void ToggleLog();   // the log in that panel
    void DropLink();    // as if the player's links to the relay had broken
    void FailLink();    // as if he hadn't reached the relay at all
};

}  // namespace vexa
