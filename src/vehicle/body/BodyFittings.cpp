#include <algorithm>
#include <ranges>
#include <span>

#include "engine/graphics/Shapes.h"
#include "engine/shapes/Lettering.h"
#include "vehicle/body/BodyMesh.h"

// What lies on a car's body or stands out of it: plates, blocks, tubes, doors, the boot's lid, exhausts, the number.
namespace vexa {

using namespace engine;

namespace {

// Gaps are the dark lines between panels. These values are for gaps that are plates, as at the boot's lid. The gaps
// around doors have their own, in AddDoor.
constexpr float GapWidth = 0.056f;  // metres
// Metres at each side of a gap, in which its dark fades into the paint. Without such soft sides, a thin line would look
// like a row of dots from a distance.
constexpr float GapSide = 0.021f;
constexpr float GapShade = 0.5f;  // brightness of a gap's middle; 1 is that of the paint
// Each level of detail, from the finest to the coarsest, leaves out what is too small for it. In metres:
constexpr float LeastLength[CarDetails] = {0, 0.11f, 0.8f};       // of the longest side of a plate or block
constexpr float LeastLampLength[CarDetails] = {0, 0.11f, 0.11f};  // lamps are seen from afar
constexpr float LeastBreadth[CarDetails] = {0, 0, 0.05f};         // of the other side of a plate

// Seen from outside the car, BodySkin::On counts from left to right on every side but the nose.
bool CountsToLeft(BodySide side) { return side == BodySide::Nose; }

// Returns coordinates from `from` to `to`, at most `longest` apart. There is one on each of the skin's `edges`, so that
// a plate can bend there as the skin does.
std::vector<float> Steps(float from, float to, const std::vector<float>& edges, float longest) {
    constexpr float TooClose = 0.004f;  // metres: an edge this close to the last step or to the end gets no step
    std::vector<float> steps{from};
    const auto addStepsTo = [&](float end) {
        const float start = steps.back();
        const int count = std::max(1, static_cast<int>(std::ceil((end - start) / longest)));
        for (int i = 1; i <= count; ++i)
            steps.push_back(start + (end - start) * static_cast<float>(i) / static_cast<float>(count));
    };
    std::vector<float> sorted = edges;
    std::ranges::sort(sorted);
    for (const float edge : sorted)
        if (edge > steps.back() + TooClose && edge < to - TooClose) addStepsTo(edge);
    addStepsTo(to);
    return steps;
}

bool IsLamp(BodyLook look) { return look == BodyLook::Lamp || look == BodyLook::TailLamp || look == BodyLook::Amber; }

// A flat disc in front of the skin, on a foot that follows it.
void AddRoundPlate(BodyMesh& body, const BodyPlate& plate, bool bothSides) {
    const int around = body.Detail == 0 ? 16 : 8;
    const float toRight = CountsToLeft(plate.On) ? -1.0f : 1.0f;
    const auto onSkin = [&](float right, float up, float out) {
        return body.Skin.On(plate.On, plate.At + Vector2{right * toRight, up}, out);
    };
    const Vector2 half = plate.Size * 0.5f;
    const Vector3 right = Normalized(onSkin(half.X, 0, 0) - onSkin(-half.X, 0, 0));
    const Vector3 out = Normalized(Cross(onSkin(0, half.Y, 0) - onSkin(0, -half.Y, 0), right));
    const Vector3 up = Cross(right, out), middle = onSkin(0, 0, 0);
    const auto angleOf = [around](int column) {
        return 2 * Pi * static_cast<float>(column) / static_cast<float>(around);
    };
    float lift = 0;  // metres by which the disc is raised, so that no skin comes through
    for (int i = 0; i < around; ++i)
        for (const float share : {0.5f, 1.0f}) {
            const Vector3 at = onSkin(std::cos(angleOf(i)) * half.X * share, std::sin(angleOf(i)) * half.Y * share, 0);
            lift = std::max(lift, Dot(at - middle, out));
        }
    // From the rim's foot over its edge to the middle.
    body.AddGrid(plate.Look, bothSides, 3, around + 1, [&](int row, int column) {
        // Each ring of points begins on the left and goes round counterclockwise.
        const float x = -std::cos(angleOf(column)), y = -std::sin(angleOf(column));
        const bool isFoot = row == 0, isMiddle = row == 2;
        if (isFoot) return BodyPoint{onSkin(x * (half.X + plate.Bevel), y * (half.Y + plate.Bevel), -0.01f)};
        const float share = isMiddle ? 0 : 1, bulge = isMiddle ? plate.Bevel * 0.5f : 0;
        const Vector3 at =
            middle + right * (x * half.X * share) + up * (y * half.Y * share) + out * (lift + plate.Out + bulge);
        // A lamp is brightest in its middle.
        return BodyPoint{at, UvOfSkin, IsLamp(plate.Look) && !isMiddle ? 0.72f : 1};
    });
}

void AddBoxPlate(BodyMesh& body, const BodyPlate& plate, bool bothSides) {
    const BodySkin& skin = body.Skin;
    const Vector2 half = plate.Size * 0.5f;
    const bool isBent = plate.On == BodySide::Nose || plate.On == BodySide::Tail;
    const float longest = body.Detail > 0 ? 1 : isBent ? 0.12f : 0.4f;
    std::vector<float> columns = Steps(plate.At.X - half.X, plate.At.X + half.X, skin.EdgesAlong(plate.On), longest);
    if (plate.Corner > 0) {
        columns.insert(columns.begin() + 1, columns.front() + plate.Corner);
        columns.insert(columns.end() - 1, columns.back() - plate.Corner);
        std::ranges::sort(columns);
    }
    std::vector<float> rows =
        Steps(plate.At.Y - half.Y, plate.At.Y + half.Y, skin.EdgesAcross(plate.On, plate.At), longest);
    // The dark of a thin gap fades into the paint along both its sides.
    const bool isGap = plate.Look == BodyLook::Gap, isUpright = plate.Size.X < plate.Size.Y;
    const bool fades = isGap && std::min(plate.Size.X, plate.Size.Y) <= GapWidth;
    if (fades) {
        std::vector<float>& acrossGap = isUpright ? columns : rows;
        acrossGap.insert(acrossGap.begin() + 1, acrossGap.front() + GapSide);
        acrossGap.insert(acrossGap.end() - 1, acrossGap.back() - GapSide);
        std::ranges::sort(acrossGap);  // an edge of the skin may lie within the gap's side
    }
    // Raised sides lead from the plate's face down to the skin: one more row and column at each end. A gap has no
    // raised sides: seen from behind the car, they would look like a row of dots. From afar no plate needs them.
    const bool hasSides = !isGap && body.Detail < 2;
    if (hasSides) {
        columns.insert(columns.begin(), columns.front());
        columns.push_back(columns.back());
        rows.insert(rows.begin(), rows.front());
        rows.push_back(rows.back());
    }
    const int lastColumn = static_cast<int>(columns.size()) - 1, lastRow = static_cast<int>(rows.size()) - 1;
    body.AddGrid(plate.Look, bothSides, lastRow + 1, lastColumn + 1, [&](int row, int fromLeft) {
        const int column = CountsToLeft(plate.On) ? lastColumn - fromLeft : fromLeft;
        const bool isOuterRow = row == 0 || row == lastRow, isOuterColumn = column == 0 || column == lastColumn;
        Vector2 at{columns[static_cast<std::size_t>(column)], rows[static_cast<std::size_t>(row)]};
        const float share = (at.X - plate.At.X) / half.X;  // -1 at one end, 1 at the other
        const float fromEnd = half.X - std::abs(at.X - plate.At.X);
        // A plate in the car's middle tapers towards both ends, any other plate only towards its outer or front end.
        const bool isInMiddle = plate.At.X == 0;
        float height = Lerp(1.0f, plate.Taper, isInMiddle ? std::abs(share) : (share + 1) / 2);
        // A cut corner takes from the height near each end.
        if (fromEnd < plate.Corner) height *= 1 - (plate.Corner - fromEnd) / half.Y;
        at.Y = plate.At.Y + (at.Y - plate.At.Y) * height;
        at.Y += plate.Lean * (isInMiddle ? std::abs(at.X) : at.X - plate.At.X);
        if (column == 0) at.X -= plate.Bevel;
        if (column == lastColumn) at.X += plate.Bevel;
        if (row == 0) at.Y -= plate.Bevel;
        if (row == lastRow) at.Y += plate.Bevel;
        const bool isFoot = hasSides && (isOuterRow || isOuterColumn);
        const bool isFaded = fades && (isUpright ? isOuterColumn : isOuterRow);
        return BodyPoint{skin.On(plate.On, at, isFoot ? -0.012f : plate.Out), UvOfSkin,
                         isGap && !isFaded ? GapShade : 1};
    });
}

// Metres from a wheel's hub to where the flank is free of the arch.
float ArchReach(const BodySkin& skin) { return skin.ArchRadius() + skin.Design().Arches.Lip + 0.025f; }

// The line down one end of a door, along the sill and up the other end. It bends round a wheel's arch.
// Points are z and height.
std::vector<Vector2> DoorOutline(const BodySkin& skin, float back, float front) {
    constexpr float OverSill = 0.07f, Rounding = 0.08f, Longest = 0.11f;
    constexpr int CornerSteps = 4;
    const CarBodyDesign& design = skin.Design();
    const float low = design.Floor + OverSill;
    const auto edges = [&](float z) { return skin.EdgesAcross(BodySide::Flank, {z, 0}); };
    const auto top = [&](float z) { return skin.ShoulderAt(z) - design.Bevel * 0.6f; };

    std::vector<Vector2> outline;
    std::vector<float> heights = Steps(low + Rounding, top(back), edges(back), Longest);
    for (const float y : std::views::reverse(heights)) outline.push_back({back, y});
    const auto addCorner = [&](Vector2 middle, float from) {
        for (int i = 1; i < CornerSteps; ++i) {
            const float angle = from + Pi / 2 * static_cast<float>(i) / CornerSteps;
            outline.push_back(middle + Vector2{std::cos(angle), std::sin(angle)} * Rounding);
        }
    };
    addCorner({back + Rounding, low + Rounding}, Pi);
    for (const float z : Steps(back + Rounding, front - Rounding, skin.EdgesAlong(BodySide::Flank), Longest))
        outline.push_back({z, low});
    addCorner({front - Rounding, low + Rounding}, -Pi / 2);
    for (const float y : Steps(low + Rounding, top(front), edges(front), Longest)) outline.push_back({front, y});

    const float reach = ArchReach(skin);
    for (Vector2& point : outline)
        for (const float axle : {skin.RearAxle(), skin.FrontAxle()}) {
            const Vector2 hub{axle, skin.WheelRadius()}, off = point - hub;
            if (Length(off) < reach) point = hub + Normalized(off) * reach;
        }
    return outline;
}

void AddDoor(BodyMesh& body, float back, float front) {
    // The gap around the door is broad enough to cover a pixel even when seen along the door.
    static constexpr Vector2 Profile[] = {
        {-0.023f, 1}, {-0.007f, 0.25f}, {0.007f, 0.25f}, {0.023f, 1}};  // metres aside, brightness
    constexpr float Out = 0.006f;
    const BodySkin& skin = body.Skin;
    const std::vector<Vector2> outline = DoorOutline(skin, back, front);
    const int count = static_cast<int>(outline.size());
    body.AddGrid(BodyLook::Gap, BothSides, count, static_cast<int>(std::size(Profile)), [&](int row, int column) {
        const auto at = [&](int i) { return outline[static_cast<std::size_t>(std::clamp(i, 0, count - 1))]; };
        const Vector2 way = Normalized(at(row + 1) - at(row - 1));
        const auto [aside, shade] = Profile[static_cast<std::size_t>(column)];
        return BodyPoint{skin.On(BodySide::Flank, at(row) + Vector2{way.Y, -way.X} * aside, Out), UvOfSkin, shade};
    });

    // The handle lies at the door's back, in front of both the gap and the rear wheel's arch.
    constexpr float HandleAhead = 0.13f;  // metres from the gap or arch to the handle's middle
    const float handleHeight = skin.ShoulderAt(back) - skin.Design().Bevel - 0.065f;
    const float reach = ArchReach(skin), aboveHub = handleHeight - skin.WheelRadius();
    const float frontOfArch = skin.RearAxle() + std::sqrt(std::max(reach * reach - aboveHub * aboveHub, 0.0f));
    AddPlate(body, {.On = BodySide::Flank,
                    .Look = BodyLook::Trim,
                    .At = {std::max(back, frontOfArch) + HandleAhead, handleHeight},
                    .Size = {0.13f, 0.022f},
                    .Out = 0.02f,
                    .Bevel = 0.006f});
}

void AddDoors(BodyMesh& body) {
    const std::vector<float>& gaps = body.Skin.Design().Doors;  // from the front; a door lies between two of them
    if (body.Detail > 0) return;
    for (std::size_t i = 1; i < gaps.size(); ++i) AddDoor(body, gaps[i], gaps[i - 1]);
}

// The boot's lid lies between the tail lamps and ends below them and the number plate.
void AddBootLid(BodyMesh& body) {
    const BodySkin& skin = body.Skin;
    const CarBodyDesign& design = skin.Design();
    if (body.Detail > 0 || design.Cabin.IsOpen) return;
    const float high = skin.ShoulderAt(skin.TailEnd()) - design.Bevel;
    constexpr float NoLampFound = 10;  // metres: too wide for a lid
    float half = NoLampFound;          // half the lid's width: it ends beside the nearest lamp
    float low = high;                  // the lid's lower end: below the lowest lamp or number plate
    for (const BodyPlate& plate : design.Plates) {
        if (plate.On != BodySide::Tail || (plate.Look != BodyLook::TailLamp && plate.Look != BodyLook::White)) continue;
        if (plate.At.X != 0) half = std::min(half, std::abs(plate.At.X) - plate.Size.X / 2 - 0.05f);
        low = std::min(low, plate.At.Y - plate.Size.Y / 2 - 0.045f);
    }
    low = std::max(low, skin.BottomAt(skin.TailEnd()) + 0.04f);
    // A car gets no lid if it has no tail lamps at its sides, or if they leave too little room.
    const bool isWidthGood = half >= 0.25f && half <= 1;
    const bool isHeightGood = high - low >= 0.1f;
    if (!isWidthGood || !isHeightGood) return;
    const auto addGap = [&](Vector2 at, Vector2 size) {
        AddPlate(body,
                 {.On = BodySide::Tail, .Look = BodyLook::Gap, .At = at, .Size = size, .Out = 0.006f, .Bevel = 0.002f});
    };
    addGap({half, (low + high) / 2}, {GapWidth, high - low});  // the lid's right end; AddPlate repeats it on the left
    addGap({0, low}, {half * 2, GapWidth});                    // its lower end
}

// The plate for the car's number: the white one in the middle of that side. Null when there is none.
const BodyPlate* NumberPlateOn(BodySide side, const CarBodyDesign& design) {
    if (design.NumberPlate.empty()) return nullptr;
    const auto found = std::ranges::find_if(design.Plates, [side](const BodyPlate& plate) {
        return plate.On == side && plate.Look == BodyLook::White && plate.At.X == 0;
    });
    return found == design.Plates.end() ? nullptr : &*found;
}

// The letters bend with the skin, as the plate does.
void AddNumberOn(BodyMesh& body, BodySide side, std::string_view text) {
    const BodyPlate* plate = NumberPlateOn(side, body.Skin.Design());
    if (!plate) return;
    Mesh letters = MakeLettering(text);
    const float size = std::min(plate->Size.Y * 0.74f, plate->Size.X * 0.9f / letters.GetBounds().Size().X);
    const float sizeToRight = CountsToLeft(side) ? -size : size;
    for (Vertex& vertex : letters.Vertices) {
        const Vector2 at = plate->At + Vector2{vertex.Position.X * sizeToRight, (vertex.Position.Y - 0.5f) * size};
        vertex.Position = body.Skin.On(side, at, plate->Out + 0.006f);
    }
    body.AddMesh(BodyLook::Dark, OneSide, letters, {});
}

// Pipes with a rolled lip, and dark inside.
void AddExhausts(BodyMesh& body) {
    // Each point is a distance from the pipe's end, in metres, and a share of the pipe's radius.
    static constexpr Vector2 Pipe[] = {{0.22f, 0.94f}, {0.05f, 0.94f}, {0.03f, 1.2f}, {0, 1.16f}, {0.004f, 0.84f}};
    static constexpr Vector2 Hole[] = {{0.004f, 0.84f}, {0.05f, 0.8f}, {0.05f, 0}};
    static constexpr Vector2 FarPipe[] = {{0.22f, 1}, {0, 1}}, FarHole[] = {{0, 1}, {0, 0}};
    const CarBodyDesign& design = body.Skin.Design();
    if (body.Detail > 1) return;
    const bool isNear = body.Detail == 0;
    for (const Vector3& end : design.Exhausts) {
        const bool bothSides = end.X != 0 && !design.SingleExhaust;
        const auto turn = [&](BodyLook look, std::span<const Vector2> profile) {
            const int around = isNear ? 12 : 6;
            body.AddGrid(look, bothSides, static_cast<int>(profile.size()), around + 1, [&](int row, int column) {
                const float angle = 2 * Pi * static_cast<float>(column) / static_cast<float>(around);
                const Vector2 point = profile[static_cast<std::size_t>(row)];
                const float radius = point.Y * design.ExhaustSize;
                // Seen from behind, each ring of points begins on the left and goes round counterclockwise.
                return BodyPoint{end + Vector3{-std::cos(angle) * radius, -std::sin(angle) * radius, point.X}};
            });
        };
        turn(BodyLook::Metal, isNear ? std::span<const Vector2>(Pipe) : FarPipe);
        turn(BodyLook::Dark, isNear ? std::span<const Vector2>(Hole) : FarHole);
    }
}

void AddPlateShape(BodyMesh& body, const BodyPlate& plate, bool bothSides) {
    if (plate.Round)
        AddRoundPlate(body, plate, bothSides);
    else
        AddBoxPlate(body, plate, bothSides);
}

// Glass that mirrors the sky, and a bulb that stands out of the glass a little, so that it is seen.
void AddHeadlight(BodyMesh& body, const BodyPlate& plate) {
    BodyPlate glass = plate, bulb = plate;
    glass.Look = BodyLook::Glass;
    bulb.Size = plate.Round ? plate.Size * 0.52f : Vector2{plate.Size.X * 0.6f, plate.Size.Y * 0.5f};
    bulb.Corner = 0;
    bulb.Out += 0.008f;
    bulb.Bevel *= 0.5f;
    AddPlate(body, glass);
    // AddPlate would take a large bulb for another headlight.
    AddPlateShape(body, bulb, BothSides);  // headlights always come in pairs
}

// Larger tail lamps have an indicator in their outer part.
void AddIndicator(BodyMesh& body, const BodyPlate& lamp) {
    BodyPlate indicator = lamp;
    indicator.Look = BodyLook::Amber;
    indicator.Size = {lamp.Size.X * 0.28f, lamp.Size.Y * 0.8f};
    indicator.At.X += lamp.Size.X * 0.32f;
    indicator.At.Y += lamp.Lean * lamp.Size.X * 0.32f;
    indicator.Out += 0.006f;
    indicator.Corner = 0;
    AddPlate(body, indicator);
}

}  // namespace

void AddPlate(BodyMesh& body, const BodyPlate& plate) {
    const bool isHeadlight = plate.Look == BodyLook::Lamp && plate.On == BodySide::Nose && plate.Size.Y > 0.09f;
    if (isHeadlight && body.Detail == 0) return AddHeadlight(body, plate);
    const auto [breadth, length] = std::minmax(plate.Size.X, plate.Size.Y);
    const bool isIndicator = plate.Look == BodyLook::Amber;
    const bool isSeenFromAfar = IsLamp(plate.Look) && !isIndicator;
    const float leastLength = isSeenFromAfar ? LeastLampLength[body.Detail] : LeastLength[body.Detail];
    if (length < leastLength || breadth < LeastBreadth[body.Detail]) return;
    const bool bothSides = plate.On == BodySide::Flank || plate.At.X != 0;
    AddPlateShape(body, plate, bothSides);
    const bool hasIndicator =
        plate.Look == BodyLook::TailLamp && !plate.Round && plate.Size.X >= 0.2f && plate.At.X != 0;
    if (hasIndicator && body.Detail == 0) AddIndicator(body, plate);
}

void AddBlock(BodyMesh& body, const BodyBlock& block) {
    if (std::max({block.Size.X, block.Size.Y, block.Size.Z}) < LeastLength[body.Detail]) return;
    Mesh shape = MakeBox(block.Size, body.Detail == 0 ? block.Bevel : 0);
    for (Vertex& vertex : shape.Vertices) {
        const float up = vertex.Position.Y / block.Size.Y + 0.5f;
        vertex.Position.X *= Lerp(1.0f, block.Taper.X, up);
        vertex.Position.Z *= Lerp(1.0f, block.Taper.Y, up);
    }
    body.AddMesh(block.Look, block.At.X != 0 && !block.Single, shape,
                 Matrix4::Transform(block.At, Quaternion::Euler(block.Turn), Vector3::One));
}

void AddTube(BodyMesh& body, const BodyTube& tube) {
    if (body.Detail > 1 || tube.Path.size() < 2) return;
    const std::vector<Vector3>& path = tube.Path;
    // The tube has a ring at each point of its path. Each ring has two axes, and turns as little as it can against the
    // ring before.
    std::vector<Vector3> firstAxes, secondAxes;
    Vector3 axis = Vector3::Up;
    for (std::size_t i = 0; i < path.size(); ++i) {
        const Vector3 before = i > 0 ? Normalized(path[i] - path[i - 1]) : Vector3{};
        const Vector3 after = i + 1 < path.size() ? Normalized(path[i + 1] - path[i]) : Vector3{};
        const Vector3 way = Normalized(before + after);
        const bool startsUpright = i == 0 && std::abs(way.Y) > 0.9f;
        if (startsUpright) axis = Vector3::Right;  // an axis of the ring can't lie along the tube
        axis = Normalized(ProjectOnPlane(axis, way));
        firstAxes.push_back(axis);
        secondAxes.push_back(Cross(way, axis));
    }
    const int around = body.Detail == 0 ? (tube.Radius > 0.06f ? 10 : 6) : 4;
    const bool isInMiddle = std::ranges::all_of(path, [](Vector3 point) { return point.X == 0; });
    body.AddGrid(tube.Look, !isInMiddle, static_cast<int>(path.size()), around + 1, [&](int row, int column) {
        const std::size_t i = static_cast<std::size_t>(row);
        const float angle = 2 * Pi * static_cast<float>(column) / static_cast<float>(around);
        return BodyPoint{path[i] + (firstAxes[i] * std::cos(angle) + secondAxes[i] * std::sin(angle)) * tube.Radius};
    });
}

void AddNumber(BodyMesh& body, std::string_view text) {
    for (const BodySide side : {BodySide::Nose, BodySide::Tail}) AddNumberOn(body, side, text);
}

void AddFittings(BodyMesh& body) {
    const CarBodyDesign& design = body.Skin.Design();
    AddDoors(body);
    AddBootLid(body);
    AddExhausts(body);
    for (const BodyPlate& plate : design.Plates) AddPlate(body, plate);
    for (const BodyBlock& block : design.Blocks) AddBlock(body, block);
    for (const BodyTube& tube : design.Tubes) AddTube(body, tube);
}

}  // namespace vexa
