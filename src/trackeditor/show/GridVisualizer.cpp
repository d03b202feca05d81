#include "trackeditor/show/GridVisualizer.h"

#include "engine/base/Palette.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<GridVisualizer> registered("GridVisualizer");

// The dot's dark rim lets it be seen on snow too.
static void AddDot(Mesh& mesh, const GridNode& node, float size, const char* color) {
    constexpr float Height = 0.4f, Rim = 0.8f;  // metres
    constexpr float Fade = 0;                   // the dot has a hard edge
    constexpr int Corners = 12;                 // few, for there are hundreds of dots
    const auto add = [&](float height, float radius, const char* paint) {
        EditorShapes::AddDisc(mesh, node.Position + Vector3::Up * height, radius, Palette::Get(paint), Fade, Corners);
    };
    add(Height - 0.1f, size + Rim, "night/25");
    add(Height, size, color);
}

// `colorOf` answers null for a place that gets no dot.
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
