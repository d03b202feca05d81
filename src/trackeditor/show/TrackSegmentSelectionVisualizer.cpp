#include "trackeditor/show/TrackSegmentSelectionVisualizer.h"

#include "engine/base/Palette.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<TrackSegmentSelectionVisualizer> registered("TrackSegmentSelectionVisualizer");

std::vector<TrackSegmentSelectionVisualizer::Segments> TrackSegmentSelectionVisualizer::GetSegmentGroups(
    const Segments& segments) {
    std::vector<Segments> groups;
    for (const TrackSegment* segment : segments) {
        if (groups.empty() || segment->PrevSegment != groups.back().back()) groups.emplace_back();
        groups.back().push_back(segment);
    }
    return groups;
}

void TrackSegmentSelectionVisualizer::SetSelectedTrackSegments(Track& track, const Segments& segments) {
    Clear();
    const Spline* road = track.CenterLine();
    if (!road) return;
    for (const Segments& group : GetSegmentGroups(segments)) {
        if (!group.front()->StartKnot || !group.back()->EndKnot) continue;
        // Where the group begins and ends, as shares of the whole road.
        const float groupStart = road->Nearest(group.front()->StartKnot->Position).Fraction;
        const float groupEnd = road->Nearest(group.back()->EndKnot->Position).Fraction;
        // On a closed road, a group may lead over the place where the road begins. There the share falls from 1 to 0.
        const bool leadsOverRoadStart = groupEnd <= groupStart;
        const float length = groupEnd - groupStart + (leadsOverRoadStart ? 1 : 0);
        auto band = EditorShapes::Band(*road, groupStart, length, Palette::Get("accent/62"));  // 62 % opaque
        _bands.push_back(&EditorShapes::Show(std::move(band), "Selected", Owner()));
    }
}

void TrackSegmentSelectionVisualizer::Clear() {
    for (Object* band : _bands)
        if (band) band->Destroy();
    _bands.clear();
}

}  // namespace vexa
