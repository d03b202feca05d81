#pragma once

#include "core/flow/TransitionManager.h"

namespace vexa {

// Tells the transition manager of the key moments of the curtain's animation.
class TransitionAnimationEvents : public Component {
public:
    // The curtain covers the screen.
    void OnExpandComplete() { TransitionManager::Instance()->OnTransitionExpandFinished(); }
    // The curtain is gone again, in spite of the name.
    void OnCloseComplete() { TransitionManager::Instance()->OnTransitionClosedFinished(); }
    // Says on the drawn curtain that something is loading.
    void ShowLoadingMask() {
        constexpr bool isOn = true;
        TransitionManager::Instance()->ShowLoadingMask(isOn);
    }
};

}  // namespace vexa
