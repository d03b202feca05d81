/*
 * Fades an item through its CanvasGroup, which OnCreation looks up together with the
 * LayoutElement. When the object lacks one of them, the methods that need it do nothing.
 */
#include "core/widgets/UICollectionItem.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Layout.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static RegisterComponent<UICollectionItem> registered("UICollectionItem");
static constexpr float FadeSeconds = 0.2f;

void UICollectionItem::OnCreation() {
    _canvasGroup = Owner().Get<CanvasGroup>();
    _layoutElement = Owner().Get<LayoutElement>();
}

void UICollectionItem::OnDestroyed() {
    // A fade may still be running or waiting out its delay, and it works on this group, so it has
    // to end with the item.
    if (_canvasGroup) Tween::KillAll(_canvasGroup.Get());
}

void UICollectionItem::Hide(float delay) {
    if (!_canvasGroup) return;
    if (delay != 0)
        Fade(*_canvasGroup.Get(), 0, FadeSeconds).SetDelay(delay);
    else
        _canvasGroup->Alpha = 0;  // hidden at once, so that Show can fade it in
}

void UICollectionItem::Show(float delay) {
    if (_canvasGroup) Fade(*_canvasGroup.Get(), 1, FadeSeconds).SetDelay(delay);
}

void UICollectionItem::DisableInput() {
    // Only the handling of touches changes; the item stays as visible as it was.
    if (_canvasGroup) _canvasGroup->Interactable = _canvasGroup->BlocksTouches = false;
}

void UICollectionItem::EnableInput() {
    if (_canvasGroup) _canvasGroup->Interactable = _canvasGroup->BlocksTouches = true;
}

void UICollectionItem::ResetToLayout() {
    if (_layoutElement) _layoutElement->Ignore = false;
}

}  // namespace vexa
