#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The developers' switches for the relay's statistics.
struct SROptions : Component {
    void ToggleInfo();
    void ToggleLog();
    void DropLink();
    void FailLink();
};

}  // namespace vexa
