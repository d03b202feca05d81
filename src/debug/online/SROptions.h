#pragma once

#include "core/UseEngine.h"

namespace vexa {

// What the developers' buttons in the relay lobby do: they show how well the link to the relay works, or break that
// link on purpose.
struct SROptions : Component {
    void ToggleInfo();  // the panel about the link
    void ToggleLog();   // the log in that panel
    void DropLink();    // as if the player's links to the relay had broken
    void FailLink();    // as if he hadn't reached the relay at all
};

}  // namespace vexa
