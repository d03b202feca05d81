#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

struct Vertex {
    Vector3 Position;
    Vector3 Normal;
    std::uint32_t Color = 0xffffffff;  // R in the lowest byte; multiplies the material's colour
    Vector2 Uv;
};

// A run of triangles that have one material.
struct MeshPart {
    std::string Material;                // its name; a MeshRenderer may set another for the part
    std::uint32_t First = 0, Count = 0;  // in Indices
};

// A shape made of triangles, which are clockwise seen from the front.
struct Mesh {
    std::vector<Vertex> Vertices;
    std::vector<std::uint32_t> Indices;
    std::vector<MeshPart> Parts;  // cover Indices in order

    // Further triangles get that material. Begins a new part for them, unless the last one has the same material.
    void Begin(std::string material);
    std::uint32_t Add(const Vertex& vertex);
    void Triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
    // Corners clockwise seen from the front; the normal comes from them.
    void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, std::uint32_t color = 0xffffffff);
    // Adds a copy of the other mesh at that place.
    void Append(const Mesh& other, const Matrix4& place);
    // Parts that have the same material become one part.
    void MergeParts();
    // Computes all normals anew. An edge looks round where the surface bends by less than `smoothBelowDegrees`. At 0,
    // every face looks flat.
    void RecomputeNormals(float smoothBelowDegrees = 0);
    Bounds GetBounds() const;
};

std::uint32_t PackColor(Color color);

}  // namespace engine
