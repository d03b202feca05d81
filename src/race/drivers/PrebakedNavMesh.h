#pragma once

#include "engine/shapes/NavMesh.h"
#include "race/drivers/Drv_AIWaypointsContainer.h"

namespace vexa {

// What a track template brings for its AI drivers: their routes, and a NavMesh on which they find their way. So
// nothing has to be worked out when a race begins.
class PrebakedNavMesh : public Component {
public:
    Ref<Object> SourceMeshForNavMesh;  // the object from whose mesh the NavMesh is made
    NavMesh::Baked NavMeshData;
    float AgentClimb = 20;              // metres that a driver may be above or below the NavMesh
    float AgentSlope = 90;              // degrees: the NavMesh leaves out steeper ground
    float AgentRadius = 0.05f;          // metres between the NavMesh's rim and a driver's way
    Vector3 Size{50000, 20000, 50000};  // metres that the NavMesh covers
    std::vector<Ref<Drv_AIWaypointsContainer>> WaypointContainers;  // the routes, given to the cars in turn

    bool HasNavMeshData() const { return !NavMeshData.Corners.empty(); }
    std::shared_ptr<const NavMesh> LoadNavMesh() const;
    // Works out NavMeshData from the source mesh, when a template is authored.
    NavMesh::Baked CreateNavMeshdata() const;

    static void Describe(auto& type) {
        using P = PrebakedNavMesh;
        type.Field("SourceMeshForNavMesh", &P::SourceMeshForNavMesh);
        type.Field("NavMeshData", &P::NavMeshData);
        type.Field("AgentClimb", &P::AgentClimb);
        type.Field("AgentSlope", &P::AgentSlope);
        type.Field("AgentRadius", &P::AgentRadius);
        type.Field("Size", &P::Size);
        type.Field("WaypointContainers", &P::WaypointContainers);
    }
};

}  // namespace vexa
