#pragma once

#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/Track.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Builds the road of a track that was drawn as a free curve. Each segment of such a track is a knot of the curve. First
// come the centre line and a line on each side of it, then the road itself.
class DynamicPathGenerator : public GeneratorBase {
public:
    Ref<RoadLoft> LoftSource;  // how the road looks; without it only the lines are made
    float FlattenStep = 5;     // metres between two points of GetPoints
    float Offset = 10;         // metres from one side line to the other
    // Gives the curves new knots, one at every third point of GetPoints. The road then no longer leans in its bends.
    bool FlattenSplines = true;

    void Execute(Track& track) override;
    void FlattenSpline(Spline& spline) const;
    std::vector<Vector3> GetPoints(const Spline& spline) const;  // points on the curve, at even distances

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LoftSource", &DynamicPathGenerator::LoftSource);
        type.Field("FlattenStep", &DynamicPathGenerator::FlattenStep);
        type.Field("Offset", &DynamicPathGenerator::Offset);
        type.Field("FlattenSplines", &DynamicPathGenerator::FlattenSplines);
    }
};

}  // namespace vexa
