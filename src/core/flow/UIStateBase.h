#pragma once

#include "core/flow/StateBase.h"

namespace engine {
class Canvas;
}

namespace vexa {

// A state with a canvas. The canvas is shown as soon as the state becomes active.
class UIStateBase : public StateBase {
public:
    void OnCreated() override;
    void OnStateActivated() override;

    virtual void ToggleCanvas(bool isShown);
    engine::Canvas* Canvas();
    bool CanvasEnabled();

private:
    Ref<engine::Canvas> _canvas;
};

}  // namespace vexa
