#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace engine {

// Triangles on the graphics card, for systems that draw by themselves (the canvas, debug lines):
//
//     VertexBuffer quads(sizeof(Corner), {{0, 2}, {8, 2}, {16, 4, VertexBuffer::Bytes}});
//     quads.SetVertices(corners);           // only when they changed
//     quads.SetIndices(indices);
//     // after the 3D picture, in each frame: see Renderer::DrawFrame
//     Renderer::SetBlend(Blend::Premultiplied);
//     shader.Use();
//     shader.Set("Atlas", atlas);
//     quads.Draw(0, count);
class VertexBuffer {
public:
    enum Kind : std::uint8_t { Floats, Bytes };  // the shader gets Bytes as 0..1
    struct Attribute {
        int Offset;  // bytes from the vertex's start
        int Components;
        Kind Type = Floats;
    };

    // Attributes take the locations 0, 1, 2 ... of the vertex shader.
    VertexBuffer(int vertexSize, std::vector<Attribute> attributes);
    ~VertexBuffer();
    VertexBuffer(const VertexBuffer&) = delete;
    VertexBuffer& operator=(const VertexBuffer&) = delete;

    template <class T>
    void SetVertices(const std::vector<T>& vertices) {
        SetVertexBytes(std::as_bytes(std::span(vertices)));
    }
    void SetVertexBytes(std::span<const std::byte> bytes);
    // Replaces some of the vertices that were set before. `offset` is in bytes.
    void ChangeVertexBytes(std::size_t offset, std::span<const std::byte> bytes);
    void SetIndices(std::span<const std::uint32_t> indices);

    // `first` and `count` are in indices; in vertices when there are no indices.
    void Draw(int first, int count);
    void DrawLines(int first, int count);
    // One triangle over the whole picture, for shaders that include "screen".
    static void DrawScreen();

private:
    void Prepare();
    void DrawAs(unsigned mode, int first, int count);

    int _vertexSize;
    std::vector<Attribute> _attributes;
    unsigned _array = 0, _vertices = 0, _indices = 0;  // ids on the graphics card; 0 until Prepare makes them
    std::size_t _vertexRoom = 0, _indexRoom = 0;       // bytes that fit into the buffers
    bool _hasIndices = false;
};

}  // namespace engine
