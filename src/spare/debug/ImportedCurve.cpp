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
    RemoveKnots();
    CreateKnots();
}

void ImportedCurve::RemoveKnots() {
    for (const Ref<Object>& knot : _debugKnots)
        if (knot) knot->DestroyNow();
    _debugKnots.clear();
}

void ImportedCurve::CreateKnots() {
    const auto* renderer = Owner().Get<MeshRenderer>();
    if (!renderer || !renderer->GetMesh()) return;
    int number = 0;
    for (const auto& vertex : renderer->GetMesh()->Vertices) {
        Object& knot = AddMarkerForDebugging({}, "pt" + std::to_string(++number));
        knot.SetParent(&Owner());
        knot.SetLocalPosition(vertex.Position);
        _debugKnots.push_back(&knot);
    }
}

}  // namespace vexa
