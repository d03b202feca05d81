/*
 * Builds a track record from a drawn curve. UpdateData starts from the shipped template, if one is
 * named and found, and replaces its segments with one for each knot; WriteLevel then turns the
 * result into text.
 */
#include "spare/track/LevelInScene.h"

#include <stdexcept>

#include "track/records/LoadTrack.h"

namespace vexa {

void LevelInScene::UpdateData() {
    Data = TrackData();
    if (!DataTemplate.empty())
        if (const auto record = ReadShippedTrack(DataTemplate)) Data = *record;
    const SplineShape* path = nullptr;
    for (const SplineShape* shape : World::Instance().FindAll<SplineShape>())
        if (!path && shape->Owner().Name == "Track Path") path = shape;
    // By now Data has been reset, so after this exception it holds the template or an empty
    // record, not the previous result.
    if (!path || path->Splines.empty()) throw std::runtime_error("The scene has no \"Track Path\" with a curve");

    const Spline& spline = path->Splines.front();
    Data.TrackSegmentDatas.clear();
    for (const auto& knot : spline.Knots) {
        TrackSegment& segment = Data.TrackSegmentDatas.emplace_back();
        segment.GridPosition = knot->Position;
        segment.InVec = knot->InHandle;
        segment.OutVec = knot->OutHandle;
        segment.SetEndTwist(knot->Twist);
    }
    Data.IsClosed = spline.Closed;
}

std::string LevelInScene::WriteLevel() {
    UpdateData();
    return WriteTrackData(Data);
}

static RegisterComponent<LevelInScene> registered("LevelInScene");

}  // namespace vexa
