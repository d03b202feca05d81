#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    // True when the key went down in this frame and nobody has taken it yet. While the key is left to one page, it is
    // true only for that page, which names itself as the `asker`.
    static bool WentDown(const Component* asker = nullptr);
    // Takes the press, so that it leaves one page only: nobody else hears of it in this frame.
    static void Take();
    // Leaves the key to a page that covers everything else: while `cover` is active, it alone hears of the key.
    static void LeaveTo(Component& cover);
};

}  // namespace vexa
