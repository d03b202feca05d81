#include "spare/track/LoftGeneratorBase.h"

#include <algorithm>
#include <stdexcept>

#include "track/build/TrackBuilder.h"

namespace vexa {

void LoftGeneratorBase::Execute(Track&) { throw std::logic_error(Name() + " has no step of its own"); }

RoadLoft& LoftGeneratorBase::CloneLoft(const RoadLoft& source) {
    Object& copy = *Clone(source.Owner());
    copy.SetActive(true);
    return *copy.Get<RoadLoft>();
}

RoadLoft& LoftGeneratorBase::CreateLoft(Track& track, const RoadLoft& source, const Ref<SplineShape>& layerPath,
                                        float start, float length) {
    RoadLoft& loft = CloneLoft(source);
    SetLayerPath(loft, layerPath);
    loft.Start = start;
    loft.Length = length;
    loft.Owner().SetParent(track.RootObject);
    loft.Build(*track.TrackBuilder);
    return loft;
}

// The lofts lie along the track's own road. Of `path`, only the length is used.
std::vector<RoadLoft*> LoftGeneratorBase::CreateLofts(Track& track, const RoadLoft& source,
                                                      const SplineShape& path) const {
    const float length = path.Length();
    if (length <= StepLength || StepLength <= 0) {
        // This loft covers the whole road, whatever StartAlpha and EndAlpha are.
        Log("Create one loft");
        return {&CreateLoft(track, source, track.TrackPath, 0, 1)};
    }
    std::vector<RoadLoft*> lofts;
    const float step = StepLength / length;  // as a share of the road
    // The last loft may reach beyond EndAlpha, but not beyond the road's end.
    for (float start = StartAlpha; start < std::min(EndAlpha, 1.0f); start += step)
        lofts.push_back(&CreateLoft(track, source, track.TrackPath, start, std::min(step, 1 - start)));
    Log("Created " + std::to_string(lofts.size()) + " lofts with step alpha " + std::to_string(step));
    return lofts;
}

void DestroyLoftComponents(Object& object) {
    if (auto* loft = object.Get<RoadLoft>()) object.Remove(*loft);
}

}  // namespace vexa
