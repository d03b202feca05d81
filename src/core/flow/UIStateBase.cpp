/*
 * Looks up the state's canvas when it is first needed, keeps it, and switches it on at activation.
 */
#include "core/flow/UIStateBase.h"

#include "engine/ui/Canvas.h"

namespace vexa {

engine::Canvas* UIStateBase::FindCanvas() {
    // A miss isn't kept: while `_canvas` is null, each call searches the owner again.
    if (!_canvas) _canvas = Owner().Get<engine::Canvas>();
    return _canvas;
}

void UIStateBase::OnStateActivated() {
    StateBase::OnStateActivated();
    // Uses FindCanvas, not Canvas, so a state without a canvas causes no warning here.
    if (FindCanvas() && !CanvasEnabled()) ToggleCanvas(true);
}

void UIStateBase::ToggleCanvas(bool isShown) {
    if (engine::Canvas* canvas = Canvas()) canvas->SetEnabled(isShown);
}

engine::Canvas* UIStateBase::Canvas() {
    if (!FindCanvas()) LogWarning(Name() + ": Get Canvas. No canvas on ViewRoot");
    return _canvas;
}

bool UIStateBase::CanvasEnabled() { return FindCanvas() && _canvas->Enabled(); }

}  // namespace vexa
