#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The red lamps above the starting line. They go out when the race begins.
class StartLamps : public Component {
public:
    static void GoOut();
};

}  // namespace vexa
