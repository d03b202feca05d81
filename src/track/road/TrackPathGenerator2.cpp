#include "track/road/TrackPathGenerator2.h"

#include <cmath>

#include "engine/physics/Body.h"
#include "track/build/TrackBuilder.h"
#include "track/build/TrackCheck.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// A track on the grid is a row of segments. Each is one cell with road in it, and is built from a block:
// - A dynamic block is road that bends along the path. The path is the road's centre line.
// - A static block is a finished piece, built as it stands.
// The path runs from knot to knot; these lie where one cell borders on the next. A knot's handles tell in which
// direction the path comes and leaves. Its twist is the road's bank: by how much the road leans to a side.

namespace {

constexpr float BankStep = -20;        // degrees of bank for one step of a segment's twist
constexpr float BankedHalfWidth = 12;  // metres from the middle of a banked road to its fence

// The direction of `way` as seen from above, in degrees from the X axis.
float HeadingOf(Vector3 way) { return std::atan2(way.Z, way.X) * RadiansToDegrees; }

void AppendOnce(Spline& spline, const std::shared_ptr<Knot>& knot) {
    if (!spline.Has(knot)) spline.Knots.push_back(knot);
}

// The slope at the border of two segments. It is the harmonic mean of their own slopes, so that the road has no crease
// there. Where the road doesn't go on rising or falling, the border is level.
float SlopeBetween(const TrackSegment* before, const TrackSegment* after, float blockLength) {
    const float riseBefore = before ? before->EndElevation() - before->StartElevation() : 0;
    const float riseAfter = after ? after->EndElevation() - after->StartElevation() : 0;
    const bool goesOn = riseBefore * riseAfter > 0;
    return goesOn ? 2 * riseBefore * riseAfter / (riseBefore + riseAfter) / blockLength : 0;
}

std::string ToText(float value) {
    char written[32];
    std::snprintf(written, sizeof written, "%g", static_cast<double>(value));
    return written;
}

// What a segment needs of its block, in degrees and metres.
struct NeededShape {
    float Turn;  // to the right; below 0 to the left
    float StartElevation, EndElevation;
    float StartTwist, EndTwist;

    bool IsThatOf(const TrackBlockSource& block) const {
        const TrackBlockShapeInfo* shape = block.ShapeInfo();
        if (!shape) return false;
        // A dynamic block can bend by up to 90 degrees to either side. Turns to the left are negative and always pass
        // here. That does no harm, because the editor allows no sharper turns.
        const bool canBend = block.IsDynamic && Turn <= 90;
        return (canBend || shape->AngleChange == Turn) && shape->StartElevation == StartElevation &&
               shape->EndElevation == EndElevation && shape->StartTwist == StartTwist && shape->EndTwist == EndTwist;
    }

    std::string ToString() const {
        return "anglechange " + ToText(Turn) + ", startElevation " + ToText(StartElevation) + ", endElevation " +
               ToText(EndElevation) + ", startTwist " + ToText(StartTwist) + ", endTwist " + ToText(EndTwist);
    }
};

}  // namespace

void TrackPathGenerator2::Execute(Track& track) {
    if (IsSplineTrack(track.Data)) return;  // DynamicPathGenerator makes the path of those
    // Hides and forgets the blocks of an earlier build. A Track that builds itself has already removed them, but
    // Execute may also be called alone.
    for (TrackBlock* block : track.TrackBlocks)
        if (block) block->Owner().SetActive(false);
    track.TrackBlocks.clear();

    SplineShape& shape = Object::Create("Track Path", track.RootObject).Add<SplineShape>();
    Spline& path = AddSpline(shape, track.Closed());
    track.TrackPath = &shape;

    auto& segments = track.TrackSegments();
    SetPrevAndNextReferences(segments, track.Closed());
    UpdateDirections(segments);
    CreateKnots(track);

    for (TrackSegment& segment : segments) {
        TrackBlockSource* source = ChooseSource(segment);
        if (!source) continue;
        segment.SetBlockTypeId(source->TypeId);
        segment.GridPosition = RoundGridPosition(segment.GridPosition);
        TrackBlock* block =
            source->IsDynamic ? &MakeDynamicBlock(track, segment, path) : MakeStaticBlock(track, segment, *source);
        block->StartKnot = segment.StartKnot;
        block->EndKnot = segment.EndKnot;
        track.TrackBlocks.push_back(block);
    }
    for (Spline& spline : shape.Splines) spline.ComputeLength();
}

Spline& TrackPathGenerator2::AddSpline(SplineShape& shape, bool closed) {
    shape.Splines.emplace_back().Closed = closed;
    return shape.Splines.back();
}

void TrackPathGenerator2::SetPrevAndNextReferences(std::vector<TrackSegment>& segments, bool closed) {
    const std::size_t count = segments.size();
    for (std::size_t i = 0; i < count; ++i) {
        TrackSegment& segment = segments[i];
        segment.StartKnot = segment.EndKnot = nullptr;
        segment.AddedKnots.clear();
        segment.PrevSegment = closed ? &segments.back() : nullptr;
        segment.NextSegment = closed ? &segments.front() : nullptr;
        if (i > 0) segment.PrevSegment = &segments[i - 1];
        if (i + 1 < count) segment.NextSegment = &segments[i + 1];
    }
}

void TrackPathGenerator2::UpdateDirections(std::vector<TrackSegment>& segments) {
    for (TrackSegment& segment : segments) {
        const auto to = [&](const TrackSegment* other) {
            return other ? DirectionBetween(segment.GridPosition, other->GridPosition) : SegmentDirections::None;
        };
        segment.FromDirection = to(segment.PrevSegment);
        segment.ToDirection = to(segment.NextSegment);
    }
}

void TrackPathGenerator2::CreateKnots(Track& track) {
    auto& segments = track.TrackSegments();
    for (std::size_t i = 0; i < segments.size(); ++i) {
        segments[i].StartKnot = i > 0 ? segments[i - 1].EndKnot : std::make_shared<Knot>();
        segments[i].EndKnot = std::make_shared<Knot>();
    }
    if (track.Closed() && !segments.empty()) segments.back().EndKnot = segments.front().StartKnot;
}

TrackBlockSource* TrackPathGenerator2::ChooseSource(const TrackSegment& segment) const {
    std::string missingShape;  // stays empty when there are matches
    const auto matches = GetTrackBlockSources(segment, segment.NextSegment, segment.PrevSegment, &missingShape);
    if (matches.empty()) {
        LogError("No block source " + missingShape);
        return nullptr;
    }
    const std::string wanted = segment.BlockTypeId();
    const auto chosen = std::ranges::find(matches, wanted, &TrackBlockSource::TypeId);
    if (chosen != matches.end()) return *chosen;
    TrackBlockSource* standIn = matches.front();
    // The editor needs no warning: the player changes the road there, so blocks often stop fitting.
    if (!wanted.empty() && CreateFor != ObjectMode::Edit)
        LogWarning("Block \"" + wanted + "\" doesn't fit here; " + standIn->TypeId + " stands in for it");
    return standIn;
}

std::vector<TrackBlockSource*> TrackPathGenerator2::GetTrackBlockSources(const TrackSegment& segment,
                                                                         const TrackSegment* next,
                                                                         const TrackSegment* prev,
                                                                         std::string* info) const {
    const NeededShape needed{.Turn = static_cast<float>(AngleChange(segment, next, prev)),
                             .StartElevation = prev ? prev->EndElevation() : 0,
                             .EndElevation = segment.EndElevation(),
                             .StartTwist = prev ? prev->EndTwist() * BankStep : 0,
                             .EndTwist = segment.EndTwist() * BankStep};
    std::vector<TrackBlockSource*> matches;
    for (TrackBlockSource* source : TrackBlockSources)
        if (source && needed.IsThatOf(*source)) matches.push_back(source);
    if (!matches.empty()) return matches;
    if (info)
        *info = needed.ToString();  // for the caller, who logs a message of his own
    else
        LogWarning("No blocks found with " + needed.ToString());
    return matches;
}

int TrackPathGenerator2::AngleChange(const TrackSegment& segment, const TrackSegment* next, const TrackSegment* prev,
                                     float* fromAngle, float* toAngle) const {
    const Vector3 own = segment.GridPosition;
    const auto opposite = [&](const TrackSegment& neighbour) { return own * 2 - neighbour.GridPosition; };
    // The road leads from `before` over this segment to `after`. The first and the last segment of an open road have
    // only one neighbour. There the road goes straight on, as if another neighbour lay on the opposite side.
    const Vector3 before = prev ? prev->GridPosition : next ? opposite(*next) : own;
    const Vector3 after = next ? next->GridPosition : prev ? opposite(*prev) : own;
    const Vector3 center = RoundGridPosition(own);
    Vector3 from = center - RoundGridPosition(before), to = RoundGridPosition(after) - center;
    from.Y = to.Y = 0;
    if (fromAngle) *fromAngle = HeadingOf(from);
    if (toAngle) *toAngle = HeadingOf(to);
    return RoundOff(static_cast<int>(std::nearbyint(SignedAngle(from, to, Vector3::Up))));
}

int TrackPathGenerator2::RoundOff(int degrees) { return static_cast<int>(std::nearbyint(degrees / 5.0)) * 5; }

Vector3 TrackPathGenerator2::RoundGridPosition(Vector3 position) const {
    return {xStep * std::nearbyint(position.X / xStep), position.Y, zStep * std::nearbyint(position.Z / zStep)};
}

TrackBlock& TrackPathGenerator2::MakeDynamicBlock(Track& track, TrackSegment& segment, Spline& path) const {
    Object& object = Object::Create("dynamic trackblock", track.RootObject);
    auto& block = object.Add<DynamicTrackBlock>();
    block.FromDirection = segment.FromDirection;
    block.ToDirection = segment.ToDirection;
    block.Initialize(segment);
    // The object is empty and only marks the cell, so its turn by 90 degrees has no effect.
    object.SetPlace(segment.GridPosition, Quaternion::Euler(0, 90, 0));
    PlaceKnots(segment);
    AppendOnce(path, segment.StartKnot);
    AppendOnce(path, segment.EndKnot);
    return block;
}

void TrackPathGenerator2::PlaceKnots(TrackSegment& segment) const {
    const Vector3 center = segment.GridPosition;
    // Cells may lie at different heights. The border between two cells lies half-way between theirs. A segment's
    // elevation is the road's height above that.
    const auto fromCenter = [&](SegmentDirections direction, const TrackSegment* neighbour) {
        Vector3 toBorder = GetKnotPosition(direction);
        if (neighbour) toBorder.Y = (neighbour->GridPosition.Y - center.Y) / 2;
        return toBorder;
    };
    const Vector3 toStart = fromCenter(segment.FromDirection, segment.PrevSegment);
    const Vector3 toEnd = fromCenter(segment.ToDirection, segment.NextSegment);
    Knot &start = *segment.StartKnot, &end = *segment.EndKnot;
    start.Twist = segment.PrevSegment ? segment.PrevSegment->EndTwist() * BankStep : 0;
    end.Twist = segment.EndTwist() * BankStep;

    // The editor's board is flat, so a banked road is raised until its lower side lies on it. In a race the land
    // follows the road.
    const auto rise = [&](float twist) {
        return CreateFor == ObjectMode::Play ? 0 : BankedHalfWidth * std::sin(std::abs(twist) * DegreesToRadians);
    };
    start.Position = center + toStart + Vector3::Up * (segment.StartElevation() + rise(start.Twist));
    end.Position = center + toEnd + Vector3::Up * (segment.EndElevation() + rise(end.Twist));

    // Seen from above, the handles point from the two knots to the centre of the cell. Seen from the side, each handle
    // follows the slope of the road at its knot.
    const bool hasBothBorders = toStart != Vector3{} && toEnd != Vector3{};
    // At a right angle, the dot product of the two ways is 0.
    const bool isRightAngle = std::abs(toStart.X * toEnd.X + toStart.Z * toEnd.Z) < 1;
    const bool isCorner = hasBothBorders && isRightAngle;
    // How far a handle reaches, as a share of the way from its knot to the centre.
    const float share = isCorner && CornerTanFac > 0 ? CornerTanFac : TanFac;
    const auto flatLength = [&](Vector3 toBorder) { return std::hypot(toBorder.X, toBorder.Z) * share; };
    const float climbAtStart = SlopeBetween(segment.PrevSegment, &segment, Size) * flatLength(toStart);
    const float climbAtEnd = SlopeBetween(&segment, segment.NextSegment, Size) * flatLength(toEnd);
    start.OutHandle = start.Position - toStart * share + Vector3::Up * climbAtStart;
    end.InHandle = end.Position - toEnd * share - Vector3::Up * climbAtEnd;
}

Vector3 TrackPathGenerator2::GetKnotPosition(SegmentDirections direction) const {
    using enum SegmentDirections;
    const float half = Size * 0.5f;
    const int bits = static_cast<int>(direction);
    const auto any = [&](auto... directions) { return (bits & (static_cast<int>(directions) | ...)) != 0; };
    Vector3 position;
    if (any(Left, UpLeft, DownLeft)) position.X = -half;
    if (any(Right, UpRight, DownRight)) position.X = half;
    if (any(Down, DownLeft, DownRight)) position.Z = -half;
    if (any(Up, UpLeft, UpRight)) position.Z = half;
    return position;
}

// A static block adds no knots to the path: the dynamic blocks beside it share its knots and add them.
TrackBlock* TrackPathGenerator2::MakeStaticBlock(Track& track, TrackSegment& segment, TrackBlockSource& source) {
    Object& copy = *Clone(source.Owner(), track.RootObject);
    copy.SetActive(true);
    auto* block = copy.Get<TrackBlockSource>();
    if (CreateFor != ObjectMode::Play)  // only in a race do things fall
        for (Body* body : copy.GetAllInChildren<Body>(InactiveToo)) body->Owner().Remove(*body);
    segment.ShapeInfo = source.ShapeInfo();
    float heading = 0;
    if (const TrackSegment* before = segment.PrevSegment) {
        const Vector3 way = segment.GridPosition - before->GridPosition;
        heading = SignedAngle(Vector3::Forward, {way.X, 0, way.Z}, Vector3::Up);
    }
    copy.SetPlace(segment.GridPosition, Quaternion::Euler(0, heading, 0));
    for (RoadLoft* loft : copy.GetAllInChildren<RoadLoft>(InactiveToo)) loft->Build(*Builder());

    SplineShape* shape = copy.GetInChildren<SplineShape>(InactiveToo);
    if (!shape || shape->Splines.empty() || shape->Splines.front().Knots.empty()) {
        LogError("Block " + source.TypeId + " has no path inside");
        return block;
    }
    Spline& own = shape->Splines.front();
    const Knot &first = *own.Knots.front(), &last = *own.Knots.back();
    const Matrix4& world = shape->Owner().World();
    segment.StartKnot->Position = world.Point(first.Position);
    segment.StartKnot->OutHandle = world.Point(first.OutHandle);
    segment.EndKnot->Position = world.Point(last.Position);
    segment.EndKnot->InHandle = world.Point(last.InHandle);
    return block;
}

static RegisterComponent<TrackPathGenerator2> registered("TrackPathGenerator2");

}  // namespace vexa
