#pragma once

#include "engine/shapes/NavMesh.h"
#include "race/drivers/Drv_AIWaypointsContainer.h"

namespace vexa {

// What a track template brings for its AI drivers, so that nothing is worked out when a race begins.
class PrebakedNavMesh : public Component {
public:
    Ref<Object> SourceMeshForNavMesh;  // the object whose mesh the map is made from
    NavMesh::Baked NavMeshData;
    float AgentClimb = 20;              // metres that a driver may be above or below the map
    float AgentSlope = 90;              // degrees: the map leaves out steeper ground
    float AgentRadius = 0.05f;          // metres that ways keep from the map's rim
    Vector3 Size{50000, 20000, 50000};  // metres that the map covers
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
