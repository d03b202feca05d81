#pragma once

#include <memory>

#include "engine/base/Math.h"
#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"
#include "engine/ui/Rect.h"

namespace engine {

class Painter;

// A component that draws into its object's Rect.
class Graphic : public Component {
public:
    Color Tint;
    // Touches reach this element and what stands above it in the tree, and nothing behind it.
    bool TouchTarget = false;

    Rect& GetRect() const;
    // The size that a layout group gives it when there is room; negative when it has no opinion.
    virtual Vector2 PreferredSize() { return {-1, -1}; }
    // The height that it needs in that width.
    virtual float PreferredHeight(float width) { return PreferredSize().Y; }
    // In a layout group its preferred size counts more than the size of its Rect.
    virtual bool FollowsContent() const { return false; }
    // Differs when the preferred size may differ.
    virtual std::size_t ContentKey() { return 0; }
    // Multiplies everything that is drawn; controls show their states by it.
    Color StateTint;
    // For what the fields don't show: the shape is made again for the next frame.
    void Redraw() { ++_redraws; }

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
    std::shared_ptr<struct PaintedShape> _shape;
    std::uint32_t _redraws = 0;
};

}  // namespace engine
