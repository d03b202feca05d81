/*
 * Shows the vertices of the owner's mesh as ball objects below the owner. While `recreate` is set,
 * the next frame removes the earlier balls and builds new ones from the mesh as it is then.
 */
#include "spare/debug/ImportedCurve.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Shapes.h"

namespace vexa {

static RegisterComponent<ImportedCurve> registered("ImportedCurve");

Object& AddMarkerForDebugging(Vector3 position, std::string name) {
    Object& marker = Object::Create(std::move(name));
    marker.SetPosition(position);
    auto& ball = marker.Add<Shape>();
    ball.Kind = Shape::Form::Sphere;
    return marker;
}

void ImportedCurve::OnFrame() {
    if (!recreate) return;
    recreate = false;
    RemoveBalls();
    CreateBalls();
}

void ImportedCurve::RemoveBalls() {
    for (const Ref<Object>& ball : _debugKnots)
        if (ball) ball->DestroyNow();
    _debugKnots.clear();
}

void ImportedCurve::CreateBalls() {
    const auto* renderer = Owner().Get<MeshRenderer>();
    if (!renderer || !renderer->GetMesh()) return;
    int number = 0;
    for (const auto& vertex : renderer->GetMesh()->Vertices) {
        Object& ball = AddMarkerForDebugging({}, "pt" + std::to_string(++number));
        // The parent is set first, because the position that follows is relative to it, and
        // vertices are given in the mesh's own space.
        ball.SetParent(&Owner());
        ball.SetLocalPosition(vertex.Position);
        _debugKnots.push_back(&ball);
    }
}

}  // namespace vexa
