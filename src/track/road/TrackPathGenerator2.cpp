#include "track/road/TrackPathGenerator2.h"

#include <cmath>

#include "engine/physics/Body.h"
#include "track/build/TrackBuilder.h"
#include "track/build/TrackCheck.h"
#include "track/road/RoadLoft.h"

namespace vexa {

namespace {

constexpr float BankStep = -20;        // degrees of bank for one step of a segment's twist
constexpr float BankedHalfWidth = 12;  // metres, up to the fence

float HeadingOf(Vector3 way) { return std::atan2(way.Z, way.X) * RadiansToDegrees; }

void AppendOnce(Spline& spline, const std::shared_ptr<Knot>& knot) {
    if (!spline.Has(knot)) spline.Knots.push_back(knot);
}

// The slope at the border of two blocks: the harmonic mean of their slopes, with which the road climbs without a crease
// from one into the next. It is 0 where one rises and the other falls.
float SlopeBetween(const TrackSegment* before, const TrackSegment* after, float blockLength) {
    const float a = before ? before->EndElevation() - before->StartElevation() : 0;
    const float b = after ? after->EndElevation() - after->StartElevation() : 0;
    return a * b > 0 ? 2 * a * b / (a + b) / blockLength : 0;
}

}  // namespace

int TrackPathGenerator2::RoundOff(int degrees) { return static_cast<int>(std::nearbyint(degrees / 5.0)) * 5; }

Vector3 TrackPathGenerator2::RoundGridPosition(Vector3 position) const {
    return {xStep * std::nearbyint(position.X / xStep), position.Y, zStep * std::nearbyint(position.Z / zStep)};
}

Vector3 TrackPathGenerator2::GetKnotPosition(SegmentDirections direction) const {
    using enum SegmentDirections;
    const float half = Size * 0.5f;
    const int bits = static_cast<int>(direction);
    const auto any = [&](auto... directions) { return (bits & (static_cast<int>(directions) | ...)) != 0; };
    const float x = any(Right, UpRight, DownRight) ? half : any(Left, UpLeft, DownLeft) ? -half : 0;
    const float z = any(Up, UpLeft, UpRight) ? half : any(Down, DownLeft, DownRight) ? -half : 0;
    return {x, 0, z};
}

int TrackPathGenerator2::AngleChange(const TrackSegment& segment, const TrackSegment* next, const TrackSegment* prev,
                                     float* fromAngle, float* toAngle) const {
    // A missing neighbour is the straight continuation; with neither, the cell is straight.
    const Vector3 own = segment.GridPosition;
    const Vector3 before = prev ? Vector3(prev->GridPosition) : next ? own * 2 - next->GridPosition : own;
    const Vector3 after = next ? Vector3(next->GridPosition) : prev ? own * 2 - prev->GridPosition : own;
    const Vector3 center = RoundGridPosition(own);
    Vector3 from = center - RoundGridPosition(before), to = RoundGridPosition(after) - center;
    from.Y = to.Y = 0;
    if (fromAngle) *fromAngle = HeadingOf(from);
    if (toAngle) *toAngle = HeadingOf(to);
    return RoundOff(static_cast<int>(std::nearbyint(SignedAngle(from, to, Vector3::Up))));
}

std::vector<TrackBlockSource*> TrackPathGenerator2::GetTrackBlockSources(const TrackSegment& segment,
                                                                         const TrackSegment* next,
                                                                         const TrackSegment* prev,
                                                                         std::string* info) const {
    const auto turn = static_cast<float>(AngleChange(segment, next, prev));
    const float startElevation = prev ? prev->EndElevation() : 0, endElevation = segment.EndElevation();
    const float startTwist = prev ? prev->EndTwist() * BankStep : 0, endTwist = segment.EndTwist() * BankStep;

    std::vector<TrackBlockSource*> matches;
    for (TrackBlockSource* source : TrackBlockSources) {
        const TrackBlockShapeInfo* shape = source ? source->ShapeInfo() : nullptr;
        if (!shape) continue;
        // A dynamic block bends to the left as sharply as it must, and to the right by up to 90 degrees. The editor
        // makes no sharper turns to either side.
        const bool turns = shape->AngleChange == turn || (source->IsDynamic && turn < 91);
        if (turns && shape->EndElevation == endElevation && shape->StartElevation == startElevation &&
            shape->EndTwist == endTwist && shape->StartTwist == startTwist)
            matches.push_back(source);
    }
    if (!matches.empty()) return matches;
    const auto text = [](float value) {
        char written[32];
        std::snprintf(written, sizeof written, "%g", static_cast<double>(value));
        return std::string(written);
    };
    const std::string values = "anglechange " + text(turn) + ", startElevation " + text(startElevation) +
                               ", endElevation " + text(endElevation) + ", startTwist " + text(startTwist) +
                               ", endTwist " + text(endTwist);
    if (info)
        *info = values;  // the caller reports them itself
    else
        LogWarning("No blocks found with " + values);
    return matches;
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
        segment.PrevSegment = i > 0 ? &segments[i - 1] : closed ? &segments[count - 1] : nullptr;
        segment.NextSegment = i + 1 < count ? &segments[i + 1] : closed ? &segments[0] : nullptr;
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

TrackBlock& TrackPathGenerator2::MakeDynamicBlock(Track& track, TrackSegment& segment, Spline& path) const {
    Object& object = Object::Create("dynamic trackblock", track.RootObject);
    auto& block = object.Add<DynamicTrackBlock>();
    block.FromDirection = segment.FromDirection;
    block.ToDirection = segment.ToDirection;
    block.Initialize(segment);
    const Vector3 center = segment.GridPosition;
    object.SetPlace(center, Quaternion::Euler(0, 90, 0));  // only marks the cell: the road follows the path

    // The border between two cells lies half-way between their heights; handles point back to the centre.
    const auto border = [&](SegmentDirections direction, const TrackSegment* neighbour) {
        Vector3 offset = GetKnotPosition(direction);
        if (neighbour) offset.Y = (neighbour->GridPosition.Y - center.Y) / 2;
        return offset;
    };
    const Vector3 from = border(segment.FromDirection, segment.PrevSegment);
    const Vector3 to = border(segment.ToDirection, segment.NextSegment);
    // The editor's board is flat, so a banked road is raised until its lower side lies on it. In a race the land
    // follows the road.
    const auto rise = [&](float twist) {
        return CreateFor == ObjectMode::Play ? 0 : BankedHalfWidth * std::sin(std::abs(twist) * DegreesToRadians);
    };
    segment.StartKnot->Twist = segment.PrevSegment ? segment.PrevSegment->EndTwist() * BankStep : 0;
    segment.EndKnot->Twist = segment.EndTwist() * BankStep;
    const Vector3 start = center + from + Vector3::Up * (segment.StartElevation() + rise(segment.StartKnot->Twist));
    const Vector3 end = center + to + Vector3::Up * (segment.EndElevation() + rise(segment.EndKnot->Twist));

    const bool isCorner = from != Vector3{} && to != Vector3{} && std::abs(from.X * to.X + from.Z * to.Z) < 1;
    const float share = isCorner && CornerTanFac > 0 ? CornerTanFac : TanFac;
    const auto flat = [&](Vector3 way) { return std::hypot(way.X, way.Z) * share; };  // metres of a handle, from above
    segment.StartKnot->Position = start;
    segment.StartKnot->OutHandle =
        start - from * share + Vector3::Up * (SlopeBetween(segment.PrevSegment, &segment, Size) * flat(from));
    segment.EndKnot->Position = end;
    segment.EndKnot->InHandle =
        end - to * share - Vector3::Up * (SlopeBetween(&segment, segment.NextSegment, Size) * flat(to));
    AppendOnce(path, segment.StartKnot);
    AppendOnce(path, segment.EndKnot);
    return block;
}

// A static block adds no knots to the path: the dynamic blocks beside it share its knots and add them.
TrackBlock* TrackPathGenerator2::MakeStaticBlock(Track& track, TrackSegment& segment, TrackBlockSource& source) {
    Object& copy = *Clone(source.Owner(), track.RootObject);
    copy.SetActive(true);
    auto* block = copy.Get<TrackBlockSource>();
    if (CreateFor != ObjectMode::Play)  // only in a race do things fall
        for (Body* body : copy.GetAllInChildren<Body>(InactiveToo)) body->Owner().Remove(*body);
    segment.ShapeInfo = source.ShapeInfo();
    const Vector3 way = segment.PrevSegment ? segment.GridPosition - segment.PrevSegment->GridPosition : Vector3{};
    const float heading = segment.PrevSegment ? SignedAngle(Vector3::Forward, {way.X, 0, way.Z}, Vector3::Up) : 0;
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

void TrackPathGenerator2::Execute(Track& track) {
    // Records that are drawn as a spline have their own path step in the same theme.
    if (IsSplineTrack(track.Data)) return;
    // Only for calls from elsewhere: Track has removed the old blocks itself before it builds.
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
        std::string info;
        const auto matches = GetTrackBlockSources(segment, segment.NextSegment, segment.PrevSegment, &info);
        if (matches.empty()) {
            LogError("No block source " + info);
            continue;
        }
        const std::string wanted = segment.BlockTypeId();
        const auto chosen = std::ranges::find(matches, wanted, &TrackBlockSource::TypeId);
        const bool wantedFits = chosen != matches.end();
        TrackBlockSource& source = wantedFits ? **chosen : *matches.front();
        if (!wanted.empty() && !wantedFits && CreateFor != ObjectMode::Edit)
            LogWarning("Block \"" + wanted + "\" doesn't fit here; " + source.TypeId + " stands in for it");
        segment.SetBlockTypeId(source.TypeId);
        segment.GridPosition = RoundGridPosition(segment.GridPosition);
        TrackBlock* block =
            source.IsDynamic ? &MakeDynamicBlock(track, segment, path) : MakeStaticBlock(track, segment, source);
        block->StartKnot = segment.StartKnot;
        block->EndKnot = segment.EndKnot;
        track.TrackBlocks.push_back(block);
    }
    for (Spline& spline : shape.Splines) spline.ComputeLength();
}

static RegisterComponent<TrackPathGenerator2> registered("TrackPathGenerator2");

}  // namespace vexa
