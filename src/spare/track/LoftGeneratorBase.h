#pragma once

#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/Track.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// For steps of a track's build that lay a road along its path, piece by piece. Each piece is a copy of a RoadLoft.
class LoftGeneratorBase : public GeneratorBase {
public:
    Ref<RoadLoft> LoftSource;
    // Each piece begins between these two points: 0 is the start of the path, and 1 is its end. The last piece may
    // reach beyond EndAlpha.
    float StartAlpha = 0, EndAlpha = 1;
    float StepLength = 30;  // metres of a piece

    void Execute(Track& track) override;  // throws, since each derived step must override it
    // Copies a loft with its layers.
    static RoadLoft& CloneLoft(const RoadLoft& source);
    // Lays the whole loft along the path, with all its layers, such as the road's surface and the kerbs.
    static void SetLayerPath(RoadLoft& loft, const Ref<SplineShape>& path) { loft.Path = path; }
    // Lays a copy of the loft along a part of `layerPath`. `start` and `length` are fractions of that path.
    static RoadLoft& CreateLoft(Track& track, const RoadLoft& source, const Ref<SplineShape>& layerPath, float start,
                                float length);
    // Lays pieces along the track's own path. Only the length of `path` is used, to work out how many pieces there are.
    std::vector<RoadLoft*> CreateLofts(Track& track, const RoadLoft& source, const SplineShape& path) const;

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LoftSource", &LoftGeneratorBase::LoftSource);
        type.Field("StartAlpha", &LoftGeneratorBase::StartAlpha);
        type.Field("EndAlpha", &LoftGeneratorBase::EndAlpha);
        type.Field("StepLength", &LoftGeneratorBase::StepLength);
    }
};

// Removes the object's loft, but not the road that it has built.
void DestroyLoftComponents(Object& object);

}  // namespace vexa
