#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

// Solid meshes from flat outlines.
class MeshCreator {
public:
    using Outline = std::vector<Vector2>;

    // Unites outlines that overlap. The result covers every place that at least one of `inputShapes` covers.
    static std::vector<Outline> CreateSimplifiedShapes(const std::vector<Outline>& inputShapes);
    // A flat mesh in the plane z = 0. An outline that lies inside another one is a hole.
    static Mesh Create(const std::vector<Outline>& simplifiedShapes);
    // The body between the mesh moved by `start` and the mesh moved by `end`, closed all round.
    static Mesh ExtrudeMesh(const Mesh& mesh, Vector3 start, Vector3 end);
};

}  // namespace vexa
