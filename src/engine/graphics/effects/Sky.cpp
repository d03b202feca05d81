#include "engine/graphics/effects/Sky.h"

#include <epoxy/gl.h>

#include "engine/base/text/Describe.h"
#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"

namespace engine {

static constexpr int pictureWidth = 2048, pictureHeight = 384;
static constexpr int strips = 16;

// True when two colours are clearly different. While one sky slowly turns into another, the colours of two frames in a
// row are closer than that.
static bool Differs(Color a, Color b) {
    return std::abs(a.R - b.R) + std::abs(a.G - b.G) + std::abs(a.B - b.B) > 0.08f;
}

bool Sky::MakePicture() {
    if (_picture) return false;
    _picture = Texture::CreateFlatTarget(pictureWidth, pictureHeight);
    _picture->MakeFramebuffer();
    return true;
}

void Sky::Paint(const Atmosphere& air, Vector3 toSun) {
    MakePicture();
    const bool hasSunMoved = !(toSun == _paintedSun);
    const bool hasChanged = hasSunMoved || !(air == _painted);
    if (!hasChanged && _stripsLeft == 0) return;
    const bool isOtherSky =
        hasSunMoved || Differs(air.Horizon, _painted.Horizon) || Differs(air.SkyTop, _painted.SkyTop);
    // Another sky is painted at once, unless a curtain hides it (DrawAhead). In all other cases each frame paints only
    // the next strip: nobody sees that while the colours change slowly.
    const bool paintsAll = isOtherSky && !DrawAhead::Instance().IsOn();
    if (hasChanged) _stripsLeft = strips;
    _painted = air;
    _paintedSun = toSun;
    glBindFramebuffer(GL_FRAMEBUFFER, _picture->Framebuffer());
    glViewport(0, 0, pictureWidth, pictureHeight);
    Renderer::SetBlend(Blend::Opaque);
    Renderer::SetDepthTest(false);
    Shader& shader = Shader::Named("sky-paint");
    shader.Use();
    shader.Set("Top", air.SkyTop);
    shader.Set("Middle", air.SkyMiddle);
    shader.Set("Horizon", air.Horizon);
    shader.Set("SunGlow", air.SunGlow);
    shader.Set("CloudColor", air.CloudColor.WithAlpha(air.Clouds));
    shader.Set("Aurora", air.Aurora);
    shader.Set("Noise", *Texture::Noise());
    constexpr float width = static_cast<float>(pictureWidth) / strips;
    _stripsLeft = paintsAll ? 0 : _stripsLeft - 1;
    _strip = (_strip + 1) % strips;
    const Rectangle strip{static_cast<float>(_strip) * width, 0, width, pictureHeight};
    Renderer::SetClip(paintsAll ? nullptr : &strip);
    VertexBuffer::DrawScreen();
    Renderer::SetClip(nullptr);
}

struct DomeCorner {
    Vector3 Direction;
    Vector2 Uv;
};

static std::vector<DomeCorner> MakeDome(int columns, int rows) {
    std::vector<DomeCorner> corners;
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            const float turn = 2 * Pi * static_cast<float>(column) / static_cast<float>(columns);
            // Row 1 is the horizon, and the last row is the point straight above. The rows between them lie closer
            // together near the horizon. Row 0 closes the dome far below the horizon, and has the horizon's colour.
            const float v = static_cast<float>(std::max(row - 1, 0)) / static_cast<float>(rows - 1);
            const float angle = row == 0 ? -Pi / 2 * 0.98f : v * v * Pi / 2;  // above the horizon
            corners.push_back({{std::sin(turn) * std::cos(angle), std::sin(angle), std::cos(turn) * std::cos(angle)},
                               {turn / (2 * Pi), v}});
        }
    }
    return corners;
}

void Sky::Draw() {
    constexpr int columns = 48, rows = 17;
    if (!_dome) {
        constexpr VertexBuffer::Attribute direction{.Offset = 0, .Components = 3};
        constexpr VertexBuffer::Attribute uv{.Offset = sizeof(Vector3), .Components = 2};
        _dome = std::make_unique<VertexBuffer>(static_cast<int>(sizeof(DomeCorner)),
                                               std::vector<VertexBuffer::Attribute>{direction, uv});
        _dome->SetVertices(MakeDome(columns, rows));
        std::vector<std::uint32_t> indices;
        for (std::uint32_t row = 0; row < rows; ++row) {
            for (std::uint32_t column = 0; column < columns; ++column) {
                const std::uint32_t a = row * (columns + 1) + column, b = a + columns + 1;
                indices.insert(indices.end(), {a, b, b + 1, a, b + 1, a + 1});
            }
        }
        _dome->SetIndices(indices);
        _indexCount = static_cast<int>(indices.size());
    }
    Shader& plain = Shader::Named("sky");
    Shader& shader = _painted.Stars > 0 ? plain.Variant("STARS") : plain;
    shader.Use();
    shader.Set("Sky", *_picture);
    shader.Set("Stars", _painted.Stars);
    Renderer::SetBlend(Blend::Opaque);
    glDepthMask(GL_FALSE);
    glDisable(GL_CULL_FACE);
    _dome->Draw(0, _indexCount);
    glEnable(GL_CULL_FACE);
    glDepthMask(GL_TRUE);
}

}  // namespace engine
