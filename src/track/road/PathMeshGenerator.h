#pragma once

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"
#include "engine/shapes/Spline.h"

namespace vexa {

// A flat strip of road along the first spline of its object, for tracks that were modelled by hand. In a race the strip
// is hidden: only the game's drivers need it, to find their way.
class PathMeshGenerator : public Component {
public:
    float Width = 10;       // metres
    float PieceLength = 8;  // metres

    // The strip from the path's start to its end. Along a closed path, the strip is a ring.
    static std::shared_ptr<Mesh> MakeStrip(const Spline& path, float width, float pieceLength);

    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("Width", &PathMeshGenerator::Width);
        type.Field("PieceLength", &PathMeshGenerator::PieceLength);
    }
};

}  // namespace vexa
