#pragma once

#include "core/flow/StateBase.h"

namespace engine {
class Canvas;
}

namespace vexa {

// A state that owns a canvas: shown as soon as the state is active.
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
