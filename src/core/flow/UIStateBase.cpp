#include "core/flow/UIStateBase.h"

#include "engine/ui/Canvas.h"

namespace vexa {

void UIStateBase::OnCreated() { _canvas = Owner().Get<engine::Canvas>(); }

void UIStateBase::OnStateActivated() {
    StateBase::OnStateActivated();
    // `_canvas` is null when the view has no canvas of its own. Canvas() would log a warning then. A page whose class
    // has replaced OnCreated has already found its canvas in InitializeState.
    if (_canvas && !_canvas->Enabled()) ToggleCanvas(true);
}

void UIStateBase::ToggleCanvas(bool isShown) {
    if (engine::Canvas* canvas = Canvas()) canvas->SetEnabled(isShown);
}

engine::Canvas* UIStateBase::Canvas() {
    if (!_canvas) _canvas = Owner().Get<engine::Canvas>();  // a derived class may have replaced OnCreated
    if (!_canvas) LogWarning(Name() + ": Get Canvas. No canvas on ViewRoot");
    return _canvas;
}

bool UIStateBase::CanvasEnabled() { return _canvas && _canvas->Enabled(); }

}  // namespace vexa
