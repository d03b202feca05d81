/*
 * Marks the blocked stretches of a road with red bands and keeps the areas behind them, so that
 * IsPositionOkAtAlpha judges by the same data that the player sees.
 */
#include "trackeditor/states/TrackSplineVisualizer.h"

#include "engine/base/Palette.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<TrackSplineVisualizer> registered("TrackSplineVisualizer");

void TrackSplineVisualizer::Initialize(StateEditTrack& stateEditTrack, const ObjectOnTrack& forObject) {
    // Clears the bands of the previous call, which would otherwise stay on the road beside the new
    // ones.
    DestroyCreatedLoftObjects();
    const Track& track = *stateEditTrack.Track();
    _areas = CreateAreas(track, forObject);
    for (const SplineArea& area : _areas) {
        if (area.Type != AreaType::Blocked) continue;
        // An area may reach beyond the road's ends.
        const float start = std::max(area.StartAt, 0.0f), end = std::min(area.EndAt, 1.0f);
        // Band takes a start and a length, not an end: an area from -0.1 to 0.2 becomes start 0
        // and length 0.2.
        auto band = EditorShapes::Band(*track.CenterLine(), start, end - start, Palette::Get("red/55"));
        _bands.push_back(&EditorShapes::Show(std::move(band), "Blocked", Owner()));
    }
}

void TrackSplineVisualizer::DestroyCreatedLoftObjects() {
    for (Object* band : _bands)
        if (band) band->Destroy();
    _bands.clear();
}

}  // namespace vexa
