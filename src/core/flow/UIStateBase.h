#pragma once

#include "core/flow/StateBase.h"

namespace engine {
class Canvas;
}

namespace vexa {

// A state that may have a canvas. The canvas is shown as soon as the state becomes active.
class UIStateBase : public StateBase {
public:
    void OnStateActivated() override;

    virtual void ToggleCanvas(bool isShown);
    engine::Canvas* Canvas();  // logs a warning when there is none
    bool CanvasEnabled();

private:
    engine::Canvas* FindCanvas();  // null when there is none

    Ref<engine::Canvas> _canvas;
};

}  // namespace vexa
