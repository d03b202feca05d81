#include "race/drivers/BuildNavMeshesBase.h"

#include <cmath>

#include "engine/graphics/MeshRenderer.h"

namespace vexa {

Vector3 BuildNavMeshesBase::Quantize(Vector3 v, Vector3 quant) {
    return {quant.X * std::floor(v.X / quant.X), quant.Y * std::floor(v.Y / quant.Y),
            quant.Z * std::floor(v.Z / quant.Z)};
}

// The drivers' map covers only the ground in this box. The centre is rounded, so that the box usually stays the same
// when the position moves a little.
Bounds BuildNavMeshesBase::QuantizedBounds(Vector3 position, Vector3 size) {
    const Vector3 center = Quantize(position, size * 0.1f);
    return {center - size / 2, center + size / 2};
}

NavMesh::Source BuildNavMeshesBase::CreateSource(const Object& object) {
    const auto* shown = object.Get<MeshRenderer>();
    if (!shown || !shown->GetMesh()) LogError(object.Name + " shows no road to map");
    return {shown ? shown->GetMesh() : nullptr, object.World()};
}

}  // namespace vexa
