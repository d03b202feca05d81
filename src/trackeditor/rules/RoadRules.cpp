#include "trackeditor/rules/RoadRules.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "track/build/TrackCheck.h"

namespace vexa::RoadRules {

namespace {

constexpr int SharpestTurn = 90;  // degrees
constexpr float Headroom = 5;     // metres between two roads, one above the other

using Cell = std::pair<int, int>;  // column and row

// A copy of a record's segments, linked to each other, on which the checks are made.
class Road {
public:
    Road(const TrackData& track, const TrackPathGenerator2& blocks)
        : _blocks(blocks), _segments(track.TrackSegmentDatas) {
        TrackPathGenerator2::SetPrevAndNextReferences(_segments, track.IsClosed);
    }

    std::string FindFault() const {
        if (_segments.size() < FewestSegments) return "The road is too short";
        for (std::size_t i = 0; i < _segments.size(); ++i)
            if (std::string fault = FaultOf(i); !fault.empty()) return fault;
        for (const auto& [cell, passes] : Passes())
            if (std::string fault = FaultOfCell(passes); !fault.empty()) return fault;
        return "";
    }

private:
    Cell CellOf(const TrackSegment& segment) const {
        return {static_cast<int>(std::nearbyint(segment.GridPosition.X / _blocks.xStep)),
                static_cast<int>(std::nearbyint(segment.GridPosition.Z / _blocks.zStep))};
    }

    int TurnOf(const TrackSegment& segment) const {
        return _blocks.AngleChange(segment, segment.NextSegment, segment.PrevSegment);
    }

    std::string FaultOf(std::size_t index) const {
        const TrackSegment& segment = _segments[index];
        if (const TrackSegment* next = segment.NextSegment) {
            const Cell here = CellOf(segment), there = CellOf(*next);
            const int across = std::abs(here.first - there.first), along = std::abs(here.second - there.second);
            if (std::max(across, along) != 1) return "The road has a gap";
        }
        const int turn = std::abs(TurnOf(segment));
        if (turn > SharpestTurn) return "A turn is too sharp";
        // Cars would fly out of such a turn.
        if (turn == SharpestTurn && IsRamp(segment)) return "A sharp turn on a ramp";
        // The first FewestSegments segments are the start. Cars wait on them side by side, and the start line lies
        // across the road.
        const bool isStart = index < FewestSegments;
        if (isStart && (segment.EndElevation() != 0 || segment.EndTwist() != 0)) return "The start isn't level";
        // The start must be straight, and so must the next segment, where cars roll out after the finish. Only the very
        // first segment may turn, so that a closed road can come back to it from the side.
        const bool mustBeStraight = index > 0 && index <= FewestSegments;
        if (mustBeStraight && TurnOf(segment) != 0) return "The start isn't straight";
        std::string shape;
        if (_blocks.GetTrackBlockSources(segment, segment.NextSegment, segment.PrevSegment, &shape).empty())
            return "No matched block for " + shape;
        return "";
    }

    // The indices of the segments in each cell: two where the road crosses itself.
    std::map<Cell, std::vector<std::size_t>> Passes() const {
        std::map<Cell, std::vector<std::size_t>> passes;
        for (std::size_t i = 0; i < _segments.size(); ++i) passes[CellOf(_segments[i])].push_back(i);
        return passes;
    }

    // `passes` holds the indices of the segments in one cell.
    std::string FaultOfCell(const std::vector<std::size_t>& passes) const {
        for (const std::size_t index : passes)
            if (CrossesAtCorner(index)) return "Two diagonals cross";
        const bool isCrossing = passes.size() > 1;
        if (!isCrossing) return "";
        if (passes.size() > 2) return "More than two roads meet";
        if (passes[0] < FewestSegments) return "A bridge over the start";
        const TrackSegment &a = _segments[passes[0]], &b = _segments[passes[1]];
        if (TurnOf(a) != 0 || TurnOf(b) != 0) return "A turn on a crossing";
        const Vector3 alongA = DirectionOf(a), alongB = DirectionOf(b);
        const bool isDiagonal = alongA.X * alongA.Z != 0 || alongB.X * alongB.Z != 0;
        if (isDiagonal || Dot(alongA, alongB) != 0) return "Roads cross at a slant";
        if (IsRamp(a) || IsRamp(b)) return "A ramp on a crossing";
        if (IsBanked(a) || IsBanked(b)) return "A bank on a crossing";
        if (std::abs(HeightOf(a) - HeightOf(b)) < Headroom) return "A bridge is too low";
        return "";
    }

    static bool IsRamp(const TrackSegment& segment) { return segment.StartElevation() != segment.EndElevation(); }

    static bool IsBanked(const TrackSegment& segment) {
        const bool beginsBanked = segment.PrevSegment && segment.PrevSegment->EndTwist() != 0;
        return beginsBanked || segment.EndTwist() != 0;
    }

    static float HeightOf(const TrackSegment& segment) {
        return (segment.StartElevation() + segment.EndElevation()) / 2;
    }

    static Vector3 DirectionOf(const TrackSegment& segment) {
        const TrackSegment* before = segment.PrevSegment ? segment.PrevSegment : &segment;
        const TrackSegment* after = segment.NextSegment ? segment.NextSegment : &segment;
        const Vector3 way = after->GridPosition - before->GridPosition;
        return {std::nearbyint(way.X), 0, std::nearbyint(way.Z)};
    }

    // True when the road goes diagonally from this segment to the next one, and an earlier part of the road crosses
    // that diagonal. Two such diagonals cross at the corner between four cells, and have no cell in common.
    bool CrossesAtCorner(std::size_t index) const {
        // The corner between a segment and the next one, in half cells; nothing where the step isn't diagonal.
        const auto cornerAfter = [&](const TrackSegment& segment) -> std::optional<Cell> {
            if (!segment.NextSegment) return {};
            const Cell a = CellOf(segment), b = CellOf(*segment.NextSegment);
            if (a.first == b.first || a.second == b.second) return {};
            return Cell{a.first + b.first, a.second + b.second};
        };
        const auto corner = cornerAfter(_segments[index]);
        if (!corner) return false;
        for (std::size_t i = 0; i < index; ++i)
            if (cornerAfter(_segments[i]) == corner) return true;
        return false;
    }

    const TrackPathGenerator2& _blocks;
    std::vector<TrackSegment> _segments;
};

// Whether the segment leads over another one.
bool IsBridge(const TrackData& track, std::size_t index) {
    const auto& segments = track.TrackSegmentDatas;
    const std::vector<std::size_t> passes = SegmentsAt(track, segments[index].GridPosition);
    if (passes.size() != 2) return false;
    const std::size_t other = passes[0] == index ? passes[1] : passes[0];
    return segments[index].EndElevation() > segments[other].EndElevation();
}

}  // namespace

std::string FindFault(const TrackData& track, const TrackPathGenerator2& blocks) {
    return Road(track, blocks).FindFault();
}

std::string WhyNotEditable(TrackData& track, const TrackPathGenerator2& blocks, float reach) {
    const auto isBeyond = [=](const TrackSegment& segment) {
        const Vector3 at = segment.GridPosition;
        return std::max(std::abs(at.X), std::abs(at.Z)) > reach;
    };
    if (!CheckTrackData(track, ObjectMode::Edit) || IsSplineTrack(track)) return "no road that was made here";
    if (std::ranges::none_of(track.TrackObjects, &ObjectOnTrackData::IsGoal)) return "no line to finish at";
    if (std::ranges::any_of(track.TrackSegmentDatas, isBeyond)) return "a road that leaves the board";
    return FindFault(track, blocks);
}

bool IsGood(const TrackData& track, const TrackPathGenerator2& blocks) { return FindFault(track, blocks).empty(); }

Vector3 MiddleOf(const TrackSegment& segment) {
    return segment.GridPosition + Vector3::Up * ((segment.StartElevation() + segment.EndElevation()) / 2);
}

bool IsSameCell(Vector3 a, Vector3 b) { return std::hypot(a.X - b.X, a.Z - b.Z) < 1; }

std::vector<std::size_t> SegmentsAt(const TrackData& track, Vector3 cell) {
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < track.TrackSegmentDatas.size(); ++i)
        if (IsSameCell(track.TrackSegmentDatas[i].GridPosition, cell)) found.push_back(i);
    return found;
}

void Extend(TrackData& track, Vector3 cell) {
    auto& segments = track.TrackSegmentDatas;
    track.IsClosed = IsSameCell(cell, segments.front().GridPosition);
    if (!track.IsClosed) segments.emplace_back().GridPosition = cell;
    RaiseCrossings(track);
}

void Shorten(TrackData& track) {
    auto& segments = track.TrackSegmentDatas;
    track.IsClosed = false;  // without its last segment the road has a gap
    if (segments.size() <= FewestSegments) return;
    const bool wasBridge = IsBridge(track, segments.size() - 1);
    segments.pop_back();
    // The segment that is the last one now may be the ramp to the bridge that has just gone. Then it becomes level,
    // unless it is a bridge itself.
    const bool isHigh = segments.back().EndElevation() == BridgeHeight;
    const bool isUselessRamp = wasBridge && isHigh && !IsBridge(track, segments.size() - 1);
    if (isUselessRamp) segments.back().SetEndElevation(0);
}

void RaiseCrossings(TrackData& track) {
    auto& segments = track.TrackSegmentDatas;
    for (std::size_t i = 1; i < segments.size(); ++i) {
        const std::vector<std::size_t> passes = SegmentsAt(track, segments[i].GridPosition);
        const bool isLaterPass = passes.size() == 2 && passes[1] == i;
        if (!isLaterPass) continue;
        // Where one of the two passes is high already, the other one leads below it.
        constexpr float Low = 1;  // metres; a road that was raised is higher
        if (segments[passes[0]].EndElevation() > Low || segments[i].EndElevation() > Low) continue;
        segments[i].SetEndElevation(BridgeHeight);
        segments[i - 1].SetEndElevation(BridgeHeight);  // the ramp that leads up to it
    }
}

}  // namespace vexa::RoadRules
