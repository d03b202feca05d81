#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/shapes/Mesh.h"

namespace engine {

// Where one copy of a mesh stands, as the vertex shaders read it.
struct MeshInstance {
    Vector4 Rows[3];
    Color Tint;

    void SetPlace(const Matrix4& place);
};

// A mesh on the graphics card. All meshes read the places of their copies from one buffer.
class GpuMesh {
public:
    // A run of triangles of a wide mesh. Pieces that the camera can't see aren't drawn.
    struct Piece {
        std::uint32_t First, Count;  // indices
        Bounds Box;
    };

    // Sends the mesh to the card at the first call. Later calls return the same GpuMesh while somebody holds it.
    static std::shared_ptr<GpuMesh> Of(const std::shared_ptr<const Mesh>& mesh);
    // Sends up the instances of all passes of a frame; costs nothing when they are the same as before. Returns how
    // many bytes were sent.
    static std::size_t SetInstances(const std::vector<MeshInstance>& instances);

    explicit GpuMesh(std::shared_ptr<const Mesh> mesh);
    ~GpuMesh();
    GpuMesh(const GpuMesh&) = delete;
    GpuMesh& operator=(const GpuMesh&) = delete;

    void Draw(std::uint32_t firstIndex, std::uint32_t indexCount, int firstInstance, int instanceCount);

    const Mesh& Source() const { return *_mesh; }
    std::uint32_t Id() const { return _id; }
    // Returns the pieces that hold these indices of the mesh, sorted by their first index. Returns none for a small
    // mesh, which isn't cut into pieces.
    std::span<const Piece> Pieces(std::uint32_t firstIndex, std::uint32_t indexCount) const;

private:
    void CutIntoPieces();

    std::shared_ptr<const Mesh> _mesh;
    std::vector<Piece> _pieces;
    std::uint32_t _id;
    unsigned _array = 0, _vertices = 0, _indices = 0;
};

}  // namespace engine
