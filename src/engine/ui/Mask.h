#pragma once

#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"

namespace engine {

// Cuts off what its tree draws, and where it can be touched, outside of the object's Rect.
class Mask : public Component {
public:
    // The corners' radius, in units.
    float Radius = 0;
    // The width, in units, over which content fades at an edge that hides more of it. Only for a mask on the
    // object of a ScrollView.
    float Soft = 0;

    static void Describe(auto& type) {
        type.Field("Radius", &Mask::Radius);
        type.Field("Soft", &Mask::Soft);
    }
};

}  // namespace engine
