#pragma once

#include "engine/shapes/NavMesh.h"
#include "track/build/GeneratorBase.h"

namespace vexa {

// One of the last steps in building a track. Makes a map of its road for AI drivers, and the routes that they follow.
class PrepareForAIGenerator : public GeneratorBase {
public:
    float WaypointInterval = 15;  // metres
    float Margin = 1.6f;          // metres that drivers mean to keep from the road's edge
    // Metres to the right of the centre, one route for each: drivers with different lines fight better.
    std::vector<float> Lines = {0};

    void Execute(Track& track) override;
    bool IsForEditor() const override { return false; }
    void BuildNavMesh(Track& track);
    void CreateWaypoints(Track& track);
    std::vector<NavMesh::Source> GetSources(Track& track) const;  // the road's surface, of which the map is made

    void OnDestroyed() override;

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("WaypointInterval", &PrepareForAIGenerator::WaypointInterval);
        type.Field("Margin", &PrepareForAIGenerator::Margin);
        type.Field("Lines", &PrepareForAIGenerator::Lines);
    }

private:
    std::shared_ptr<const NavMesh> _navMesh;
};

}  // namespace vexa
