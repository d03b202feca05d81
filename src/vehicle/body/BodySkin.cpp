#include "vehicle/body/BodySkin.h"

#include <algorithm>

namespace vexa {

using namespace engine;

// Lengths are metres: x from the car's middle to the right, y from the ground up, z from the middle between the axles
// to the nose. The body is a block. Its flanks reach from the floor up to the shoulders, and the deck lies between the
// shoulders. The cabin stands on the deck.

float LineAt(const std::vector<Vector2>& line, float x) {
    if (line.empty()) return 0;
    if (x <= line.front().X) return line.front().Y;
    for (std::size_t i = 1; i < line.size(); ++i)
        if (x <= line[i].X) return MapTo(x, line[i - 1].X, line[i].X, line[i - 1].Y, line[i].Y);
    return line.back().Y;
}

BodySkin::BodySkin(const CarValues& values)
    : _design(CarBodyDesign::Of(values)),
      _frontAxle(values.FrontRightWheelPos.Z),
      _rearAxle(values.RearRightWheelPos.Z),
      _wheelRadius(values.WheelRadius),
      _archRadius(values.WheelRadius + _design.Arches.Gap),
      _widest(std::ranges::max(_design.Plan, {}, &Vector2::Y).Y),
      _rows{MakeRows(0), MakeRows(1), MakeRows(2)},
      _nosePath(FacePath(1)),
      _tailPath(FacePath(-1)),
      _well(MakeWell()) {}

float BodySkin::ShoulderAt(float z) const { return LineAt(_design.Shoulder, z); }
float BodySkin::HalfWidthAt(float z) const { return LineAt(_design.Plan, z); }

float BodySkin::BottomAt(float z) const {
    return z < _rearAxle ? std::max(_design.Floor, _design.TailFloor) : _design.Floor;
}

// How wide the body is at the height `y`: 1 is its full width at `z`.
float BodySkin::WidthShare(float z, float y) const {
    const float bodyHeight = std::max(ShoulderAt(z) - _design.Floor, 0.05f);
    const float up = (y - _design.Floor) / bodyHeight;  // 0 at the floor, 1 at the shoulder
    return LineAt(_design.Section, up);
}

float BodySkin::DeckAt(float x, float z) const {
    const float half = std::max(HalfWidthAt(z) - _design.Bevel, 0.1f);
    const float aside = std::min(std::abs(x) / half, 1.0f);  // 0 in the car's middle, 1 at the shoulder
    // The deck is nearly level in the middle. Beyond its fold it falls to the shoulder.
    const float rise =
        aside < DeckFold ? Lerp(1.0f, 0.8f, aside / DeckFold) : Lerp(0.8f, 0.0f, (aside - DeckFold) / (1 - DeckFold));
    return ShoulderAt(z) + _design.Crown * rise;
}

// The upper edge of the windows is an arch: it rises by Crown from the sides to the car's middle.
float BodySkin::RoofEdgeAt(float x, float z) const {
    const BodyCabin& cabin = _design.Cabin;
    const float heightAtSides =
        MapToClamped(z, cabin.RoofBack.X, cabin.RoofFront.X, cabin.RoofBack.Y, cabin.RoofFront.Y);
    const float aside = std::min(std::abs(x) / (HalfWidthAt(z) * cabin.RoofWidth), 1.0f);  // 0 in the car's middle
    return heightAtSides + cabin.Crown * (1 - aside);
}

// The roof lies on the windows' upper edge like a plate, as thick as Crown.
float BodySkin::RoofAt(float x, float z) const { return RoofEdgeAt(x, z) + _design.Cabin.Crown; }

// The hollow in which people sit: it reaches from the shelf behind them to the dashboard.
BodyWell BodySkin::MakeWell() const {
    const BodyCabin& cabin = _design.Cabin;
    if (cabin.IsOpen) return {};  // without a cabin, the driver sits in the open on the deck
    // All in metres.
    constexpr float Shelf = 0.08f, Dashboard = 0.3f;  // how far each of them reaches into the cabin
    constexpr float Depth = 0.42f;                    // from the shoulders down to the floor of the hollow
    constexpr float AboveFloor = 0.08f;               // at least, between the floors of the car and of the hollow
    constexpr float Gap = 0.015f;                     // on each side, between the hollow and the hole in the deck
    const float back = cabin.BackBase + Shelf, front = cabin.WindscreenBase - Dashboard;
    const float halfHole = (std::min(HalfWidthAt(back), HalfWidthAt(front)) - _design.Bevel) * HoleShare();
    return {back, front, halfHole - Gap, std::max(ShoulderAt(0) - Depth, _design.Floor + AboveFloor)};
}

// The heights of the flanks' edges, from 0 at the floor to 1 at the shoulder.
std::vector<float> BodySkin::MakeRows(int detail) const {
    const bool isCoarsest = detail == 2, isFinest = detail == 0;
    std::vector<float> rows;
    // Leaves out an edge that would lie close to the shoulder or to another edge.
    const auto add = [&](float row) {
        const bool isKnown = std::ranges::any_of(rows, [row](float known) { return std::abs(known - row) < 0.05f; });
        if (row > 0 && row < 0.95f && !isKnown) rows.push_back(row);
    };
    rows.push_back(0);
    if (isCoarsest) return rows;
    for (const Vector2& point : _design.Section) add(point.X);
    if (!isFinest) return rows;  // in order already, as the points of Section are
    const auto addHeight = [&](float height, float end) {
        add((height - _design.Floor) / (ShoulderAt(end) - _design.Floor));
    };
    // A point of Nose or Tail is a height, and how far the body stands back there.
    for (const Vector2& point : _design.Nose) addHeight(point.X, NoseEnd());
    for (const Vector2& point : _design.Tail) addHeight(point.X, TailEnd());
    std::ranges::sort(rows);
    return rows;
}

// The way round one end of the car, seen from above. It begins in the middle of the nose or the tail, goes to the right
// corner, and on along the flank to the other end of the car.
std::vector<BodySkin::FaceStep> BodySkin::FacePath(float side) const {
    const float end = side > 0 ? NoseEnd() : TailEnd();
    const float flankStart = end - side * _design.Bevel;  // the corner between nose or tail and flank is bevelled
    const float half = HalfWidthAt(flankStart);
    std::vector<FaceStep> path{{{0, end}, {}},
                               {{half - _design.Bevel, end}, {}},
                               {{half - _design.Bevel * 0.3f, end - side * _design.Bevel * 0.3f}, {}},
                               {{half, flankStart}, {}}};
    std::vector<float> bends;  // z of the points where the flank bends, from this end of the car to the other
    for (const Vector2& point : _design.Plan)
        if ((flankStart - point.X) * side > 0.01f) bends.push_back(point.X);
    std::ranges::sort(bends, [side](float a, float b) { return a * side > b * side; });
    for (const float z : bends) path.push_back({{HalfWidthAt(z), z}, {}});

    // The direction straight away from the skin, between step `i` and the next one.
    const auto outwards = [&](std::size_t i) {
        const Vector2 way = Normalized(path[i + 1].At - path[i].At);
        return Vector2{-way.Y, way.X} * side;
    };
    path.front().Out = outwards(0);
    for (std::size_t i = 1; i < path.size(); ++i) {
        path[i].Along = path[i - 1].Along + Distance(path[i - 1].At, path[i].At);
        const Vector2 before = outwards(i - 1), after = i + 1 < path.size() ? outwards(i) : before;
        // Longer than 1 at a bend, so that a layer on the skin is equally thick everywhere.
        path[i].Out = (before + after) / (1 + Dot(before, after));
    }
    return path;
}

// `aside` is the distance from the car's middle, measured along the path; it is negative on the left.
Vector3 BodySkin::OnFace(const std::vector<FaceStep>& path, float aside, float height, float out) const {
    const float along = std::abs(aside);
    std::size_t next = 1;
    while (next + 1 < path.size() && along > path[next].Along) ++next;
    const FaceStep &from = path[next - 1], &to = path[next];
    const float share = (along - from.Along) / (to.Along - from.Along);
    Vector2 point = from.At + (to.At - from.At) * share;  // x and z
    point.X *= WidthShare(point.Y, height);
    point += (from.Out + (to.Out - from.Out) * share) * out;
    return Bend({std::copysign(point.X, aside), height, point.Y});
}

Vector3 BodySkin::On(BodySide side, Vector2 at, float out) const {
    if (side == BodySide::Nose) return OnFace(_nosePath, at.X, at.Y, out);
    if (side == BodySide::Tail) return OnFace(_tailPath, at.X, at.Y, out);
    if (side == BodySide::Flank) {  // the right one; the left one is its mirror image
        const float z = at.X, height = at.Y;
        return Bend({HalfWidthAt(z) * WidthShare(z, height) + out, height, z});
    }
    const float x = at.X, z = at.Y;
    if (side == BodySide::Deck) return Bend({x, DeckAt(x, z) + out, z});
    return {x, RoofAt(x, z) + out, z};
}

// The skin bends at its edges, and so must a plate that lies on it. Returns the first coordinate of each edge, as `On`
// takes it. The deck's folds are left out: they are slight, and plates pass straight over them.
std::vector<float> BodySkin::EdgesAlong(BodySide side) const {
    std::vector<float> edges;
    if (side == BodySide::Flank)
        for (const Vector2& point : _design.Plan) edges.push_back(point.X);
    if (side == BodySide::Nose || side == BodySide::Tail)
        for (const FaceStep& step : side == BodySide::Nose ? _nosePath : _tailPath) {
            edges.push_back(step.Along);
            edges.push_back(-step.Along);
        }
    return edges;
}

// The same for the second coordinate of each edge. On a flank this is a height, which changes along the car: `at` says
// where to take it.
std::vector<float> BodySkin::EdgesAcross(BodySide side, Vector2 at) const {
    std::vector<float> edges;
    if (side == BodySide::Roof) return edges;
    if (side == BodySide::Deck) {
        for (const Vector2& point : _design.Shoulder) edges.push_back(point.X);
        return edges;
    }
    float z = at.X;
    if (side == BodySide::Nose) z = NoseEnd();
    if (side == BodySide::Tail) z = TailEnd();
    for (const float row : _rows[0]) edges.push_back(_design.Floor + row * (ShoulderAt(z) - _design.Floor));
    return edges;
}

Vector3 BodySkin::Bend(Vector3 point) const {
    // Moves the point back from the block's flat end: by `profile` at its height, and by up to `bow` more towards the
    // corners. `side` is 1 for the nose and -1 for the tail.
    const auto bendEnd = [&](float side, float axle, float end, const std::vector<Vector2>& profile, float bow) {
        const float start = axle + side * _archRadius;
        const float share = (point.Z - start) / (end - start);  // 0 at the wheel arch, 1 at the end
        if (share <= 0) return;
        const float aside = point.X / std::max(HalfWidthAt(point.Z), 0.1f), floor = _design.Floor;
        // The profile is made for the body's height at its end. Where the body is higher, the profile is stretched.
        const float up = (point.Y - floor) / std::max(ShoulderAt(point.Z) - floor, 0.1f);
        const float back = LineAt(profile, floor + up * (ShoulderAt(end) - floor)) + bow * aside * aside;
        constexpr float Most = 1.2f;  // for points that stand out beyond the end
        point.Z -= side * std::min(share, Most) * back;
    };
    if (point.Z > 0)
        bendEnd(1, _frontAxle, NoseEnd(), _design.Nose, _design.NoseBow);
    else
        bendEnd(-1, _rearAxle, TailEnd(), _design.Tail, _design.TailBow);
    return point;
}

// The picture that paints the car shows its skin laid flat, with the tail on the left. It is 1000 units long and high.
// - Its rows, from above: left flank 0 to 150, deck 150 to 510, right flank 510 to 660, roof 680 to 940. Below the roof
//   lies a plain spot of each paint.
// - Its columns, from the left: face of the tail 0 to 100, body 100 to 900, face of the nose 900 to 1000.
static constexpr float TailColumn = 100, NoseColumn = 900;
static constexpr float DeckMiddle = 330, RoofMiddle = 810;
// How far the skin reaches in these areas. At the outer edges of faces, flanks and roof, a few units stay unused.
static constexpr float FaceLength = 95, HalfDeck = 180, FlankBreadth = 147, HalfRoof = 125;

static Vector2 FromPicture(float column, float row) { return {column / 1000, 1 - row / 1000}; }

float BodySkin::PictureColumn(float z) const {
    return TailColumn + (NoseColumn - TailColumn) * MapTo(z, TailEnd(), NoseEnd(), 0, 1);
}

// Where the car gets narrower, only the outer parts of the picture are squeezed. So stripes in the middle keep their
// breadth.
float BodySkin::DeckRow(float x, float z) const {
    constexpr float Kept = 0.62f;  // share of half the deck on which the picture isn't squeezed
    const float half = HalfWidthAt(z);
    const float widthShare = half / _widest;                 // 1 where the car is widest
    const float aside = std::min(std::abs(x) / half, 1.0f);  // 0 in the car's middle, 1 at the shoulder
    const float share = aside <= Kept ? aside * widthShare : MapTo(aside, Kept, 1, Kept * widthShare, 1);
    return std::copysign(HalfDeck * share, x);
}

float BodySkin::BelowShoulder(float y, float z) const {
    const float shoulder = ShoulderAt(z);
    return std::clamp((shoulder - y) / std::max(shoulder - _design.Floor, 0.1f), 0.0f, 1.0f);
}

Vector2 BodySkin::UvAt(Vector3 point) const {
    const bool isFlank = point.Y < ShoulderAt(point.Z) - _design.Bevel * 0.5f;
    const float row = isFlank ? std::copysign(HalfDeck + FlankBreadth * BelowShoulder(point.Y, point.Z), point.X)
                              : DeckRow(point.X, point.Z);
    return FromPicture(PictureColumn(point.Z), DeckMiddle + row);
}

Vector2 BodySkin::FlankAt(Vector2 uv) const {
    const float z = MapTo(uv.X * 1000, TailColumn, NoseColumn, TailEnd(), NoseEnd());
    const float below = (std::abs((1 - uv.Y) * 1000 - DeckMiddle) - HalfDeck) / FlankBreadth;
    const float shoulder = ShoulderAt(z);
    return {z, shoulder - below * std::max(shoulder - _design.Floor, 0.1f)};
}

Vector2 BodySkin::FaceUvAt(Vector3 point) const {
    const bool isNose = point.Z > 0;
    const float end = isNose ? NoseEnd() : TailEnd();
    const float down = FaceLength * BelowShoulder(point.Y, end);
    return FromPicture(isNose ? NoseColumn + down : TailColumn - down, DeckMiddle + DeckRow(point.X, end));
}

Vector2 BodySkin::RoofUvAt(Vector3 point) const {
    return FromPicture(PictureColumn(point.Z), RoofMiddle + HalfRoof * std::clamp(point.X / _widest, -1.0f, 1.0f));
}

Vector2 BodySkin::PlainUv(BodyLook paint) {
    float column = 200;
    if (paint == BodyLook::Second) column = 500;
    if (paint == BodyLook::Third) column = 800;
    return FromPicture(column, 980);
}

Vector2 BodySkin::MirroredUv(Vector2 uv) {
    constexpr float RoofStarts = 670, RoofEnds = 945;  // rows in the gaps before and behind the roof
    const float row = (1 - uv.Y) * 1000;
    const bool isPlainSpot = row >= RoofEnds;
    if (isPlainSpot) return uv;
    const float middle = row < RoofStarts ? DeckMiddle : RoofMiddle;
    return FromPicture(uv.X * 1000, 2 * middle - row);
}

}  // namespace vexa
