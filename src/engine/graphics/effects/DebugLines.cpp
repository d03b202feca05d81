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

std::vector<LineEnd> ends;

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
    // Never freed: it is used until the program ends. Each pair: bytes before a value, and the number of its floats.
    static VertexBuffer& buffer = *new VertexBuffer(sizeof(LineEnd), {{0, 3}, {sizeof(Vector3), 4}});
    buffer.SetVertices(ends);
    Renderer::SetBlend(Blend::Alpha);
    Shader& shader = Shader::Named("lines");
    shader.Use();
    shader.Set("WorldToPicture", camera->Projection() * camera->View());
    buffer.DrawLines(0, static_cast<int>(ends.size()));
}

void DebugLines::Clear() { ends.clear(); }

int DebugLines::Count() { return static_cast<int>(ends.size() / 2); }

}  // namespace engine
