#include "trackeditor/show/GridVisualizer.h"

#include <cmath>

#include "engine/base/Palette.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<GridVisualizer> registered("GridVisualizer");

static void AddDisc(Mesh& mesh, Vector3 at, float size, const char* color) {
    constexpr int Corners = 12;
    const std::uint32_t paint = PackColor(Palette::Get(color));
    const auto corner = [&](int i) {
        const float angle = 2 * Pi * static_cast<float>(i) / Corners;
        return at + Vector3{std::sin(angle), 0, std::cos(angle)} * size;
    };
    for (int i = 0; i < Corners; i += 2) mesh.Quad(at, corner(i), corner(i + 1), corner(i + 2), paint);
}

// Its dark rim lets it be seen on snow too.
static void AddDot(Mesh& mesh, const GridNode& node, float size, const char* color) {
    constexpr float Height = 0.4f, Rim = 0.8f;
    AddDisc(mesh, node.Position + Vector3::Up * (Height - 0.1f), size + Rim, "night/25");
    AddDisc(mesh, node.Position + Vector3::Up * Height, size, color);
}

static Ref<Object> ShowDots(const auto& nodes, const auto& colorOf, float size, const char* name, Object& parent) {
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin("editor-mark");
    for (const GridNode* node : nodes)
        if (const char* color = colorOf(*node)) AddDot(*mesh, *node, size, color);
    return &EditorShapes::Show(std::move(mesh), name, parent);
}

void GridVisualizer::Initialize(GridGraph& grid) {
    Hide();
    std::vector<const GridNode*> nodes;
    for (const GridNode& node : grid.Nodes) nodes.push_back(&node);
    const auto colorOf = [](const GridNode& node) { return node.Walkable ? "white" : nullptr; };
    _free = ShowDots(nodes, colorOf, 2.2f, "Free places", Owner());
}

void GridVisualizer::PreviewObject(const std::vector<GridNode*>& nodes) {
    HidePreview();
    const auto colorOf = [](const GridNode& node) { return node.Walkable ? "accent" : "red"; };
    _preview = ShowDots(nodes, colorOf, 7, "Covered places", Owner());
}

void GridVisualizer::HidePreview() {
    if (_preview) _preview->Destroy();
}

void GridVisualizer::Hide() {
    HidePreview();
    if (_free) _free->Destroy();
}

}  // namespace vexa
