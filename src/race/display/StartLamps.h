#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The red lamps above the starting line, a child for each. They light one after the other and go out together when the
// race begins.
class StartLamps : public Component {
public:
    static void Show(std::size_t lit);

    void OnStart() override { Show(0); }
};

}  // namespace vexa
