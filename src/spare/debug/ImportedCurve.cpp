#include "spare/debug/ImportedCurve.h"

#include "core/values/NodeDebugHelpers.h"
#include "engine/graphics/MeshRenderer.h"

namespace vexa {

static RegisterComponent<ImportedCurve> registered("ImportedCurve");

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
        Object& knot = NodeDebugHelpers::AddMarkerForDebugging({}, "pt" + std::to_string(++number));
        knot.SetParent(&Owner());
        knot.SetLocalPosition(vertex.Position);
        _debugKnots.push_back(&knot);
    }
}

}  // namespace vexa
