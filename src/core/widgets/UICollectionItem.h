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

// Base of all list items: with a CanvasGroup beside it, it can fade and switch its input.
class UICollectionItem : public Component, public IUIItem {
public:
    void OnCreated() final { OnCreation(); }
    // Overrides call this first.
    void OnCreation() override;
    void OnDestroyed() override;

    virtual void Hide(float delay);
    virtual void Show(float delay);
    virtual void DisableInput();
    virtual void EnableInput();
    // Takes part in its parent's layout again.
    virtual void ResetToLayout();

protected:
    Ref<CanvasGroup> _canvasGroup;
    Ref<LayoutElement> _layoutElement;
};

}  // namespace vexa
