#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    // True when the key went down in this frame, nobody has taken it, and no cover but the asker is open: see Keep.
    static bool WentDown(const Component* asker = nullptr);
    // Takes the press, so that it leaves one page only: nobody else hears of it in this frame.
    static void Take();
    // While `cover` is active, it alone hears of the key; for pages that cover everything else.
    static void Keep(Component& cover);
};

}  // namespace vexa
