#pragma once

#include "core/flow/TransitionManager.h"

namespace vexa {

// Tells the transition manager of the key moments of the curtain's animation.
class TransitionAnimationEvents : public Component {
public:
    void OnExpandComplete() { TransitionManager::Instance()->OnTransitionExpandFinished(); }
    void OnCloseComplete() { TransitionManager::Instance()->OnTransitionClosedFinished(); }
    void ShowLoadingMask() {
        constexpr bool isOn = true;
        TransitionManager::Instance()->ShowLoadingMask(isOn);
    }
};

}  // namespace vexa
