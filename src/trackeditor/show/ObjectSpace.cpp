#include "trackeditor/show/ObjectSpace.h"

#include <fmt/format.h>

#include "track/build/ObjectOnTrack.h"

namespace vexa {

static constexpr float SampleStep = 2;      // metres
static constexpr float LevelHeight = 0.1f;  // metres above the ground that still count as level

// Places on the road, such as `alpha` and the ends of an area, are fractions of its length.

// Widens a blocked area by the free road that `object` needs before and after its place. Then the object may stand at
// any place outside the area:
// - If it stands before the area, it needs free road after its place. So the area starts earlier by OccupyPathAfter.
// - If it stands behind the area, it needs free road before its place. So the area ends later by OccupyPathBefore.
// On a closed road, the start follows the end. But an area that reaches beyond the end doesn't go on at the start.
// There, only StateMoveTrackObject keeps objects apart.
static void AddBlockMargin(SplineArea& area, const ObjectOnTrack& object, float length) {
    if (!object.OccupyPath) return;
    area.StartAt -= object.OccupyPathAfter / length;
    area.EndAt += object.OccupyPathBefore / length;
}

static std::string FaultAt(const Spline& road, float alpha) {
    const SplineFrame frame = road.FrameAt(alpha);
    std::string fault;
    if (frame.Position.Y > LevelHeight) fault += fmt::format(" Elevated by {:g}", frame.Position.Y);
    if (frame.Twist != 0) fault += fmt::format(" Twisted by {:g}", frame.Twist);
    return fault;
}

std::vector<SplineArea> CreateAreas(const Track& track, const ObjectOnTrack& forObject) {
    std::vector<SplineArea> areas{SplineArea()};  // at first a single area, which is allowed
    const Spline* road = track.CenterLine();
    if (!road || road->Length() <= 0) return areas;
    const float length = road->Length();
    // A new area begins wherever the road stops being level, or is level again.
    for (int i = 0; static_cast<float>(i) * SampleStep < length; ++i) {
        const float alpha = static_cast<float>(i) * SampleStep / length;
        const std::string fault = FaultAt(*road, alpha);
        const AreaType type = fault.empty() ? AreaType::Allowed : AreaType::Blocked;
        if (type == areas.back().Type) continue;
        areas.back().EndAt = alpha;
        areas.push_back({type, alpha, alpha, fault});
    }
    areas.back().EndAt = 1;
    for (SplineArea& area : areas)
        if (area.Type == AreaType::Blocked) AddBlockMargin(area, forObject, length);

    for (const ObjectOnTrack* object : track.ObjectsOnTrack) {
        if (!object || !object->OccupyPath || object->Data().InstanceId == forObject.Data().InstanceId) continue;
        const std::string name = object->TypeId() + " " + object->Data().InstanceId;
        const float at = GetProperty(object->Data(), "positionDistance", -1.0f);
        if (at < 0) {
            LogError("No position distance on track object " + name);
            continue;
        }
        SplineArea area{AreaType::Blocked, (at - object->OccupyPathBefore) / length,
                        (at + object->OccupyPathAfter) / length, "Other object " + name};
        AddBlockMargin(area, forObject, length);
        areas.push_back(area);
    }
    return areas;
}

bool IsPositionOkAtAlpha(const std::vector<SplineArea>& areas, float alpha) {
    return std::ranges::none_of(areas, [&](const SplineArea& area) {
        return area.Type == AreaType::Blocked && area.StartAt < alpha && alpha < area.EndAt;
    });
}

}  // namespace vexa
