#include "spare/track/LoftGeneratorBase.h"

#include <stdexcept>

#include "track/road/TrackLoftGenerator.h"

namespace vexa {

void LoftGeneratorBase::Execute(Track&) { throw std::logic_error(Name() + " has no step of its own"); }

RoadLoft& LoftGeneratorBase::CreateLoft(Track& track, const RoadLoft& source, float start, float length) {
    return TrackLoftGenerator::LoftRoad(track, source, start, length, {}, 0);
}

std::vector<RoadLoft*> LoftGeneratorBase::CreateLofts(Track& track, const RoadLoft& source,
                                                      const SplineShape& path) const {
    const float length = path.Length();
    if (length <= StepLength || StepLength <= 0) {
        Log("Create one loft");
        return {&CreateLoft(track, source, 0, 1)};
    }
    std::vector<RoadLoft*> lofts;
    float step = StepLength / length;
    for (float start = StartAlpha; start < EndAlpha; start += step) {
        if (start + step > 1) step = 1 - start;
        if (step <= 0) break;
        lofts.push_back(&CreateLoft(track, source, start, step));
    }
    Log("Created " + std::to_string(lofts.size()) + " lofts with step alpha " + std::to_string(step));
    return lofts;
}

void DestroyLoftComponents(Object& object) {
    if (auto* loft = object.Get<RoadLoft>()) object.Remove(*loft);
}

}  // namespace vexa
