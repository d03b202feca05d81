#pragma once

#include "core/UseEngine.h"

namespace engine {
class MeshRenderer;
}

namespace vexa {

class Track;

// The line of a track's road, flat, for small pictures of it.
class SplineInstantier {
public:
    // Null for a track on which nothing is built.
    Object* InstantiateSpline(Object& parent, const Track& track);
    // Half the extent of the line that was made last; 0 before the first.
    float GetMeshRadius() const;

private:
    Ref<MeshRenderer> _line;
};

}  // namespace vexa
