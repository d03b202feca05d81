#include "engine/graphics/GpuMesh.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <unordered_map>

#include "engine/graphics/Window.h"

namespace engine {

static unsigned instanceBuffer = 0;

void MeshInstance::SetPlace(const Matrix4& place) {
    const auto& m = place.M;
    Rows[0] = {m[0].X, m[1].X, m[2].X, m[3].X};
    Rows[1] = {m[0].Y, m[1].Y, m[2].Y, m[3].Y};
    Rows[2] = {m[0].Z, m[1].Z, m[2].Z, m[3].Z};
}

std::shared_ptr<GpuMesh> GpuMesh::Of(const std::shared_ptr<const Mesh>& mesh) {
    static std::unordered_map<const Mesh*, std::weak_ptr<GpuMesh>> made;
    std::weak_ptr<GpuMesh>& known = made[mesh.get()];
    std::shared_ptr<GpuMesh> uploaded = known.lock();
    if (uploaded) return uploaded;
    known = uploaded = std::make_shared<GpuMesh>(mesh);
    constexpr std::size_t many = 4096;  // with more entries than this, those of destroyed meshes are removed
    if (made.size() > many) std::erase_if(made, [](const auto& entry) { return entry.second.expired(); });
    return uploaded;
}

// OpenGL wants an offset in a buffer in the form of a pointer.
static const void* At(std::size_t offset) { return reinterpret_cast<const void*>(offset); }

// A mesh is drawn in several copies at once, and `instanceBuffer` holds a MeshInstance for each copy. The vertex
// shaders read their attributes 0 to 3 anew for each point of the mesh, and the attributes 4 to 7 anew for each copy.
// After this call, the first copy reads the MeshInstance at the index `first`, and the others read those behind it.
static void PointAtInstances(int first) {
    for (unsigned i = 0; i < 4; ++i)
        glVertexAttribPointer(4 + i, 4, GL_FLOAT, GL_FALSE, sizeof(MeshInstance),
                              At(static_cast<std::size_t>(first) * sizeof(MeshInstance) + i * sizeof(Vector4)));
}

GpuMesh::GpuMesh(std::shared_ptr<const Mesh> mesh) : _mesh(std::move(mesh)) {
    static std::uint32_t last = 0;
    _id = ++last;
    if (!instanceBuffer) glGenBuffers(1, &instanceBuffer);
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_vertices);
    glGenBuffers(1, &_indices);
    glBindVertexArray(_array);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(_mesh->Indices.size() * sizeof(std::uint32_t)),
                 _mesh->Indices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ARRAY_BUFFER, _vertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_mesh->Vertices.size() * sizeof(Vertex)),
                 _mesh->Vertices.data(), GL_STATIC_DRAW);
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), At(offsetof(Vertex, Position)));
    glVertexAttribPointer(1, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), At(offsetof(Vertex, Normal)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), At(offsetof(Vertex, Color)));
    glVertexAttribPointer(3, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), At(offsetof(Vertex, Uv)));
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    PointAtInstances(0);
    for (unsigned i = 0; i < 8; ++i) {
        glEnableVertexAttribArray(i);
        if (i >= 4) glVertexAttribDivisor(i, 1);
    }
    CutIntoPieces();
}

GpuMesh::~GpuMesh() {
    if (!Window::IsOpen()) return;
    glDeleteVertexArrays(1, &_array);
    glDeleteBuffers(1, &_vertices);
    glDeleteBuffers(1, &_indices);
}

// Only wide meshes with many triangles are cut. A camera often sees a small part of such a mesh, and then the other
// pieces needn't be drawn.
void GpuMesh::CutIntoPieces() {
    constexpr std::uint32_t indicesOfPiece = 3 * 128;  // for 128 triangles
    constexpr float leastWidth = 24;                   // metres
    if (_mesh->Indices.size() <= indicesOfPiece || Length(_mesh->GetBounds().Size()) < leastWidth) return;
    for (const MeshPart& part : _mesh->Parts) {
        for (std::uint32_t first = part.First; first < part.First + part.Count; first += indicesOfPiece) {
            const std::uint32_t count = std::min(indicesOfPiece, part.First + part.Count - first);
            Bounds box;
            for (std::uint32_t i = first; i < first + count; ++i) box.Add(_mesh->Vertices[_mesh->Indices[i]].Position);
            _pieces.push_back({first, count, box});
        }
    }
}

std::span<const GpuMesh::Piece> GpuMesh::Pieces(std::uint32_t firstIndex, std::uint32_t indexCount) const {
    const auto from = [&](std::uint32_t index) { return std::ranges::lower_bound(_pieces, index, {}, &Piece::First); };
    return {from(firstIndex), from(firstIndex + indexCount)};
}

// Returns how many bytes were sent.
std::size_t GpuMesh::SetInstances(const std::vector<MeshInstance>& instances) {
    static std::vector<MeshInstance> lastSent;
    static std::size_t capacity = 0;  // bytes that the buffer can take
    const std::size_t size = instances.size() * sizeof(MeshInstance);
    if (size == 0) return 0;
    // The buffer may hold more instances than are needed now, as long as it begins with these.
    const bool areOnCard =
        lastSent.size() >= instances.size() && std::memcmp(lastSent.data(), instances.data(), size) == 0;
    if (areOnCard) return 0;
    lastSent = instances;
    if (!instanceBuffer) glGenBuffers(1, &instanceBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    if (size > capacity) {
        capacity = size * 2;
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(capacity), nullptr, GL_DYNAMIC_DRAW);
    }
    glBufferSubData(GL_ARRAY_BUFFER, 0, static_cast<GLsizeiptr>(size), instances.data());
    return size;
}

void GpuMesh::Draw(std::uint32_t firstIndex, std::uint32_t indexCount, int firstInstance, int instanceCount) {
    static const bool hasBaseInstance = epoxy_is_desktop_gl() && epoxy_has_gl_extension("GL_ARB_base_instance");
    const void* first = At(firstIndex * sizeof(std::uint32_t));
    const int count = static_cast<int>(indexCount);
    glBindVertexArray(_array);
    if (hasBaseInstance)
        return glDrawElementsInstancedBaseInstance(GL_TRIANGLES, count, GL_UNSIGNED_INT, first, instanceCount,
                                                   static_cast<unsigned>(firstInstance));
    // Without GL_ARB_base_instance, a draw call always begins with the first instance to which the attributes point.
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    PointAtInstances(firstInstance);
    glDrawElementsInstanced(GL_TRIANGLES, count, GL_UNSIGNED_INT, first, instanceCount);
}

}  // namespace engine
