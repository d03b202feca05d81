#pragma once

#include <string>

#include "gamedata/tracks/TrackData.h"
#include "track/road/TrackPathGenerator2.h"

namespace vexa {

// Rules for roads on the editor's grid: whether cars can drive on a road, and how it grows and shrinks. All functions
// work on a track's record alone, so that a change can be tried on a copy before it is made. The parameter `blocks`
// knows how wide a cell is, and how sharply a road turns in it.
namespace RoadRules {

constexpr std::size_t FewestSegments = 2;  // the starting cars and the line need them
constexpr float BridgeHeight = 6;          // metres to which a road rises where it crosses itself
constexpr float LiftStep = 8;              // metres by which one tap lifts or lowers a road

// Why nobody could drive on the road; empty for a good one. An open road is judged as far as it goes.
std::string FindFault(const TrackData& track, const TrackPathGenerator2& blocks);
// Why the editor can't open a track; empty when it can. `reach` is the distance from the middle of the editor's land to
// its edge, in metres. Also removes broken numbers and lost objects from the record.
std::string WhyNotEditable(TrackData& track, const TrackPathGenerator2& blocks, float reach);
bool IsGood(const TrackData& track, const TrackPathGenerator2& blocks);  // whether FindFault finds no fault

// Leads the road on to that cell. If that is the cell in which the road begins, the road is closed.
void Extend(TrackData& track, Vector3 cell);
// Takes away the last segment. When that was a bridge, the ramp before it becomes level.
void Shorten(TrackData& track);
// Where a road comes back to a cell, the later pass goes over the earlier one.
void RaiseCrossings(TrackData& track);

// The middle of the segment's road, which may be a bridge or a ramp.
Vector3 MiddleOf(const TrackSegment& segment);
bool IsSameCell(Vector3 a, Vector3 b);
std::vector<std::size_t> SegmentsAt(const TrackData& track, Vector3 cell);  // their indices

}  // namespace RoadRules

}  // namespace vexa
