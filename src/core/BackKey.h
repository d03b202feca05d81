#pragma once

#include <functional>

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    static bool WentDown();

    // Set by the tutorial, which holds the player on its steps; until then the key leaves no screen.
    static inline std::function<bool()> TutorialAllows;
    static bool MayLeave() { return TutorialAllows && TutorialAllows(); }
};

}  // namespace vexa
