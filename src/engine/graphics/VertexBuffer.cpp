/*
 * Keeps vertices and optional indices in buffers on the graphics card, and draws ranges of them.
 * SetVertexBytes, SetIndices and DrawAs go through Prepare, which makes the card's objects on
 * first use and afterwards only binds the array. Data set while no window is open is dropped, so
 * it has to be set again later.
 */
#include "engine/graphics/VertexBuffer.h"

#include <epoxy/gl.h>

#include "engine/graphics/Window.h"

namespace engine {

VertexBuffer::VertexBuffer(int vertexSize, std::vector<Attribute> attributes)
    : _vertexSize(vertexSize), _attributes(std::move(attributes)) {}

VertexBuffer::~VertexBuffer() {
    if (!_array || !Window::IsOpen()) return;
    glDeleteVertexArrays(1, &_array);
    glDeleteBuffers(1, &_vertices);
    glDeleteBuffers(1, &_indices);
}

void VertexBuffer::Prepare() {
    if (_array) return glBindVertexArray(_array);
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_vertices);
    glGenBuffers(1, &_indices);
    glBindVertexArray(_array);
    // Must be bound before the loop: glVertexAttribPointer stores the buffer bound at that moment
    // in the array.
    glBindBuffer(GL_ARRAY_BUFFER, _vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
    for (unsigned i = 0; i < _attributes.size(); ++i) {
        const Attribute& attribute = _attributes[i];
        const bool isBytes = attribute.Type == Bytes;  // the shader then gets 0..1
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, attribute.Components, isBytes ? GL_UNSIGNED_BYTE : GL_FLOAT, isBytes, _vertexSize,
                              reinterpret_cast<const void*>(static_cast<std::intptr_t>(attribute.Offset)));
    }
}

// Keeps the buffer while the data fits, so that the driver needs no new memory in each frame.
static void Fill(unsigned target, std::size_t& room, std::span<const std::byte> bytes) {
    if (bytes.size() > room) {
        // Half as much again is kept spare: 1000 bytes make room for 1500. The old content is lost
        // here, which is harmless because the new data starts at byte 0.
        room = bytes.size() + bytes.size() / 2;
        glBufferData(target, static_cast<GLsizeiptr>(room), nullptr, GL_DYNAMIC_DRAW);
    }
    if (!bytes.empty()) glBufferSubData(target, 0, static_cast<GLsizeiptr>(bytes.size()), bytes.data());
}

void VertexBuffer::SetVertexBytes(std::span<const std::byte> bytes) {
    if (!Window::IsOpen()) return;
    Prepare();
    glBindBuffer(GL_ARRAY_BUFFER, _vertices);
    Fill(GL_ARRAY_BUFFER, _vertexRoom, bytes);
}

void VertexBuffer::ChangeVertexBytes(std::size_t offset, std::span<const std::byte> bytes) {
    // The room is 0 until SetVertexBytes has sent something, so earlier changes are dropped.
    if (!Window::IsOpen() || offset + bytes.size() > _vertexRoom) return;
    glBindBuffer(GL_ARRAY_BUFFER, _vertices);
    glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(bytes.size()),
                    bytes.data());
}

void VertexBuffer::SetIndices(std::span<const std::uint32_t> indices) {
    if (!Window::IsOpen()) return;
    Prepare();  // binds the index buffer, too, since that belongs to the array
    Fill(GL_ELEMENT_ARRAY_BUFFER, _indexRoom, std::as_bytes(indices));
    // Stays set, so from now on `first` and `count` are in indices, even after an empty span.
    _hasIndices = true;
}

void VertexBuffer::DrawScreen() {
    static unsigned nothing = 0;  // an array without vertices: the shader itself places the three corners
    if (!nothing) glGenVertexArrays(1, &nothing);
    glBindVertexArray(nothing);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void VertexBuffer::Draw(int first, int count) { DrawAs(GL_TRIANGLES, first, count); }
void VertexBuffer::DrawLines(int first, int count) { DrawAs(GL_LINES, first, count); }

void VertexBuffer::DrawAs(unsigned mode, int first, int count) {
    if (count <= 0 || !Window::IsOpen()) return;
    Prepare();
    // With indices, OpenGL wants the start in bytes, at 4 per index: `first` 6 becomes 24.
    if (_hasIndices)
        glDrawElements(mode, count, GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(static_cast<std::intptr_t>(first) * 4));
    else
        glDrawArrays(mode, first, count);
}

}  // namespace engine
