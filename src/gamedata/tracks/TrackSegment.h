#pragma once

#include <memory>
#include <vector>

#include "core/UseEngine.h"
#include "core/values/DataProperty.h"
#include "engine/base/Random.h"
#include "engine/shapes/Spline.h"
#include "gamedata/tracks/StoredValues.h"

namespace vexa {

class GridNode;
class TrackBlockShapeInfo;
struct TrackSegment;

// Up is the world's +z, Right its +x. The values are bits: the editor's rules combine two directions into one value.
enum class SegmentDirections {
    None = 0,
    Left = 1,
    UpLeft = 2,
    Up = 4,
    UpRight = 8,
    Right = 16,
    DownRight = 32,
    Down = 64,
    DownLeft = 128,
};
SegmentDirections DirectionBetween(Vector3 from, Vector3 to);

// What is worked out about a segment each time that the track is built. It isn't copied with the segment: a copy has no
// links until its own track is built.
struct SegmentLinks {
    TrackSegment* NextSegment = nullptr;
    TrackSegment* PrevSegment = nullptr;
    std::shared_ptr<Knot> StartKnot;  // the same as the previous segment's EndKnot
    std::shared_ptr<Knot> EndKnot;
    std::vector<std::shared_ptr<Knot>> AddedKnots;  // unused, but part of the public interface
    GridNode* Node = nullptr;                       // unused, too
    Ref<TrackBlockShapeInfo> ShapeInfo;
    // Where the neighbours lie, as seen from this segment's cell.
    SegmentDirections FromDirection = SegmentDirections::None;  // the previous segment
    SegmentDirections ToDirection = SegmentDirections::None;    // the next segment

    SegmentLinks() = default;
    SegmentLinks(const SegmentLinks&) {}
    SegmentLinks& operator=(const SegmentLinks&) {
        *this = SegmentLinks();  // by the move assignment below
        return *this;
    }
    SegmentLinks& operator=(SegmentLinks&&) = default;
};

// One cell of road on the grid, or one knot of a track that is drawn as a spline.
struct TrackSegment : SegmentLinks, IHasDataProperties {
    std::string Id = NewGuid();
    StoredVector3 GridPosition;   // the cell's centre, or the knot
    StoredVector3 InVec, OutVec;  // the knot's handles; grid tracks don't read them
    std::vector<DataProperty> Properties;

    std::vector<DataProperty>& Data() override { return Properties; }

    // How the road is banked at the segment's end. On the grid, -1 and 1 bank it to one side or the other, and 0 is
    // level. On a spline, the value is the angle in degrees.
    float EndTwist() const { return GetProperty(*this, "endTwist", 0.0f); }
    void SetEndTwist(float twist) { SetProperty(*this, "endTwist", twist); }
    // The road's height at the end, in metres above the cell.
    float EndElevation() const { return GetProperty(*this, "endElevation", 0.0f); }
    void SetEndElevation(float elevation) { SetProperty(*this, "endElevation", elevation); }
    // The previous segment's EndElevation. Without such a segment it is 0, and setting it does nothing.
    float StartElevation() const { return PrevSegment ? PrevSegment->EndElevation() : 0; }
    void SetStartElevation(float elevation) {
        if (PrevSegment) PrevSegment->SetEndElevation(elevation);
    }
    // The wanted block. Where it doesn't fit, the build takes another one and writes it here.
    std::string BlockTypeId() const { return GetProperty(*this, "blockTypeId", ""); }
    void SetBlockTypeId(std::string_view id) { SetProperty(*this, "blockTypeId", id); }

    static void Describe(auto& type) {
        type.Field("Id", &TrackSegment::Id);
        type.Field("GridPosition", &TrackSegment::GridPosition);
        type.Field("InVec", &TrackSegment::InVec);
        type.Field("OutVec", &TrackSegment::OutVec);
        type.Field("Properties", &TrackSegment::Properties);
    }
};

}  // namespace vexa
