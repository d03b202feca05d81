#pragma once

#include "engine/Component.h"
#include "engine/Describe.h"
#include "engine/Math.h"

namespace engine {

class Painter;
class Rect;

// A component that draws into its object's Rect.
class Graphic : public Component {
public:
    Color Tint;
    // Touches reach this element and what stands above it in the tree, and nothing behind it.
    bool TouchTarget = false;

    Rect& GetRect() const;
    // What a layout group gives it when there is room; negative when it has no opinion.
    virtual Vector2 PreferredSize() { return {-1, -1}; }
    // For what the fields don't show: the shape is made again for the next frame.
    void Redraw() { ++_redraws; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    static void Describe(auto& type) {
        type.Field("Tint", &Graphic::Tint);
        type.Field("TouchTarget", &Graphic::TouchTarget);
    }

protected:
    friend class CanvasTree;
    // Makes the element's triangles, in units about the pivot.
    virtual void Paint(Painter& painter, Vector2 size) = 0;
    // True when something that Paint uses, other than tint and size, differs from the last call.
    virtual bool Changed() { return false; }

private:
    mutable Rect* _rect = nullptr;
    std::uint32_t _redraws = 0;
};

}  // namespace engine
