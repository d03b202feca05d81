#include "core/flow/UIStateBase.h"

#include "engine/ui/Canvas.h"

namespace vexa {

void UIStateBase::OnCreated() { _canvas = Owner().Get<engine::Canvas>(); }

void UIStateBase::OnStateActivated() {
    StateBase::OnStateActivated();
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
