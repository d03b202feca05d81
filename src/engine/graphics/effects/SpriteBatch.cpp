/*
 * Copies the gathered sprites into one vertex buffer and draws runs of them as instances, each a
 * strip of four corners. Upload must come before Draw, since it creates the vertex array and fills
 * the buffer that Draw binds. Draw then aims the attributes at the run's first sprite.
 */
#include "engine/graphics/effects/SpriteBatch.h"

#include <epoxy/gl.h>

#include <cstddef>
#include <cstring>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"

namespace engine {

// Makes the next draw call begin with the sprite number `first`. OpenGL 3.3 has no draw call that skips instances.
static void PointAtSprites(int first) {
    struct Part {
        unsigned Kind;
        int Components;
        std::size_t Offset;
    };
    using Sprite = SpriteBatch::Sprite;
    static constexpr Part parts[] = {{GL_FLOAT, 4, offsetof(Sprite, Center)},  // Center, and Softness behind it
                                     {GL_FLOAT, 3, offsetof(Sprite, Right)},
                                     {GL_FLOAT, 4, offsetof(Sprite, Up)},  // Up, and Relief behind it
                                     {GL_UNSIGNED_BYTE, 4, offsetof(Sprite, Color)}};
    const std::size_t start = static_cast<std::size_t>(first) * sizeof(Sprite);
    // Only the colour's bytes are normalized: 255 reaches the shader as 1.
    for (unsigned i = 0; i < std::size(parts); ++i)
        glVertexAttribPointer(i, parts[i].Components, parts[i].Kind, parts[i].Kind == GL_UNSIGNED_BYTE, sizeof(Sprite),
                              reinterpret_cast<const void*>(start + parts[i].Offset));
}

std::size_t SpriteBatch::Upload() {
    if (_sprites.empty()) return 0;
    if (!_array) {
        glGenVertexArrays(1, &_array);
        glGenBuffers(1, &_buffer);
        glBindVertexArray(_array);
        for (unsigned i = 0; i < 4; ++i) {
            glEnableVertexAttribArray(i);
            // Moves on once per sprite, so its four corners share the same values.
            glVertexAttribDivisor(i, 1);
        }
    }
    const std::size_t size = _sprites.size() * sizeof(Sprite);
    // Comparing the counts first keeps memcmp from reading past the end of _uploaded.
    const bool isUploaded =
        _uploaded.size() == _sprites.size() && !std::memcmp(_uploaded.data(), _sprites.data(), size);
    if (isUploaded) return 0;
    _uploaded = _sprites;
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    if (size > _room) {
        // Twice the need: if 3000 bytes don't fit, 6000 are reserved, and a slowly growing count
        // doesn't reallocate in each frame.
        _room = size * 2;
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_room), nullptr, GL_DYNAMIC_DRAW);
    }
    glBufferSubData(GL_ARRAY_BUFFER, 0, static_cast<GLsizeiptr>(size), _sprites.data());
    return size;
}

void SpriteBatch::Draw(const Run& run) {
    Shader& shader = Shader::Named("sprite");
    shader.Use();
    shader.Set("Source", run.Picture ? *run.Picture : *Texture::White());
    // The blend mode Screen ignores alpha, so the shader folds it into the colour.
    shader.Set("Fold", run.Blending == Blend::Screen ? 1.0f : 0.0f);
    Renderer::SetBlend(run.Blending);
    Renderer::SetTwoSided(true);
    glBindVertexArray(_array);
    // Must be bound before PointAtSprites, because glVertexAttribPointer records the buffer that
    // is bound at that moment.
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    PointAtSprites(run.First);
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, run.Count);
}

}  // namespace engine
