#include "trackeditor/rules/SegmentConstraints.h"

#include <algorithm>
#include <cmath>

#include "core/values/DebugDraw.h"
#include "track/build/SegmentInfo.h"
#include "track/build/TrackBuilder.h"
#include "track/road/TrackPathGenerator2.h"
#include "trackeditor/rules/RoadRules.h"

namespace vexa {

static RegisterComponent<SegmentConstraints> registered("SegmentConstraints");

using enum SegmentDirections;

static bool IsOneOf(SegmentDirections way, std::initializer_list<SegmentDirections> ways) {
    return std::ranges::find(ways, way) != ways.end();
}

// By which sides of its cell the road comes in and goes out, as one value.
static SegmentDirections SidesOf(const TrackSegment& segment) {
    return static_cast<SegmentDirections>(static_cast<int>(segment.FromDirection) |
                                          static_cast<int>(segment.ToDirection));
}

static constexpr auto Horizontal = static_cast<SegmentDirections>(static_cast<int>(Left) | static_cast<int>(Right));
static constexpr auto Vertical = static_cast<SegmentDirections>(static_cast<int>(Up) | static_cast<int>(Down));

bool SegmentConstraints::Answer(bool isValid, std::string reason) {
    _debugMessages.push_back(std::move(reason));
    return isValid;
}

bool SegmentConstraints::BridgeOk(const TrackSegment& toSegment) {
    return toSegment.EndElevation() == 0 && toSegment.StartElevation() == 0;
}

std::vector<Vector3> SegmentConstraints::IntersectSpline(const Track& track, Vector3 startPoint,
                                                         Vector3 endPoint) const {
    std::vector<Vector3> found;
    const auto& segments = track.Data.TrackSegmentDatas;
    // The road is a row of lines, each from one segment to the next. The new step leads from startPoint to endPoint. It
    // may touch the last line, which ends at startPoint. It may also touch the first line: a step that closes the road
    // ends where that line begins. So these two lines are left out.
    for (std::size_t i = 2; i + 1 < segments.size(); ++i) {
        const Vector3 a = segments[i - 1].GridPosition, b = segments[i].GridPosition;
        // Drawn on without end, the step and the line meet at startPoint + u * s, which is the same point as a + v * t.
        // They really cross there if both s and t are from 0 to 1.
        const Vector3 u = endPoint - startPoint, v = b - a, w = a - startPoint;
        const float area = u.X * v.Z - u.Z * v.X;
        const bool areParallel = std::abs(area) < 1e-6f;
        if (areParallel) continue;
        const float s = (w.X * v.Z - w.Z * v.X) / area, t = (w.X * u.Z - w.Z * u.X) / area;
        if (s < 0 || s > 1 || t < 0 || t > 1) continue;
        found.push_back(startPoint + u * s);
        constexpr int DiagonalCross = 0;
        DebugDraw::DrawCross(found.back(), Color::Hex("#00FFFF"), /*crossSize=*/3, DiagonalCross);
    }
    return found;
}

bool SegmentConstraints::IsAddNodeValid(Track& track, const GridNode* fromNode, const GridNode* toNode) {
    _debugMessages.clear();
    if (!fromNode) return Answer(false, "fromNode is null");
    if (!toNode) return Answer(false, "toNode is null");
    if (fromNode == toNode) return Answer(false, "fromNode is same as toNode");
    DebugDraw::DrawLine(fromNode->Position, toNode->Position, Color::Hex("#FFFF00"));

    auto& segments = track.TrackSegments();
    const Vector3 from = fromNode->Position, to = toNode->Position;
    const std::vector<std::size_t> fromSegments = RoadRules::SegmentsAt(track.Data, from);
    const std::vector<std::size_t> toSegments = RoadRules::SegmentsAt(track.Data, to);
    if (fromSegments.empty()) return Answer(false, "No from segments");
    const TrackSegment& last = segments[fromSegments.back()];  // the new step goes on from this segment
    if (debug) std::ranges::copy(SegmentInfoInfo(track, &last, "From"), std::back_inserter(_debugMessages));

    // No segment comes before the first one. So every step from there counts as straight on.
    const Vector3 before = last.PrevSegment ? Vector3(last.PrevSegment->GridPosition) : from - (to - from);
    const int degrees = static_cast<int>(std::nearbyint(SignedAngle(from - before, to - from, Vector3::Up)));
    const float angle = static_cast<float>(std::abs(TrackPathGenerator2::RoundOff(degrees)));
    const std::string shown = std::to_string(static_cast<int>(angle)) + " deg";
    if (!AllowedAngles.empty() && std::ranges::find(AllowedAngles, angle) == AllowedAngles.end())
        return Answer(false, "Angle not in allowed angles: " + shown);
    if (angle > MaxAngle)
        return Answer(false, "Angle too steep: " + shown + " (Max " + std::to_string(static_cast<int>(MaxAngle)) + ")");
    if (track.Closed()) return Answer(false, "Track is closed. No nodes can be added");

    const SegmentDirections way = DirectionBetween(from, to);
    const bool isDiagonal = !IsOneOf(way, {Left, Up, Right, Down});
    // Straight steps meet the road only in the middle of a cell: see IsCrossingValid.
    if (isDiagonal && !IntersectSpline(track, from, to).empty()) return Answer(false, "Self-intersecting");
    if (std::max(std::abs(fromNode->Column - toNode->Column), std::abs(fromNode->Row - toNode->Row)) != 1)
        return Answer(false, "fromNode not connected to toNode");

    const auto& blocks = *track.TrackBuilder->Owner().GetInChildren<TrackPathGenerator2>(InactiveToo);
    TrackSegment added;
    added.GridPosition = to;
    std::string shape;  // what was looked for when no block fits
    // `last` gets a neighbour, so it may need another block than now.
    if (blocks.GetTrackBlockSources(last, &added, last.PrevSegment, &shape).empty())
        return Answer(false, "Prev would change and there is no matched block for that : " + shape);
    if (blocks.GetTrackBlockSources(added, nullptr, &last, &shape).empty())
        return Answer(false, "No matched block for that : " + shape);

    // The road leaves its first cell upwards, so it comes back there from below or from a side.
    const bool isClosing =
        toSegments.size() == 1 && toSegments[0] == 0 && IsOneOf(way, {Left, UpLeft, Up, UpRight, Right});
    if (isClosing) {
        _debugMessages.emplace_back("Closing track OK");
    } else if (toSegments.empty()) {
        _debugMessages.emplace_back("OK to add");
    } else {
        if (isDiagonal) return Answer(false, "No intersections diagonally");
        if (toSegments.size() > 1)
            return Answer(false, "toNode already has " + std::to_string(toSegments.size()) + " segments");
        if (!IsCrossingValid(track, segments[toSegments[0]], last, way, to)) return false;
    }
    // The rules above look at both ends of the step; what it does to the whole road is tried on a copy.
    TrackData tried = track.Data;
    RoadRules::Extend(tried, to);
    const std::string fault = RoadRules::FindFault(tried, blocks);
    if (!fault.empty()) return Answer(false, fault);
    return true;
}

bool SegmentConstraints::IsCrossingValid(Track& track, const TrackSegment& crossed, const TrackSegment& last,
                                         SegmentDirections way, Vector3 to) {
    const bool isHorizontal = IsOneOf(way, {Left, Right});
    const std::string name = isHorizontal ? "horizontal" : "vertical", title = isHorizontal ? "Horizontal" : "Vertical";
    const SegmentDirections sidesNeeded = isHorizontal ? Vertical : Horizontal;
    if (SidesOf(crossed) != sidesNeeded) return Answer(false, "target not perpendicular from source");
    // If the crossed road is a bridge (6 metres high) or was lifted once (8 metres), the new road passes below it, on
    // the ground.
    const auto isBridgeHigh = [](float height) { return height > 0 && height < 10; };
    if (isBridgeHigh(crossed.StartElevation()) && isBridgeHigh(crossed.EndElevation()))
        return Answer(true, title + " underpass OK");
    // Otherwise the new road needs a bridge, and a bridge leads only over a road on the ground. So a ramp can't be
    // crossed, and neither can a road that was lifted twice. The message is the same as above, although here the angle
    // is right.
    if (!BridgeOk(crossed)) return Answer(false, "target not perpendicular from source");
    if (&crossed == &track.TrackSegments().front())
        return Answer(false, "No " + name + " bridge over first segment(start / finish - area)");

    // The segment before the bridge becomes a ramp.
    const auto& blocks = *track.TrackBuilder->Owner().GetInChildren<TrackPathGenerator2>(InactiveToo);
    TrackSegment ramp = last, bridge;
    ramp.SetEndElevation(RoadRules::BridgeHeight);
    bridge.GridPosition = to;
    std::string shape;
    _debugMessages.push_back(title + " bridge OK");
    if (blocks.GetTrackBlockSources(ramp, &bridge, last.PrevSegment, &shape).empty())
        return Answer(false, "..but prev would change and there is no matched block for that : " + shape);
    return true;
}

std::vector<GridNode*> SegmentConstraints::GetAllowedNodes(Track& track, const GridNode& fromNode) {
    std::vector<GridNode*> allowed;
    if (track.TrackGrid)
        for (GridNode* node : track.TrackGrid->ConnectedTo(fromNode))
            if (IsAddNodeValid(track, &fromNode, node)) allowed.push_back(node);
    return allowed;
}

}  // namespace vexa
