#include "engine/graphics/effects/PostPicture.h"

#include <epoxy/gl.h>

#include <cmath>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/VertexBuffer.h"

namespace engine {

// Areas of the window are given as `Compose` takes them: 0 is the middle of the window, and its sides lie at -1 and 1.
static constexpr Rectangle Whole{-1, -1, 2, 2};
// Speed blurs only the left and the right side of the picture. The middle and the top stay calm: the middle reaches to
// Calm.X on both sides, and the top begins at the height Calm.Y. Sixteenths add up without an error, so that no line of
// pixels is left out between the areas.
static constexpr Vector2 Calm{9 / 16.0f, 9 / 16.0f};
static constexpr Rectangle CalmMiddle{-Calm.X, -1, 2 * Calm.X, 1 + Calm.Y};
static constexpr Rectangle CalmTop{-1, Calm.Y, 2, 1 - Calm.Y};
static constexpr Rectangle LeftSide{-1, -1, 1 - Calm.X, 1 + Calm.Y}, RightSide{Calm.X, -1, 1 - Calm.X, 1 + Calm.Y};
// Some pages lay a veil over the world, which is then shown out of focus. This is the distance between the points that
// the blur reads there, as a share of the picture's height.
static constexpr float Softness = 1 / 480.0f;

bool PostPicture::MakePictures(Vector2 size) {
    const int width = static_cast<int>(size.X), height = static_cast<int>(size.Y);
    if (_scene && _scene->Width() == width && _scene->Height() == height) return false;  // made already
    _scene = Texture::CreateTarget(width, height);
    _scene->MakeFramebuffer();
    // _bright is twice as high as _glowAcross and _glow, which are made from it. The shader that fills _bright reads
    // only four lines of the scene for each point: in a lower picture, some lines would never be read.
    _bright = Texture::CreateFlatTarget(width / 8, height / 4);
    _glowAcross = Texture::CreateFlatTarget(width / 8, height / 8);
    _glow = Texture::CreateFlatTarget(width / 8, height / 8);
    _soft = Texture::CreateFlatTarget(width / 4, height / 4);
    _softAcross = Texture::CreateFlatTarget(width / 4, height / 4);
    return true;
}

unsigned PostPicture::Open(Vector2 size) {
    MakePictures(size);
    return _scene->Framebuffer();
}

// The shader makes the target's picture from the source. `step` leads from one point that it reads to the next, as a
// share of the source.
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
    DrawInto(*_bright, bright, *_scene, {pixel.X * 2, pixel.Y});
    Shader& blur = Shader::Named("post-blur");
    blur.Use();
    DrawInto(*_glowAcross, blur, *_bright, {pixel.X * 8, 0});
    DrawInto(*_glow, blur, *_glowAcross, {0, pixel.Y * 8});

    if (effects.Rush <= 0) return Compose(Shader::Named("post-finish"), effects, {Whole});
    Compose(Shader::Named("post-finish"), effects, {CalmMiddle, CalmTop});
    FinishSides(effects);
}

void PostPicture::FinishSides(const PostEffects& effects) {
    Shader& rush = Shader::Named("post-rush");
    rush.Use();
    rush.Set("Rush", effects.Rush);
    rush.Set("Calm", Calm);
    Compose(rush, effects, {LeftSide, RightSide});
}

void PostPicture::FinishPlainly(const PostEffects& effects) {
    Compose(Shader::Named("post-finish").Variant("PLAIN"), effects, {Whole});
}

// Behind a veil the world is drawn at half its width and height, and so fills only the lower left quarter of the
// picture. Returns where an area of the whole picture lies in that quarter.
Rectangle PostPicture::SoftPart(const Rectangle& pixels) {
    return {pixels.X / 2, pixels.Y / 2, std::ceil(pixels.Width / 2), std::ceil(pixels.Height / 2)};
}

static Rectangle AreaOf(const Texture& texture) {
    return {0, 0, static_cast<float>(texture.Width()), static_cast<float>(texture.Height())};
}

// Softens a part of the picture as frosted glass does, and returns the shader that shows the result. The part always
// begins at the picture's lower left corner. It is made smaller first, so that a blur that reads few points reaches far
// enough.
Shader& PostPicture::Soften(const Rectangle& part) {
    Renderer::SetClip(nullptr);
    glBindFramebuffer(GL_FRAMEBUFFER, _soft->Framebuffer());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _scene->Framebuffer());
    glBlitFramebuffer(0, 0, static_cast<int>(part.Width), static_cast<int>(part.Height), 0, 0, _soft->Width(),
                      _soft->Height(), GL_COLOR_BUFFER_BIT, GL_LINEAR);
    Renderer::SetBlend(Blend::Opaque);
    Renderer::SetDepthTest(false);
    Shader& blur = Shader::Named("post-blur");
    blur.Use();
    const float softnessAcross = Softness * part.Height / part.Width;  // the same distance, as a share of the width
    DrawInto(*_softAcross, blur, *_soft, {softnessAcross, 0});
    DrawInto(*_soft, blur, *_softAcross, {0, Softness});
    Shader& soft = Shader::Named("post-soft");
    soft.Use();
    soft.Set("Soft", *_soft);
    return soft;
}

void PostPicture::FinishSoftly(const PostEffects& effects) {
    Compose(Soften(SoftPart(AreaOf(*_scene))), effects, {Whole});
}

void PostPicture::CoverSoftly(const PostEffects& effects, float opacity) {
    Shader& shader = Soften(AreaOf(*_scene));
    BindWindow();
    UseShader(shader, effects);
    Renderer::SetBlend(opacity);
    VertexBuffer::DrawScreen();
}

std::shared_ptr<Texture> PostPicture::SoftCopy(const PostEffects& effects, bool wasSoft) {
    if (!_scene) return nullptr;
    const std::shared_ptr<Texture> copy = Texture::CreateFlatTarget(_soft->Width(), _soft->Height());
    copy->MakeFramebuffer();  // unbinds a texture, and so has to come before the shader gets its textures
    const Rectangle whole = AreaOf(*_scene);
    Shader& shader = Soften(wasSoft ? SoftPart(whole) : whole);
    glBindFramebuffer(GL_FRAMEBUFFER, copy->Framebuffer());
    glViewport(0, 0, copy->Width(), copy->Height());
    UseShader(shader, effects);
    VertexBuffer::DrawScreen();
    return copy;
}

void PostPicture::UseShader(Shader& shader, const PostEffects& effects) {
    shader.Use();
    shader.Set("Scene", *_scene);
    shader.Set("GlowPicture", *_glow);
    shader.Set("Glow", effects.Glow);
    shader.Set("Vignette", effects.Vignette);
    shader.Set("Richness", effects.Richness);
    shader.Set("Contrast", effects.Contrast);
}

void PostPicture::BindWindow() {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, _scene->Width(), _scene->Height());
}

void PostPicture::Compose(Shader& shader, const PostEffects& effects, std::initializer_list<Rectangle> areas) {
    Renderer::SetBlend(Blend::Opaque);
    Renderer::SetDepthTest(false);
    BindWindow();
    UseShader(shader, effects);
    const auto pixel = [](float side, int pixels) { return std::round((side + 1) / 2 * static_cast<float>(pixels)); };
    for (const Rectangle& area : areas) {
        const float left = pixel(area.X, _scene->Width()), bottom = pixel(area.Y, _scene->Height());
        const Rectangle clip{left, bottom, pixel(area.X + area.Width, _scene->Width()) - left,
                             pixel(area.Y + area.Height, _scene->Height()) - bottom};
        Renderer::SetClip(&clip);
        VertexBuffer::DrawScreen();
    }
    Renderer::SetClip(nullptr);
}

}  // namespace engine
