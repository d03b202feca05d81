#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    // True when the key went down in this frame and nobody has taken it yet. But while a page covers everything else
    // (see LeaveTo), only that page gets true. It must pass itself as `asker`.
    static bool WentDown(const Component* asker = nullptr);
    // Uses up the press: nobody else hears of it in this frame, so that one press closes only one page.
    static void Take();
    // For a page that covers everything else: while `cover` is active, only that page hears of the key.
    static void LeaveTo(Component& cover);
};

}  // namespace vexa
