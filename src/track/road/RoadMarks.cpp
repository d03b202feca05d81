#include "track/road/RoadMarks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Window.h"
#include "engine/shapes/Lettering.h"
#include "engine/shapes/Loft.h"
#include "engine/shapes/Polygon.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/road/RoadLoft.h"

// A mark is first drawn as a flat shape, in metres: X goes to the right, Y along the road. Paint then lays it on the
// road, `along` metres from the road's beginning and `right` metres from its middle.
//
// The road is built from cuts. These are cross-sections, between which the road runs straight.
namespace vexa {

namespace {

using Outline = std::vector<Vector2>;

constexpr float Thickness = 0.015f;             // metres of paint
constexpr float SeenTo = 190;                   // metres from the camera; marks farther away aren't drawn
constexpr float ArrowRoom = 35, NameRoom = 80;  // an arrow and a name need this many metres of straight road
constexpr float ArrowAhead = 14;                // metres from the arrow to its corner
constexpr float GridReach = 55;  // metres on both sides of the finish line, where only the grid is painted
constexpr float Step = 4;        // metres by which the search for corners moves on

// The lines of a grid box: a long one before the car, and a short one on each side. The car's nose is at {0, 0}.
const std::vector<Outline> GridBox = {{{-1.45f, 0}, {1.45f, 0}, {1.45f, 0.25f}, {-1.45f, 0.25f}},
                                      {{-1.45f, -0.7f}, {-1.28f, -0.7f}, {-1.28f, 0}, {-1.45f, 0}},
                                      {{1.28f, -0.7f}, {1.45f, -0.7f}, {1.45f, 0}, {1.28f, 0}}};

// A strip of paint goes from rung to rung, like a ladder.
struct Rung {
    Vector2 Left, Right;
};
// An arrow to the right; a bend to the left mirrors it. It is stretched along the road, so that a driver's low view
// shows it in its true shape.
const std::vector<Rung> ArrowStem = {{{-1, -5}, {-0.5f, -5}},
                                     {{-1, 0.2f}, {-0.5f, -0.1f}},
                                     {{-0.8f, 1.55f}, {-0.42f, 0.5f}},
                                     {{-0.38f, 2.3f}, {-0.12f, 0.85f}},
                                     {{0.25f, 2.45f}, {0.25f, 0.95f}}};
const std::vector<Rung> ArrowHead = {
    {{0.2f, -0.9f}, {0.2f, -0.9f}}, {{0.2f, 1.5f}, {1.3f, 1.5f}}, {{0.2f, 4.7f}, {0.2f, 4.7f}}};

Mesh MakeArrow(bool toLeft) {
    constexpr float Longest = 1.5f;  // metres of a piece, to follow the road over a crest
    Mesh arrow;
    // An arrow lies on other paint: the paint with which PaintArrow hides a dash of the centre line.
    const auto place = [&](Vector2 at) { return Vector3{toLeft ? -at.X : at.X, at.Y, Thickness}; };
    for (const std::vector<Rung>& strip : {ArrowStem, ArrowHead})
        for (std::size_t i = 1; i < strip.size(); ++i) {
            const Rung &from = strip[i - 1], &to = strip[i];
            const float pieces = std::ceil(Length(to.Left - from.Left) / Longest);
            const auto rung = [&](float piece) {
                return Rung{Lerp(from.Left, to.Left, piece / pieces), Lerp(from.Right, to.Right, piece / pieces)};
            };
            for (float piece = 0; piece < pieces; ++piece) {
                Rung near = rung(piece), far = rung(piece + 1);
                if (toLeft) std::swap(near, far);  // else the mirrored arrow would face down
                arrow.Quad(place(near.Left), place(far.Left), place(far.Right), place(near.Right));
            }
        }
    return arrow;
}

Mesh Resized(Mesh mesh, float width, float length) {
    for (Vertex& vertex : mesh.Vertices) vertex.Position = vertex.Position * Vector3{width, length, 1};
    return mesh;
}

}  // namespace

void RoadMarks::FindCuts(const Spline& center) {
    // The dashes of the centre line are measured in straight lines between these cuts. That makes the road seem a
    // little shorter than it is.
    const std::vector<SplineFrame> cuts = CutSpline(center, 0, 1);
    _dashedLength = 0;
    for (std::size_t i = 1; i < cuts.size(); ++i) _dashedLength += Distance(cuts[i - 1].Position, cuts[i].Position);
    // The road's mesh has more cuts in the bends, so that these look round. The paint needs all of them.
    _cuts.clear();
    float along = 0;
    for (const SplineFrame& frame : RoundBends(cuts)) {
        if (!_cuts.empty()) along += Distance(_cuts.back().Frame.Position, frame.Position);
        _cuts.push_back({frame, along});
    }
}

// The place on the straight line between two cuts. The road's curve lies centimetres beside it: paint on the curve
// would sink into the road.
SplineFrame RoadMarks::FrameOnRoad(float fraction) const {
    const float along = (fraction - std::floor(fraction)) * _cuts.back().Distance;
    // The search leaves out the first and the last cut, so that there is always a cut on both sides of the place.
    const auto next = std::ranges::upper_bound(_cuts.begin() + 1, _cuts.end() - 1, along, {}, &Cut::Distance);
    const Cut &from = *std::prev(next), &to = *next;
    const float t = InverseLerp(from.Distance, to.Distance, along);
    SplineFrame frame = from.Frame;
    frame.Position = Lerp(from.Frame.Position, to.Frame.Position, t);
    frame.Right = Lerp(from.Frame.Right, to.Frame.Right, t);
    frame.Up = Lerp(from.Frame.Up, to.Frame.Up, t);
    return frame;
}

void RoadMarks::Paint(Track& track, const Mesh& shape, const std::string& color, float along, float right) const {
    const Spline& center = *track.CenterLine();
    const std::uint32_t paint = PackColor(track.TrackBuilder->PaletteColor(color));
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin("road-paint");
    for (const Vertex& vertex : shape.Vertices) {
        const float at = along + vertex.Position.Y, aside = right + vertex.Position.X;
        const SplineFrame frame = FrameOnRoad(at / center.Length());
        const Vector2 wearUv{aside, at / WearStep(center.Length())};  // the point's place in the picture of the wear
        mesh->Add({frame.Position + frame.Right * aside + frame.Up * (Thickness + vertex.Position.Z), frame.Up, paint,
                   wearUv});
    }
    mesh->Indices = shape.Indices;
    mesh->Parts.front().Count = static_cast<std::uint32_t>(mesh->Indices.size());
    auto& renderer = Object::Create("Road mark", track.RootObject).Add<MeshRenderer>();
    renderer.CastsShadow = false;
    renderer.SetMesh(mesh);
    renderer.AddLevel(SeenTo, nullptr);
    const RoadLoft* road = track.TrackBuilder->Owner().GetInChildren<RoadLoft>(InactiveToo);
    if (road && Window::IsOpen()) renderer.SetMaterial("road-paint", WornPaint(road->Wear, *track.TrackBuilder));
}

void RoadMarks::PaintGrid(Track& track) const {
    constexpr float Nose = 2.5f;  // metres before a car's middle
    const Spline& center = *track.CenterLine();
    for (std::size_t i = 0; i < track.StartPositions.size(); ++i) {
        const Vector3 slot = track.StartPositions[i]->Position();
        const float fraction = center.Nearest(slot).Fraction;
        const SplineFrame frame = center.FrameAt(fraction);
        const float along = fraction * center.Length() + Nose, right = Dot(slot - frame.Position, frame.Right);
        Paint(track, FillPolygons(GridBox), Color, along, right);
        // The number lies beside the car, where it can still be read.
        const Mesh number = Resized(MakeLettering(std::to_string(i + 1)), 1.1f, 1.7f);
        const float towardsMiddle = right > 0 ? -2.5f : 2.5f;
        Paint(track, number, Color, along - 2.6f, right + towardsMiddle);
    }
}

// The dashed line in the middle of the road. Each dash is followed by a gap of the same length. Null for a road without
// such a line.
static const RoadLayer* DashedLineOf(const Track& track) {
    const RoadLoft* road = track.TrackBuilder->Owner().GetInChildren<RoadLoft>(InactiveToo);
    if (!road) return nullptr;
    const auto line = std::ranges::find_if(road->Layers, [](const RoadLayer& layer) {
        const bool liesInMiddle = !layer.Section.empty() && layer.Section.front().X * layer.Section.back().X < 0;
        return layer.Stripe > 0 && liesInMiddle;
    });
    return line == road->Layers.end() ? nullptr : &*line;
}

RoadMarks::Dash RoadMarks::DashAt(const Track& track, const RoadLayer& line, float along) const {
    const float roadLength = track.CenterLine()->Length();
    // A dash is a little longer than line.Stripe says, as the road is a little longer than _dashedLength.
    const float dashLength = line.Stripe * roadLength / _dashedLength;
    const float dashAndGap = 2 * dashLength;
    const float dashesBefore = std::floor(std::fmod(along, roadLength) / dashAndGap);
    return {dashesBefore * dashAndGap, dashLength};
}

bool RoadMarks::IsCovered(const Track& track, float from, float to) const {
    const Spline& center = *track.CenterLine();
    return std::ranges::any_of(track.ObjectsOnTrack, [&](const Ref<ObjectOnTrack>& object) {
        if (!object->CoversRoad) return false;
        const SplinePoint nearest = center.Nearest(object->Owner().Position());
        const float ahead = nearest.Fraction * center.Length() - (from + to) / 2;
        const float away = std::abs(std::remainder(ahead, center.Length()));  // by the shorter way round the track
        return nearest.Distance < track.RoadWidth / 2 && away < (to - from) / 2 + object->Size;
    });
}

void RoadMarks::PaintOverDash(Track& track, const RoadLayer& line, float from) const {
    // Metres. The paint is larger than the dash: otherwise the dash's edge would show when seen from the side.
    constexpr float HalfWidth = 0.4f, Beyond = 0.3f;
    constexpr int Pieces = 4;  // to follow the road over a crest
    const float piece = (line.Stripe + 2 * Beyond) / Pieces;
    std::vector<Outline> pieces;
    for (int i = 0; i < Pieces; ++i) {
        const float start = piece * static_cast<float>(i), end = piece * static_cast<float>(i + 1);
        pieces.push_back({{-HalfWidth, start}, {HalfWidth, start}, {HalfWidth, end}, {-HalfWidth, end}});
    }
    const std::string& colorOfGaps = line.StripeColor;  // looks like the road
    Paint(track, FillPolygons(pieces), colorOfGaps, from - Beyond, 0);
}

void RoadMarks::PaintName(Track& track, const std::string& name, float wanted) const {
    float along = wanted;
    if (const RoadLayer* line = DashedLineOf(track)) {
        Dash dash = DashAt(track, *line, wanted);
        constexpr std::array Moves = {0, 2, -2, 4, -4};  // dash lengths; even, so that each leads to a dash, not a gap
        const auto move = std::ranges::find_if(Moves, [&](int lengths) {
            const float from = dash.From + static_cast<float>(lengths) * dash.Length;
            const float end = from + 3 * dash.Length;  // a dash, the gap for the name, and the next dash
            return !IsCovered(track, from, end);
        });
        if (move == Moves.end()) return;
        dash.From += static_cast<float>(*move) * dash.Length;
        const float gap = dash.From + dash.Length;
        PaintOverDash(track, *line, dash.From);
        PaintOverDash(track, *line, gap + dash.Length);
        along = gap + (dash.Length - NameLength) / 2;
    }
    constexpr float WidestName = 8.5f;         // metres
    constexpr float UsualStretch = 3;          // how much broader the letters get, unless that makes the name too wide
    const Mesh letters = MakeLettering(name);  // 1 metre high
    const float stretch = std::min(UsualStretch, WidestName / letters.GetBounds().Size().X);
    Paint(track, Resized(letters, stretch, NameLength), NameColor, along, 0);
}

// The arrow moves a little, and takes the place of a dash of the centre line.
void RoadMarks::PaintArrow(Track& track, bool toLeft, float wanted) const {
    float along = wanted;
    if (const RoadLayer* line = DashedLineOf(track)) {
        const Dash dash = DashAt(track, *line, wanted);
        PaintOverDash(track, *line, dash.From);
        along = dash.From + dash.Length / 2;
    }
    Paint(track, MakeArrow(toLeft), Color, along, 0);
}

void RoadMarks::PaintArrowsAndNames(Track& track) const {
    const Spline& center = *track.CenterLine();
    const float length = center.Length(), finish = center.Nearest(track.Goal->Owner().Position()).Fraction * length;
    std::vector<std::string> names = Names;
    const std::vector<std::string>& sponsors = track.TrackBuilder->Sponsors;
    names.insert(names.end(), sponsors.begin(), sponsors.end());
    std::size_t painted = 0;  // names
    // The search goes once round the track. `at` and `lastCorner` are metres driven since the finish line.
    float lastCorner = GridReach;
    for (float at = GridReach; at < length - GridReach; at += Step) {
        const float radius = center.FrameAt((finish + at) / length).Radius;
        const bool isStraight = radius == 0 || std::abs(radius) > CornerRadius;
        if (isStraight) continue;
        const float room = at - lastCorner;  // metres since the road last bent; inside a corner this is one Step
        const bool turnsLeft = radius < 0;
        const float arrowAlong = finish + at - ArrowAhead;
        if (room > ArrowRoom) PaintArrow(track, turnsLeft, arrowAlong);
        if (room > NameRoom && !names.empty()) {
            const float nameAlong = arrowAlong - room / 2;  // a little before the middle of the straight
            PaintName(track, names[painted % names.size()], nameAlong);
            ++painted;
        }
        lastCorner = at;
    }
}

void RoadMarks::Execute(Track& track) {
    if (!track.CenterLine() || track.CenterLine()->Length() <= 0 || !Builder()->IsSeen) return;
    FindCuts(*track.CenterLine());
    PaintGrid(track);
    if (track.Goal) PaintArrowsAndNames(track);
}

static RegisterComponent<RoadMarks> registered("RoadMarks");

}  // namespace vexa
