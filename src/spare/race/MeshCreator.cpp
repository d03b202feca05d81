#include "spare/race/MeshCreator.h"

#include <set>

#include "engine/shapes/Polygon.h"

namespace vexa {

std::vector<MeshCreator::Outline> MeshCreator::CreateSimplifiedShapes(const std::vector<Outline>& inputShapes) {
    return UnitePolygons(inputShapes);
}

Mesh MeshCreator::Create(const std::vector<Outline>& simplifiedShapes) { return FillPolygons(simplifiedShapes); }

// The solid has the flat mesh at both ends, moved by `start` and by `end`, and between them walls along its border.
Mesh MeshCreator::ExtrudeMesh(const Mesh& mesh, Vector3 start, Vector3 end) {
    Mesh solid;
    const auto at = [&](std::uint32_t corner) { return mesh.Vertices[corner].Position; };
    std::set<std::pair<std::uint32_t, std::uint32_t>> edges;
    for (std::size_t i = 0; i + 2 < mesh.Indices.size(); i += 3) {
        const std::uint32_t* corners = &mesh.Indices[i];
        for (int side = 0; side < 3; ++side) edges.emplace(corners[side], corners[(side + 1) % 3]);
        for (const auto& [offset, turned] : {std::pair{start, false}, std::pair{end, true}}) {
            std::uint32_t added[3];
            const Vector3 normal = Normalized(start - end) * (turned ? -1.0f : 1.0f);
            for (int k = 0; k < 3; ++k) added[k] = solid.Add({at(corners[k]) + offset, normal, 0xffffffff, {}});
            solid.Triangle(added[0], added[turned ? 2 : 1], added[turned ? 1 : 2]);
        }
    }
    // Two neighbouring triangles go along their common edge in opposite directions. So an edge without its opposite
    // lies on the border.
    for (const auto& [from, to] : edges)
        if (!edges.contains({to, from})) solid.Quad(at(from) + start, at(from) + end, at(to) + end, at(to) + start);
    return solid;
}

}  // namespace vexa
