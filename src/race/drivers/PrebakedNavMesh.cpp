#include "race/drivers/PrebakedNavMesh.h"

#include "race/drivers/BuildNavMeshesBase.h"

namespace vexa {

static RegisterComponent<PrebakedNavMesh> registered("PrebakedNavMesh");

std::shared_ptr<const NavMesh> PrebakedNavMesh::LoadNavMesh() const {
    return NavMesh::Load(NavMeshData, {AgentClimb, AgentSlope, AgentRadius});
}

// Works out NavMeshData for a new track template. Races only load the finished map.
NavMesh::Baked PrebakedNavMesh::CreateNavMeshdata() const {
    const Bounds bounds = BuildNavMeshesBase::QuantizedBounds(SourceMeshForNavMesh->Position(), Size);
    const auto source = BuildNavMeshesBase::CreateSource(*SourceMeshForNavMesh);
    return NavMesh::Build({source}, bounds, {AgentClimb, AgentSlope, AgentRadius})->Bake();
}

}  // namespace vexa
