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
    // Takes touches, for itself and its parents: nothing that is drawn behind it gets them.
    bool TouchTarget = false;

    Rect& GetRect() const;
    // The size that a layout group gives the graphic when there is room; negative when the graphic asks for none.
    virtual Vector2 PreferredSize() { return {-1, -1}; }
    // The height that the graphic needs at that width.
    virtual float PreferredHeight(float width) { return PreferredSize().Y; }
    // True when layout groups go by the preferred size rather than by the size of the Rect.
    virtual bool FollowsContent() const { return false; }
    // A number that changes whenever the preferred size may have changed; 0 when the graphic never asks for a size.
    virtual std::size_t ContentKey() { return 0; }
    // Multiplies Tint; controls show their states by it.
    Color StateTint;
    // Makes the canvas call Paint again for the next frame. Needed after a change that TakeChanged doesn't notice.
    void Redraw() { ++_redraws; }

    static void Describe(auto& type) {
        type.Field("Tint", &Graphic::Tint);
        type.Field("TouchTarget", &Graphic::TouchTarget);
    }

protected:
    friend class CanvasTree;
    // Makes the graphic's triangles, in the canvas's units, with the pivot at 0.
    virtual void Paint(Painter& painter, Vector2 size) = 0;
    // True when something that Paint uses, other than tint and size, has changed since the last call of this function.
    virtual bool TakeChanged() { return false; }

private:
    std::shared_ptr<struct PaintedShape> _shape;
    std::uint32_t _redraws = 0;
};

}  // namespace engine
