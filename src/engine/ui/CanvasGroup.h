#pragma once

#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"

namespace engine {

// Fades a UI tree as a whole and switches its touches.
class CanvasGroup : public Component {
public:
    float Alpha = 1.0f;
    // Buttons and the like below it answer.
    bool Interactable = true;
    // Touches stop here instead of reaching what lies behind.
    bool BlocksTouches = true;

    static void Describe(auto& type) {
        type.Field("Alpha", &CanvasGroup::Alpha);
        type.Field("Interactable", &CanvasGroup::Interactable);
        type.Field("BlocksTouches", &CanvasGroup::BlocksTouches);
    }
};

}  // namespace engine
