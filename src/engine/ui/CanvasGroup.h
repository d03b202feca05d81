#pragma once

#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"

namespace engine {

// Fades a UI tree as a whole, and says what touches do there.
class CanvasGroup : public Component {
public:
    float Alpha = 1.0f;
    // Buttons and other controls in the tree answer to touches.
    bool Interactable = true;
    // Touches reach the tree. When false, they go through it to what lies behind.
    bool BlocksTouches = true;

    static void Describe(auto& type) {
        type.Field("Alpha", &CanvasGroup::Alpha);
        type.Field("Interactable", &CanvasGroup::Interactable);
        type.Field("BlocksTouches", &CanvasGroup::BlocksTouches);
    }
};

}  // namespace engine
