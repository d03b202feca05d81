#pragma once

#include "core/UseEngine.h"

namespace engine {
class MeshRenderer;
}

namespace vexa {

class Track;

// Makes a mesh in the shape of a track's road, for small pictures of the track. The mesh doesn't bank in bends.
class SplineInstantier {
public:
    // Null for a track on which nothing is built.
    Object* InstantiateSpline(Object& parent, const Track& track);
    // Half the diagonal of the box around the last mesh; 0 when none was made yet.
    float GetMeshRadius() const;

private:
    Ref<MeshRenderer> _line;
};

}  // namespace vexa
