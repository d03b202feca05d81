/*
 * Provides multisampled buffers to draw into, whose samples a blit then merges into another
 * framebuffer. Open must come before MoveTo for each picture: it stores the size that MoveTo
 * copies, and creates or enlarges the buffers when needed.
 */
#include "engine/graphics/FineTarget.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/graphics/Renderer.h"

namespace engine {

static void Allocate(unsigned buffer, unsigned format, Vector2 size) {
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    constexpr int ColorsPerPixel = 4;  // their mean makes edges smooth
    // Colour and depth need the same number of samples, or the framebuffer is incomplete.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, ColorsPerPixel, format, static_cast<int>(size.X),
                                     static_cast<int>(size.Y));
}

// Binds the framebuffer only when the buffers grow, so callers can't rely on it being bound.
unsigned FineTarget::Open(Vector2 size) {
    _size = size;
    if (!_framebuffer) {
        glGenFramebuffers(1, &_framebuffer);
        glGenRenderbuffers(1, &_color);
        glGenRenderbuffers(1, &_depth);
    }
    // A smaller picture takes a corner of the buffers.
    if (size.X <= _capacity.X && size.Y <= _capacity.Y) return _framebuffer;
    // Each side grows by itself: 800x600 followed by 600x900 gives 800x900.
    _capacity = {std::max(size.X, _capacity.X), std::max(size.Y, _capacity.Y)};
    Allocate(_color, GL_RGBA8, _capacity);
    Allocate(_depth, GL_DEPTH24_STENCIL8, _capacity);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _depth);
    return _framebuffer;
}

void FineTarget::MoveTo(unsigned framebuffer) {
    const int width = static_cast<int>(_size.X), height = static_cast<int>(_size.Y);
    Renderer::SetClip(nullptr);  // a clip would cut off parts of the copy, too
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    // Merging samples requires both rectangles to have the same size.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

}  // namespace engine
