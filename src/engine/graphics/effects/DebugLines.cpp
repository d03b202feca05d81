#include "engine/graphics/effects/DebugLines.h"

#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/VertexBuffer.h"

namespace engine {

namespace {

struct LineEnd {
    Vector3 Position;
    Vector4 Color;
};

std::vector<LineEnd> ends;  // two for each line

VertexBuffer& LineBuffer() {
    // Where position and colour stand in a LineEnd, in bytes, and how many numbers each of them has.
    constexpr VertexBuffer::Attribute position{.Offset = 0, .Components = 3};
    constexpr VertexBuffer::Attribute color{.Offset = sizeof(Vector3), .Components = 4};
    // Never freed: it is used until the program ends.
    static VertexBuffer& buffer = *new VertexBuffer(sizeof(LineEnd), {position, color});
    return buffer;
}

}  // namespace

void DebugLines::Add(Vector3 from, Vector3 to, Color color) {
    if (!AreShown) return;
    const Vector4 tint{color.R, color.G, color.B, color.A};
    ends.push_back({from, tint});
    ends.push_back({to, tint});
}

void DebugLines::Draw() {
    const Camera* camera = Camera::Main();
    if (ends.empty() || !camera) return;
    LineBuffer().SetVertices(ends);
    Renderer::SetBlend(Blend::Alpha);
    Shader& shader = Shader::Named("lines");
    shader.Use();
    shader.Set("WorldToPicture", camera->Projection() * camera->View());
    LineBuffer().DrawLines(0, static_cast<int>(ends.size()));
}

void DebugLines::Clear() { ends.clear(); }

int DebugLines::Count() { return static_cast<int>(ends.size() / 2); }

}  // namespace engine
