#include "track/build/TrackCheck.h"

#include <optional>

#include "engine/base/Files.h"

namespace vexa {

namespace {

constexpr std::size_t MostSegments = 4000;
constexpr std::size_t MostObjects = 2000;
constexpr float FarthestPoint = 30000;     // metres from the origin
constexpr float LeastBridgeHeight = 4.5f;  // metres; a lower bridge would touch the road below it
constexpr float ShortestSegment = 0.5f;    // metres

bool IsSane(Vector3 v) {
    return std::isfinite(v.X) && std::isfinite(v.Y) && std::isfinite(v.Z) && std::abs(v.X) < FarthestPoint &&
           std::abs(v.Y) < FarthestPoint && std::abs(v.Z) < FarthestPoint;
}

void DropBrokenNumbers(IHasDataProperties& record, std::initializer_list<const char*> keys, const std::string& where) {
    for (const char* key : keys) {
        try {
            if (std::isfinite(GetProperty(record, key, 0.0f))) continue;
        } catch (const std::exception&) {
        }
        LogWarning(where + ": \"" + key + "\" is no number and was dropped");
        RemoveProperty(record, key);
    }
}

// Finds a place where the road crosses itself without a bridge. Where there is a bridge, one stretch of road lies at
// least LeastBridgeHeight above the other.
std::optional<Vector3> FindCrossing(const std::vector<TrackSegment>& segments, bool closed) {
    const std::size_t stretches = segments.size() - (closed ? 0 : 1);
    // The middle of a segment's cell lies halfway between the heights at which the road enters and leaves it.
    const auto point = [&](std::size_t i) -> Vector3 {
        const TrackSegment& segment = segments[i % segments.size()];
        const float before = i > 0 || closed ? segments[(i + segments.size() - 1) % segments.size()].EndElevation() : 0;
        return Vector3(segment.GridPosition) + Vector3::Up * ((before + segment.EndElevation()) / 2);
    };
    for (std::size_t i = 0; i < stretches; ++i) {
        const Vector3 a = point(i), b = point(i + 1);
        for (std::size_t k = i + 2; k < stretches; ++k) {
            const bool areNeighbours = closed && i == 0 && k + 1 == stretches;
            if (areNeighbours) continue;
            const Vector3 c = point(k), d = point(k + 1);
            if (std::max(a.X, b.X) < std::min(c.X, d.X) || std::max(c.X, d.X) < std::min(a.X, b.X)) continue;
            // Seen from above, the stretches from a to b and from c to d cross where a + u * s equals c + v * t.
            const Vector3 u = b - a, v = d - c, w = c - a;
            const float area = u.X * v.Z - u.Z * v.X;
            if (std::abs(area) < 1e-6f) continue;  // parallel
            const float s = (w.X * v.Z - w.Z * v.X) / area, t = (w.X * u.Z - w.Z * u.X) / area;
            if (s < 0 || s > 1 || t < 0 || t > 1) continue;
            if (std::abs((a + u * s).Y - (c + v * t).Y) < LeastBridgeHeight) return a + u * s;
        }
    }
    return {};
}

// Gives a segment new handles, which bend the road at its point. They lie on both sides of the point, in the direction
// from the neighbour before to the neighbour after. Each is a third as far away as the neighbour on its side.
void MakeHandles(TrackData& track, std::size_t i) {
    auto& segments = track.TrackSegmentDatas;
    const std::size_t last = segments.size() - 1;
    const Vector3 here = segments[i].GridPosition;
    // The two ends of a closed road are neighbours. At the end of an open road, the point stands in for its missing
    // neighbour.
    const Vector3 beforeFirst = track.IsClosed ? segments[last].GridPosition : here;
    const Vector3 afterLast = track.IsClosed ? segments[0].GridPosition : here;
    const Vector3 before = i > 0 ? segments[i - 1].GridPosition : beforeFirst;
    const Vector3 after = i < last ? segments[i + 1].GridPosition : afterLast;
    const Vector3 along = Normalized(after - before);
    segments[i].InVec = here - along * (Distance(before, here) / 3);
    segments[i].OutVec = here + along * (Distance(after, here) / 3);
}

void DropLostObjects(TrackData& track, const std::string& where) {
    const std::size_t dropped = std::erase_if(track.TrackObjects, [](const ObjectOnTrackData& object) {
        const bool hasRotation = Length(object.Rotation * Vector3::Up) < 1e3f;  // false when a number is broken
        return !IsSane(object.Position) || !hasRotation;
    });
    if (dropped) LogWarning(where + ": " + std::to_string(dropped) + " objects lie nowhere and were dropped");
}

void DropRepeatedPoints(TrackData& track, const std::string& where) {
    auto& segments = track.TrackSegmentDatas;
    const auto repeats = [&](const TrackSegment& a, const TrackSegment& b) {
        return Distance<Vector3>(a.GridPosition, b.GridPosition) < ShortestSegment;
    };
    const std::size_t before = segments.size();
    segments.erase(std::unique(segments.begin(), segments.end(), repeats), segments.end());
    while (track.IsClosed && segments.size() > 1 && repeats(segments.front(), segments.back())) segments.pop_back();
    if (segments.size() != before)
        LogWarning(where + ": " + std::to_string(before - segments.size()) + " segments without length were dropped");
}

void MendHandles(TrackData& track, const std::string& where) {
    constexpr float Longest = 1000;  // metres
    for (std::size_t i = 0; i < track.TrackSegmentDatas.size(); ++i) {
        const TrackSegment& segment = track.TrackSegmentDatas[i];
        const auto isNear = [&](Vector3 handle) {
            return IsSane(handle) && Distance<Vector3>(handle, segment.GridPosition) < Longest;
        };
        if (isNear(segment.InVec) && isNear(segment.OutVec)) continue;
        LogWarning(where + ": segment " + std::to_string(i + 1) + " got new handles");
        MakeHandles(track, i);
    }
}

}  // namespace

bool IsSplineTrack(const TrackData& track) {
    return std::ranges::any_of(track.TrackSegmentDatas, [](const TrackSegment& segment) {
        return segment.InVec != Vector3{} || segment.OutVec != Vector3{};
    });
}

bool CheckTrackData(TrackData& track, ObjectMode mode) {
    const std::string where = "Track \"" + track.TrackName + "\"";
    const auto refuse = [&](const std::string& why) {
        LogError(where + " can't be built: " + why);
        return false;
    };
    auto& segments = track.TrackSegmentDatas;
    if (!Files::IsSafeName(track.Id)) return refuse("its id is no plain name");
    const bool isMadeByHand = !track.PrefabId().empty() || !track.TrackPrefab.Name.empty();
    if (segments.empty() && isMadeByHand) return true;
    if (segments.size() > MostSegments) return refuse("it has " + std::to_string(segments.size()) + " segments");
    if (track.TrackObjects.size() > MostObjects)
        return refuse("it has " + std::to_string(track.TrackObjects.size()) + " objects");

    DropBrokenNumbers(track, {"roadWidth"}, where);
    const bool isSpline = IsSplineTrack(track);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        if (!IsSane(segments[i].GridPosition)) return refuse("segment " + std::to_string(i + 1) + " lies nowhere");
        DropBrokenNumbers(segments[i], {"endTwist", "endElevation"}, where + ", segment " + std::to_string(i + 1));
    }
    for (ObjectOnTrackData& object : track.TrackObjects)
        DropBrokenNumbers(object, {"positionDistance", "positionAlpha"}, where + ", object " + object.TypeId);
    DropLostObjects(track, where);
    DropRepeatedPoints(track, where);

    if (mode == ObjectMode::Edit) return true;  // in the editor, a road may still be unfinished
    if (segments.size() < (track.IsClosed ? 3u : 2u)) return refuse("its road has no length");
    if (isSpline) MendHandles(track, where);
    if (const std::optional<Vector3> crossing = FindCrossing(segments, track.IsClosed))
        return refuse("its road crosses itself near (" + std::to_string(static_cast<int>(crossing->X)) + ", " +
                      std::to_string(static_cast<int>(crossing->Z)) + ") without a bridge");
    return true;
}

}  // namespace vexa
