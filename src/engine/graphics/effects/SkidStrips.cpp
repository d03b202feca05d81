#include "engine/graphics/effects/SkidStrips.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/graphics/Shader.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/shapes/Mesh.h"

namespace engine {

static RegisterComponent<SkidStrips> registered("SkidStrips");

// Points are numbered from 0 in the order in which they are added. `_points` has room for the last MaximumCount of
// them: each new point takes the slot of the oldest one.
static std::size_t SlotOf(std::int64_t number, int slots) { return static_cast<std::size_t>(number % slots); }

bool SkidStrips::IsKept(int number) const { return number >= 0 && number < _count && number >= _count - MaximumCount; }

int SkidStrips::Add(Vector3 position, Vector3 normal, float intensity, int last) {
    if (intensity <= 0 || MaximumCount <= 0) return -1;
    _points.resize(static_cast<std::size_t>(MaximumCount));
    const bool goesOn = IsKept(last);
    Point point{.Position = position + normal * GroundOffset,
                .Normal = normal,
                .Intensity = Clamp01(intensity),
                .Last = goesOn ? last : -1};
    if (goesOn) {
        Point& before = _points[SlotOf(last, MaximumCount)];
        const Vector3 path = point.Position - before.Position;
        if (Length(path) < MinimumDistance) return last;
        point.Along = before.Along + Length(path);
        const Vector3 side = Normalized(Cross(normal, path)) * (Width / 2);
        point.Left = point.Position - side;
        point.Right = point.Position + side;
        const bool isFirstOfStrip = before.Last < 0;
        if (isFirstOfStrip) {  // only now is the strip's direction known
            before.Left = before.Position - side;
            before.Right = before.Position + side;
        }
    }
    point.Intensity *= Clamp01(point.Along / FadeLength);  // the strip's first metres fade in
    _points[SlotOf(_count, MaximumCount)] = point;
    return static_cast<int>(_count++);
}

// Fades out the last metres of the strip that ends with the point `last`.
void SkidStrips::End(int last) {
    if (!IsKept(last)) return;
    const float end = _points[SlotOf(last, MaximumCount)].Along;
    for (int number = last; IsKept(number);) {
        Point& point = _points[SlotOf(number, MaximumCount)];
        const float share = (end - point.Along) / FadeLength;
        if (share >= 1) return;
        point.Intensity *= share;
        _uploaded = std::min<std::int64_t>(_uploaded, number);  // from this point on, all are sent again
        number = point.Last;
    }
}

struct SkidCorner {
    Vector3 Position;
    std::uint32_t Color;
};

// Each point owns the four corners of the piece that ends at it.
void SkidStrips::Upload() {
    if (!_corners) {
        _corners =
            std::make_unique<VertexBuffer>(static_cast<int>(sizeof(SkidCorner)),
                                           std::vector<VertexBuffer::Attribute>{{0, 3}, {12, 4, VertexBuffer::Bytes}});
        _corners->SetVertices(std::vector<SkidCorner>(_points.size() * 4));
        std::vector<std::uint32_t> indices;
        for (std::uint32_t i = 0; i < _points.size() * 4; i += 4)
            indices.insert(indices.end(), {i, i + 1, i + 2, i, i + 2, i + 3});
        _corners->SetIndices(indices);
    }
    const auto shade = [](float intensity) { return PackColor(Color{0.03f, 0.03f, 0.035f, 0.75f * intensity}); };
    for (_uploaded = std::max(_uploaded, _count - MaximumCount); _uploaded < _count; ++_uploaded) {
        const std::size_t index = SlotOf(_uploaded, MaximumCount);
        const Point& point = _points[index];
        SkidCorner corners[4]{};  // invisible, unless a piece ends at this point
        if (IsKept(point.Last)) {
            const Point& before = _points[SlotOf(point.Last, MaximumCount)];
            corners[0] = {before.Left, shade(before.Intensity)};
            corners[1] = {point.Left, shade(point.Intensity)};
            corners[2] = {point.Right, shade(point.Intensity)};
            corners[3] = {before.Right, shade(before.Intensity)};
        }
        _corners->ChangeVertexBytes(index * sizeof corners, std::as_bytes(std::span(corners)));
    }
}

void SkidStrips::Draw() {
    if (_count == 0) return;
    if (_uploaded < _count) Upload();
    Shader& shader = Shader::Named("skid");
    shader.Use();
    // The slot of the newest piece, and the number of slots. From these the shader works out how old each piece is, and
    // fades the oldest.
    shader.Set("Ring", Vector2{static_cast<float>((_count - 1) % MaximumCount), static_cast<float>(MaximumCount)});
    _corners->Draw(0, static_cast<int>(std::min<std::int64_t>(_count, MaximumCount)) * 6);
}

}  // namespace engine
