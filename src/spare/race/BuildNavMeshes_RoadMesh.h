#pragma once

#include "race/drivers/BuildNavMeshesBase.h"

namespace vexa {

// Finds the road of a track template by its name.
class BuildNavMeshes_RoadMesh : public BuildNavMeshesBase {
public:
    std::string StringInRoadMeshName = "road";  // in lower case; finds "Road", too

    // The first object whose name contains StringInRoadMeshName; empty when there is none.
    std::vector<NavMesh::Source> GetSources(Track& track) override;

    static void Describe(auto& type) {
        BuildNavMeshesBase::Describe(type);
        type.Field("StringInRoadMeshName", &BuildNavMeshes_RoadMesh::StringInRoadMeshName);
    }
};

}  // namespace vexa
