#include "trackeditor/rules/SegmentEdits.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "track/build/ObjectOnTrack.h"
#include "track/build/TrackBuilder.h"
#include "track/road/TrackPathGenerator2.h"
#include "trackeditor/rules/RoadRules.h"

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
        // Asked anew for each segment: those that were changed just before may forbid it.
        if (Liftable({id}, amount).empty()) continue;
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
        const std::vector<float> allowed = GetAllowedTwists(id, makesLevel);
        const bool isAllowed = makesLevel ? std::ranges::count(allowed, 0.0f) > 0 : !allowed.empty();
        if (!isAllowed) continue;
        Find(id)->SetEndTwist(makesLevel ? 0 : allowed.front());
        isChanged = true;
    }
    return isChanged;
}

SegmentEdits::Ids SegmentEdits::Deletable(const Ids& ids) const {
    Ids deletable;
    const auto& segments = _track.Data.TrackSegmentDatas;
    for (std::size_t i = segments.size(); i-- > RoadRules::FewestSegments;) {
        if (std::ranges::find(ids, segments[i].Id) == ids.end()) break;  // else the road would get a gap
        deletable.push_back(segments[i].Id);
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
    // Leaves out the block that stands there now, and raised ones where another road crosses: they would hit it.
    std::erase_if(sources, [&](const TrackBlockSource* source) {
        return source->TypeId == segment->BlockTypeId() || (isCrossing && source->ShapeInfo()->Elevation > 0);
    });
    return sources;
}

std::string SegmentEdits::NextElement(const std::string& element) {
    static constexpr std::string_view Cycle[] = {"none", "ice", "oil", "mud", "none"};
    const auto found = std::ranges::find(Cycle, element);
    return found == std::end(Cycle) ? "" : std::string(*(found + 1));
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

// Where the road runs: each cell is crossed in a bow from edge to edge.
static std::vector<Vector3> PointsOfRoad(const Track& track) {
    constexpr int Steps = 6;
    const auto& segments = track.Data.TrackSegmentDatas;
    const std::size_t count = segments.size();
    std::vector<Vector3> points;
    for (std::size_t i = 0; i < count; ++i) {
        const bool hasBefore = track.Closed() || i > 0, hasNext = track.Closed() || i + 1 < count;
        const Vector3 middle = segments[i].GridPosition;
        const Vector3 before = segments[hasBefore ? (i + count - 1) % count : i].GridPosition;
        const Vector3 next = segments[hasNext ? (i + 1) % count : i].GridPosition;
        const Vector3 from = (before + middle) / 2, to = (middle + next) / 2;
        for (int step = 0; step <= Steps; ++step) {
            const float t = static_cast<float>(step) / Steps;
            points.push_back(Lerp(Lerp(from, middle, t), Lerp(middle, to, t), t));
        }
    }
    return points;
}

// Takes away things beside the old road that would stand on the changed one.
static void ClearRoad(Track& track) {
    constexpr float Clearance = 15, HalfRoad = 9;  // metres from the middle of the road
    const std::vector<Vector3> road = PointsOfRoad(track);
    std::map<std::string, float> reaches;
    for (const ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) reaches[object->Data().InstanceId] = object->Reach();
    std::erase_if(track.Data.TrackObjects, [&](const ObjectOnTrackData& object) {
        if (object.ObjectSnapMode != ObjectSnapMode::SnapToGrid) return false;
        const float needed = std::max(Clearance, HalfRoad + reaches[object.InstanceId]);
        const Vector3 at = object.Position;
        return std::ranges::any_of(road,
                                   [&](Vector3 point) { return std::hypot(point.X - at.X, point.Z - at.Z) < needed; });
    });
}

void KeepObjectsInPlace(Track& track, const std::function<void()>& change) {
    // Metres from the road's start to its second segment. A closed road starts at the edge of its first cell, an open
    // one in the middle: what stands on the road moves on by as much as this length grows.
    const auto lengthOfFirst = [&] {
        const Spline* center = track.CenterLine();
        return center ? center->StartOf(1) * center->Length() : 0;
    };
    const float before = lengthOfFirst();
    const bool wasClosed = track.Closed();
    const std::size_t count = track.TrackSegments().size();
    change();
    ClearRoad(track);
    const bool hasOnlyGrown = track.Closed() == wasClosed && track.TrackSegments().size() >= count;
    if (hasOnlyGrown) return;  // at its end, where nothing stands yet
    track.TrackDataChanged();  // makes the new road, which is measured now
    const float shift = lengthOfFirst() - before, length = track.TrackPath->Length();
    std::erase_if(track.Data.TrackObjects, [&](ObjectOnTrackData& object) {
        if (object.ObjectSnapMode != ObjectSnapMode::SnapBySplineDistance) return false;
        const float distance = GetProperty(object, "positionDistance", 0.0f) + shift;
        SetProperty(object, "positionDistance", distance);
        SetProperty(object, "positionAlpha", distance / length);
        return distance > length && !object.IsGoal();
    });
}

}  // namespace vexa
