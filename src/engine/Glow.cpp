/*
 * Adds glow and a vignette to the picture that is already in the window's framebuffer. The picture
 * is shrunk to half size, filtered into a texture of an eighth, and blurred to and fro between two
 * textures of that size before a last draw blends it over the window.
 */
#include "engine/Glow.h"

#include <epoxy/gl.h>

#include "engine/Renderer.h"
#include "engine/Shader.h"
#include "engine/VertexBuffer.h"

namespace engine {

static void DrawInto(Texture& target, Shader& shader, Texture& source, Vector2 step) {
    glBindFramebuffer(GL_FRAMEBUFFER, target.Framebuffer());
    glViewport(0, 0, target.Width(), target.Height());
    shader.Set("Source", source);
    shader.Set("Step", step);
    VertexBuffer::DrawScreen();
}

void Glow::Apply(const PostEffects& effects, Vector2 size) {
    const int width = static_cast<int>(size.X), height = static_cast<int>(size.Y);
    if (!_half || _half->Width() != width / 2 || _half->Height() != height / 2) {
        _half = Texture::CreateTarget(width / 2, height / 2);
        _bright = Texture::CreateTarget(width / 8, height / 8);
        _blurred = Texture::CreateTarget(width / 8, height / 8);
    }
    Renderer::SetBlend(Blend::Opaque);
    Renderer::SetDepthTest(false);
    const unsigned half = _half->Framebuffer();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, half);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width / 2, height / 2, GL_COLOR_BUFFER_BIT, GL_LINEAR);

    Shader& bright = Shader::Named("post-bright");
    bright.Use();
    bright.Set("From", effects.GlowFrom);
    // The step is one point of the half-size picture: 2 / 1920 of the width for a window 1920
    // wide.
    DrawInto(*_bright, bright, *_half, {2 / size.X, 2 / size.Y});
    Shader& blur = Shader::Named("post-blur");
    blur.Use();
    for (int pass = 0; pass < 2; ++pass) {
        // One point of the small texture in the first pass, two in the second. Both passes end in
        // _bright, which the last draw reads.
        const float spread = pass == 0 ? 8.0f : 16.0f;
        DrawInto(*_blurred, blur, *_bright, {spread / size.X, 0});
        DrawInto(*_bright, blur, *_blurred, {0, spread / size.Y});
    }

    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, width, height);
    Shader& finish = Shader::Named("post-finish");
    finish.Use();
    finish.Set("Source", *_bright);
    finish.Set("Glow", effects.Glow);
    finish.Set("Vignette", effects.Vignette);
    glEnable(GL_BLEND);
    // Gives the shader's colour plus the window's colour times the shader's alpha, so the window's
    // picture needn't be read as a texture.
    glBlendFunc(GL_ONE, GL_SRC_ALPHA);
    VertexBuffer::DrawScreen();
    Renderer::SetBlend(Blend::Opaque);
}

}  // namespace engine
