#pragma once

#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"

namespace engine {

// Hides the parts of its object, and of the objects below it in the tree, that lie outside of the object's Rect. Hidden
// parts can't be touched either.
class Mask : public Component {
public:
    // The corners' radius, in units.
    float Radius = 0;
    // Only for a mask on the object of a ScrollView. When a part of the content is hidden behind an edge, the content
    // fades towards that edge. This is the width of the fade, in units.
    float Soft = 0;

    static void Describe(auto& type) {
        type.Field("Radius", &Mask::Radius);
        type.Field("Soft", &Mask::Soft);
    }
};

}  // namespace engine
