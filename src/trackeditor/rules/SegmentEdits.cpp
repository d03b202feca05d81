#include "trackeditor/rules/SegmentEdits.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "track/build/ObjectOnTrack.h"
#include "track/build/TrackBuilder.h"
#include "track/road/TrackPathGenerator2.h"
#include "trackeditor/rules/RoadRules.h"

// A road lies on a grid, and a segment is its piece in one cell. At its end, a segment has an elevation and a twist:
// how high the road lies, and to which side it is banked. The next segment goes on from there. A block is the look that
// a segment's road can have.
namespace vexa {

static const TrackPathGenerator2& BlocksOf(const Track& track) {
    return *track.TrackBuilder->Owner().GetInChildren<TrackPathGenerator2>(InactiveToo);
}

bool SegmentEdits::IsAllowed(const std::string& id, const Setup& setupSegment) const {
    TrackData tried = _track.Data;
    const auto segment = std::ranges::find(tried.TrackSegmentDatas, id, &TrackSegment::Id);
    if (segment == tried.TrackSegmentDatas.end()) return false;
    setupSegment(*segment);
    return RoadRules::IsGood(tried, BlocksOf(_track));
}

SegmentEdits::Ids SegmentEdits::Liftable(const Ids& ids, float amount) const {
    Ids liftable;
    for (const std::string& id : ids)
        if (IsAllowed(id, [&](TrackSegment& s) { s.SetEndElevation(s.EndElevation() + amount); }))
            liftable.push_back(id);
    return liftable;
}

bool SegmentEdits::ChangeElevationBy(const Ids& ids, float amount) const {
    bool isChanged = false;
    for (const std::string& id : ids) {
        // Each segment is checked right before its own change, as the changes before it may have made it impossible.
        const bool isLiftable = !Liftable({id}, amount).empty();
        if (!isLiftable) continue;
        TrackSegment& segment = *Find(id);
        segment.SetEndElevation(segment.EndElevation() + amount);
        isChanged = true;
    }
    return isChanged;
}

std::vector<float> SegmentEdits::GetAllowedTwists(const std::string& id, bool includeZero) const {
    std::vector<float> allowed;
    const TrackSegment* segment = Find(id);
    if (!segment) return allowed;
    for (const float twist : {-1.0f, 1.0f, 0.0f}) {
        if (twist == segment->EndTwist() || (twist == 0 && !includeZero)) continue;
        if (IsAllowed(id, [&](TrackSegment& s) { s.SetEndTwist(twist); })) allowed.push_back(twist);
    }
    return allowed;
}

bool SegmentEdits::SetTwist(const Ids& ids, float amount) const {
    const bool makesLevel = amount == 0;  // any other amount asks for a bank, to whichever side fits
    bool isChanged = false;
    for (const std::string& id : ids) {
        std::vector<float> allowed = GetAllowedTwists(id, makesLevel);
        if (makesLevel) std::erase_if(allowed, [](float twist) { return twist != 0; });
        if (allowed.empty()) continue;
        Find(id)->SetEndTwist(allowed.front());
        isChanged = true;
    }
    return isChanged;
}

SegmentEdits::Ids SegmentEdits::Deletable(const Ids& ids) const {
    Ids deletable;
    // A segment can be deleted only together with all segments after it, or else the road would get a gap. So the loop
    // goes backwards from the last segment of the road, and stops at a segment that isn't in `ids`.
    const auto& segments = _track.Data.TrackSegmentDatas;
    for (std::size_t count = segments.size(); count > RoadRules::FewestSegments; --count) {
        const std::string& last = segments[count - 1].Id;
        const bool isAskedFor = std::ranges::find(ids, last) != ids.end();
        if (!isAskedFor) break;
        deletable.push_back(last);
    }
    return deletable;
}

bool SegmentEdits::Delete(const Ids& ids) const {
    const std::size_t count = Deletable(ids).size();
    if (!count) return false;
    KeepObjectsInPlace(_track, [&] {
        for (std::size_t i = 0; i < count; ++i) RoadRules::Shorten(_track.Data);
    });
    return true;
}

std::vector<TrackBlockSource*> SegmentEdits::GetAvailableBlockSources(const std::string& id) const {
    const TrackSegment* segment = Find(id);
    if (!segment) return {};
    std::string shape;
    std::vector<TrackBlockSource*> sources =
        BlocksOf(_track).GetTrackBlockSources(*segment, segment->NextSegment, segment->PrevSegment, &shape);
    if (sources.empty()) LogError("Target segment not ok; No matched block for " + shape);
    const bool isCrossing = RoadRules::SegmentsAt(_track.Data, segment->GridPosition).size() > 1;
    std::erase_if(sources, [&](const TrackBlockSource* source) {
        const bool standsThereNow = source->TypeId == segment->BlockTypeId();
        // Where the road crosses itself, a block that rises would hit the road above.
        const bool hitsRoadAbove = isCrossing && source->ShapeInfo()->Elevation > 0;
        return standsThereNow || hitsRoadAbove;
    });
    return sources;
}

std::string SegmentEdits::NextElement(const std::string& element) {
    // "none" stands at both ends: it comes before "ice", and after "mud".
    static constexpr std::string_view Cycle[] = {"none", "ice", "oil", "mud", "none"};
    const auto found = std::ranges::find(Cycle, element);
    const bool isKnown = found != std::end(Cycle);
    return isKnown ? std::string(*(found + 1)) : "";
}

bool SegmentEdits::SetElement(const Ids& ids, const std::string& element) const {
    for (const std::string& id : ids) SetProperty(*Find(id), "element", element);
    return !ids.empty();
}

bool SegmentEdits::SetElementSide(const Ids& ids, int side) const {
    for (const std::string& id : ids) SetProperty(*Find(id), "elementSide", side);
    return !ids.empty();
}

bool SegmentEdits::SetClosed(bool closed) const {
    if (_track.Closed() == closed) return false;
    KeepObjectsInPlace(_track, [&] { _track.SetClosed(closed); });
    return true;
}

// Returns points along the middle of the road. The road enters each cell in the middle of one edge, runs through the
// cell in a bow, and leaves it in the middle of another edge. Only an open road begins and ends in the middle of a
// cell.
static std::vector<Vector3> PointsOfRoad(const Track& track) {
    constexpr int Steps = 6;  // in each cell
    const auto& segments = track.Data.TrackSegmentDatas;
    const std::size_t count = segments.size();
    std::vector<Vector3> points;
    for (std::size_t i = 0; i < count; ++i) {
        const bool hasBefore = track.Closed() || i > 0, hasNext = track.Closed() || i + 1 < count;
        const Vector3 middle = segments[i].GridPosition;  // in metres
        const Vector3 before = hasBefore ? segments[(i + count - 1) % count].GridPosition : middle;
        const Vector3 next = hasNext ? segments[(i + 1) % count].GridPosition : middle;
        const Vector3 from = (before + middle) / 2, to = (middle + next) / 2;
        for (int step = 0; step <= Steps; ++step) {
            const float t = static_cast<float>(step) / Steps;
            points.push_back(Lerp(Lerp(from, middle, t), Lerp(middle, to, t), t));
        }
    }
    return points;
}

// Takes away things on the land that would stand on the road, or too close to it.
static void ClearRoad(Track& track) {
    const std::vector<Vector3> road = PointsOfRoad(track);
    std::map<std::string, float> reaches;  // by the objects' ids: metres from their middle to their edge
    for (const ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) reaches[object->Data().InstanceId] = object->Reach();
    std::erase_if(track.Data.TrackObjects, [&](const ObjectOnTrackData& object) {
        const bool standsOnLand = object.ObjectSnapMode == ObjectSnapMode::SnapToGrid;
        if (!standsOnLand) return false;
        const float needed = ObjectOnTrack::LeastFromRoad(reaches[object.InstanceId]);
        const Vector3 at = object.Position;
        return std::ranges::any_of(road,
                                   [&](Vector3 point) { return std::hypot(point.X - at.X, point.Z - at.Z) < needed; });
    });
}

// Metres from the road's start to its second segment.
static float LengthOfFirstSegment(const Track& track) {
    const Spline* center = track.CenterLine();
    return center ? center->StartOf(1) * center->Length() : 0;
}

// The place of an object on the road is kept as its distance from the road's start. An open road starts in the middle
// of its first cell, a closed one at the cell's edge. So when a road is closed or opened, all distances change by as
// much as the length of the first segment does. When a road gets shorter at its end, the distances stay the same, but
// objects may have lost their piece of road.
void KeepObjectsInPlace(Track& track, const std::function<void()>& change) {
    const float firstBefore = LengthOfFirstSegment(track);
    const bool wasClosed = track.Closed();
    const std::size_t count = track.TrackSegments().size();
    change();
    ClearRoad(track);
    const bool hasOnlyGrown = track.Closed() == wasClosed && track.TrackSegments().size() >= count;
    if (hasOnlyGrown) return;  // a road grows at its end, so the distances from its start are still right

    track.TrackDataChanged();  // builds the new road, so that it can be measured
    const float shift = LengthOfFirstSegment(track) - firstBefore, length = track.TrackPath->Length();
    std::erase_if(track.Data.TrackObjects, [&](ObjectOnTrackData& object) {
        const bool standsOnRoad = object.ObjectSnapMode == ObjectSnapMode::SnapBySplineDistance;
        if (!standsOnRoad) return false;
        float distance = GetProperty(object, "positionDistance", 0.0f) + shift;
        constexpr float Rounding = 0.1f;  // metres
        const bool hasLostItsRoad = distance < -Rounding || distance > length + Rounding;
        if (!hasLostItsRoad) distance = std::clamp(distance, 0.0f, length);  // takes back a rounding error
        SetProperty(object, "positionDistance", distance);
        SetProperty(object, "positionAlpha", distance / length);
        return hasLostItsRoad && !object.IsGoal();  // no track can do without its finish line
    });
}

}  // namespace vexa
