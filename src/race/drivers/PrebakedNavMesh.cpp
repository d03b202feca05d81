#include "race/drivers/PrebakedNavMesh.h"

#include "race/drivers/BuildNavMeshesBase.h"

namespace vexa {

static RegisterComponent<PrebakedNavMesh> registered("PrebakedNavMesh");

std::shared_ptr<const NavMesh> PrebakedNavMesh::LoadNavMesh() const {
    return NavMesh::Load(NavMeshData, {AgentClimb, AgentSlope, AgentRadius});
}

// For NavMeshData, when a template is authored.
NavMesh::Baked PrebakedNavMesh::CreateNavMeshdata() const {
    const Bounds bounds = BuildNavMeshesBase::QuantizedBounds(SourceMeshForNavMesh->Position(), Size);
    const auto source = BuildNavMeshesBase::CreateSource(*SourceMeshForNavMesh);
    return NavMesh::Build({source}, bounds, {AgentClimb, AgentSlope, AgentRadius})->Bake();
}

}  // namespace vexa
