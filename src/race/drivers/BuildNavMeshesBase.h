#pragma once

#include "engine/shapes/NavMesh.h"
#include "track/build/GeneratorBase.h"

namespace vexa {

// Base of the steps that make the map for AI drivers on a track that was modelled by hand.
class BuildNavMeshesBase : public GeneratorBase {
public:
    float AgentClimb = 20;        // metres that a driver may be above or below the map
    float AgentSlope = 90;        // degrees: the map leaves out steeper ground
    Vector3 Size{500, 200, 500};  // metres that the map covers

    void Execute(Track& track) override { BuildNavMesh(track); }
    void MeetCars(Track& track) override { BuildNavMesh(track); }
    // The first call, before there are cars, only hides the strip of road from which the map is made. The second call
    // gives the cars' drivers their map and routes.
    virtual void BuildNavMesh(Track&) {}
    virtual std::vector<NavMesh::Source> GetSources(Track&) { return {}; }

    // Rounds each coordinate down to a multiple of the same coordinate of `quant`.
    static Vector3 Quantize(Vector3 v, Vector3 quant);
    // A box of that size around the position. Each coordinate of its centre is rounded down to a multiple of a tenth of
    // the size.
    static Bounds QuantizedBounds(Vector3 position, Vector3 size);
    // The mesh that the object shows, and where it lies. When it shows none, the mesh is null and the log says so.
    static NavMesh::Source CreateSource(const Object& object);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("AgentClimb", &BuildNavMeshesBase::AgentClimb);
        type.Field("AgentSlope", &BuildNavMeshesBase::AgentSlope);
        type.Field("Size", &BuildNavMeshesBase::Size);
    }
};

}  // namespace vexa
