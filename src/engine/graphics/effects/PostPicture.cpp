#include "engine/graphics/effects/PostPicture.h"

#include <epoxy/gl.h>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/VertexBuffer.h"

namespace engine {

bool PostPicture::MakeRoom(Vector2 size) {
    const int width = static_cast<int>(size.X), height = static_cast<int>(size.Y);
    if (_scene && _scene->Width() == width && _scene->Height() == height) return false;
    _scene = Texture::CreateTarget(width, height);
    _scene->Framebuffer();
    _bright = Texture::CreateFlatTarget(width / 4, height / 4);
    _blurred = Texture::CreateFlatTarget(width / 8, height / 8);
    _glow = Texture::CreateFlatTarget(width / 8, height / 8);
    return true;
}

unsigned PostPicture::Open(Vector2 size) {
    MakeRoom(size);
    return _scene->Framebuffer();
}

static void DrawInto(Texture& target, Shader& shader, Texture& source, Vector2 step) {
    glBindFramebuffer(GL_FRAMEBUFFER, target.Framebuffer());
    glViewport(0, 0, target.Width(), target.Height());
    shader.Set("Source", source);
    shader.Set("Step", step);
    VertexBuffer::DrawScreen();
}

void PostPicture::Finish(const PostEffects& effects) {
    const Vector2 pixel{1 / static_cast<float>(_scene->Width()), 1 / static_cast<float>(_scene->Height())};
    Renderer::SetBlend(Blend::Opaque);
    Renderer::SetDepthTest(false);
    Shader& bright = Shader::Named("post-bright");
    bright.Use();
    bright.Set("From", effects.GlowFrom);
    DrawInto(*_bright, bright, *_scene, pixel);
    Shader& blur = Shader::Named("post-blur");
    blur.Use();
    DrawInto(*_blurred, blur, *_bright, {pixel.X * 6, 0});
    DrawInto(*_glow, blur, *_blurred, {0, pixel.Y * 8});
    DrawInto(*_blurred, blur, *_glow, {pixel.X * 18, 0});
    DrawInto(*_glow, blur, *_blurred, {0, pixel.Y * 18});

    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, _scene->Width(), _scene->Height());
    Shader& finish = Shader::Named("post-finish");
    finish.Use();
    finish.Set("Scene", *_scene);
    finish.Set("GlowPicture", *_glow);
    finish.Set("Glow", effects.Glow);
    finish.Set("Vignette", effects.Vignette);
    finish.Set("Richness", effects.Richness);
    finish.Set("Contrast", effects.Contrast);
    finish.Set("Rush", effects.Rush);
    VertexBuffer::DrawScreen();
}

}  // namespace engine
