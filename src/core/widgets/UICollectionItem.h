#pragma once

#include "core/UseEngine.h"

namespace engine {
class CanvasGroup;
class LayoutElement;
}  // namespace engine

namespace vexa {

class IUIItem {
public:
    virtual ~IUIItem() = default;
    virtual void OnCreation() = 0;
};

// Base of all list items. An item can fade in and out, and ignore touches, if its object also has a CanvasGroup.
class UICollectionItem : public Component, public IUIItem {
public:
    void OnCreated() final { OnCreation(); }
    // Overrides call this first.
    void OnCreation() override;
    void OnDestroyed() override;

    // These fade the item out and in, after `delay` seconds; Hide(0) takes it away at once.
    virtual void Hide(float delay);
    virtual void Show(float delay);
    virtual void DisableInput();
    virtual void EnableInput();
    // For an item that stood outside of its parent's layout: puts it back in. Not used yet.
    virtual void ResetToLayout();

protected:
    Ref<CanvasGroup> _canvasGroup;
    Ref<LayoutElement> _layoutElement;
};

}  // namespace vexa
