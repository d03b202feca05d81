#include <algorithm>
#include <array>

#include "vehicle/body/BodyMesh.h"

namespace vexa {

using namespace engine;

namespace {

// A cut through the body, from the sill up and over to the middle of the deck.
struct Station {
    float Z, Bottom;  // metres: place along the car, and height of the cut's lower end
    float Inset = 0;  // metres by which the cut is smaller all around, for the bevelled ends of the car
};

constexpr int Coarsest = CarDetails - 1;            // the last level of detail; 0 is the finest
constexpr int ArchSteps[CarDetails] = {14, 6, 3};   // steps round an arch, for each level of detail
constexpr int FaceColumns[CarDetails] = {7, 3, 2};  // points across each flat end, from the middle to the corner
constexpr float HoleEdge = 0.03f;  // metres over which the deck closes at either end of the hole for the seats

// The edge of a wheel arch at an angle in 0..180, seen from the right: 0 is behind the wheel.
Vector2 ArchPoint(const BodySkin& skin, float axle, float radius, float degrees) {
    // 1 makes a circle; the smaller it is, the more the arch looks like a box with round corners.
    const float exponent = 2 / (2 + 3 * skin.Design().Arches.Square);
    const float c = std::cos(degrees * DegreesToRadians), s = std::sin(degrees * DegreesToRadians);
    return {axle - std::copysign(std::pow(std::abs(c), exponent), c) * radius,
            skin.WheelRadius() + std::pow(std::max(s, 0.0f), exponent) * radius};
}

void AddArchStations(const BodySkin& skin, float axle, int steps, std::vector<Station>& stations) {
    const float radius = skin.ArchRadius();
    stations.push_back({axle - radius, skin.BottomAt(axle - radius)});
    for (int i = 0; i <= steps; ++i) {
        const Vector2 at = ArchPoint(skin, axle, radius, 180.0f * static_cast<float>(i) / static_cast<float>(steps));
        stations.push_back({at.X, std::max(at.Y, skin.BottomAt(at.X))});
    }
    stations.push_back({axle + radius, skin.BottomAt(axle + radius)});
}

// Adds stations at both ends of the deck's hole for the seats. Without them the hole would narrow to a point.
void AddWellStations(const BodySkin& skin, std::vector<Station>& stations) {
    const BodyWell& well = skin.Well();
    for (const float z : {well.Back - HoleEdge, well.Back, well.Front, well.Front + HoleEdge}) {
        const auto next = std::ranges::lower_bound(stations, z, {}, &Station::Z);
        const Station& before = *std::prev(next);
        stations.insert(next, {z, MapTo(z, before.Z, next->Z, before.Bottom, next->Bottom)});
    }
}

// Whether the deck has a hole for the seats. In a car without a cabin, the seats stand on the deck.
bool HasHole(const BodySkin& skin, int detail) { return detail < Coarsest && !skin.Design().Cabin.IsOpen; }

// Whether a station lies in the hole. At each end of the hole stands one station, and another one HoleEdge farther out.
// Only the first of these two lies in the hole, so the limit is halfway between them.
bool IsInHole(const BodySkin& skin, float z) {
    const BodyWell& well = skin.Well();
    return z > well.Back - HoleEdge / 2 && z < well.Front + HoleEdge / 2;
}

// All cuts from tail to nose: one at each z where the skin has an edge across the car, and more where the skin is bent.
std::vector<Station> Stations(const BodySkin& skin, int detail) {
    const CarBodyDesign& design = skin.Design();
    const float bevel = design.Bevel, tail = skin.TailEnd(), nose = skin.NoseEnd();
    std::vector<Station> stations{{tail, skin.BottomAt(tail), bevel}};
    if (detail == 0) stations.push_back({tail + bevel * 0.3f, skin.BottomAt(tail), bevel * 0.3f});
    stations.push_back({tail + bevel, skin.BottomAt(tail)});
    // The skin has an edge at each point of the lines Shoulder and Plan. The X of such a point is the edge's z.
    std::vector<float> edges;
    for (const auto* line : {&design.Shoulder, &design.Plan})
        for (const Vector2& point : *line) edges.push_back(point.X);
    std::ranges::sort(edges);
    // Where the skin is bent, two stations are at most this many metres apart: larger faces would look flat there.
    const float widestGap = detail == 0 ? 0.13f : 0.5f;
    // Adds stations between the last one and `to`, but none at `to` itself.
    const auto fillGapTo = [&](float to) {
        const float from = stations.back().Z;
        const int steps = std::max(1, static_cast<int>(std::ceil((to - from) / widestGap)));
        for (int i = 1; i < steps; ++i) {
            const float z = from + (to - from) * static_cast<float>(i) / static_cast<float>(steps);
            stations.push_back({z, skin.BottomAt(z)});
        }
    };
    // Adds the stations between two places, but none at the places themselves.
    const auto addBetween = [&](float from, float to) {
        const bool isBent = from < skin.RearAxle() || to > skin.FrontAxle();  // only the two ends are bent
        for (const float edge : edges)
            if (edge > std::max(from, stations.back().Z) + 0.02f && edge < to - 0.02f) {
                if (isBent) fillGapTo(edge);
                stations.push_back({edge, skin.BottomAt(edge)});
            }
        if (isBent) fillGapTo(to);
    };
    float from = tail + bevel;
    if (!design.Arches.IsOpen)
        for (const float axle : {skin.RearAxle(), skin.FrontAxle()}) {
            addBetween(from, axle - skin.ArchRadius());
            AddArchStations(skin, axle, ArchSteps[detail], stations);
            from = axle + skin.ArchRadius();
        }
    addBetween(from, nose - bevel);
    stations.push_back({nose - bevel, skin.BottomAt(nose)});
    if (detail == 0) stations.push_back({nose - bevel * 0.3f, skin.BottomAt(nose), bevel * 0.3f});
    stations.push_back({nose, skin.BottomAt(nose), bevel});
    if (HasHole(skin, detail)) AddWellStations(skin, stations);
    return stations;
}

// The points of a station, before BodySkin::Bend gives the car's ends their real shape.
std::vector<Vector3> Ring(const BodySkin& skin, const Station& station, int detail) {
    const CarBodyDesign& design = skin.Design();
    const float z = station.Z, inset = station.Inset, bevel = design.Bevel;
    const float shoulder = skin.ShoulderAt(z), half = skin.HalfWidthAt(z);
    const float flankTop = shoulder - bevel;  // above this height, the bevel leads over to the deck
    const float bottom = std::min(station.Bottom + inset, flankTop - 0.02f);
    std::vector<Vector3> ring;
    const auto add = [&](float x, float y) { ring.push_back({std::max(x - inset, 0.0f), y, z}); };
    for (const float row : skin.Rows(detail)) {
        const float y = std::clamp(design.Floor + row * (shoulder - design.Floor), bottom, flankTop - 0.01f);
        add(half * skin.WidthShare(z, y), y);
    }
    const float halfAtShoulder = half * design.Section.back().Y;
    add(halfAtShoulder, flankTop - inset * 0.5f);
    if (detail == 0) add(halfAtShoulder - bevel * 0.3f, shoulder - bevel * 0.3f - inset * 0.8f);
    add(halfAtShoulder - bevel, shoulder - inset);
    const bool isInHole = HasHole(skin, detail) && IsInHole(skin, z);
    // The outer part of the deck ends at the hole, or else at a fold.
    const float inner = (half - bevel) * (isInHole ? skin.HoleShare() : BodySkin::DeckFold);
    if (detail < Coarsest) ring.push_back({inner, skin.DeckAt(inner, z) - inset, z});
    // The deck ends at the hole, or else in the car's middle.
    ring.push_back(isInHole ? ring.back() : Vector3{0, skin.DeckAt(0, z) - inset, z});
    return ring;
}

using Rings = std::vector<std::vector<Vector3>>;  // by station, from tail to nose

// Flanks and deck.
void AddSides(BodyMesh& body, const Rings& rings) {
    const int across = static_cast<int>(rings[0].size()), along = static_cast<int>(rings.size());
    body.AddGrid(BodyLook::Paint, BothSides, across, along, [&](int row, int column) {
        return BodyPoint{body.Skin.Bend(rings[static_cast<std::size_t>(column)][static_cast<std::size_t>(row)])};
    });
}

// From the body's lower edge to the car's middle. Between a left and a right wheel, the underside is as high as the
// wheels' arches. Where the seats are, it passes below their well.
void AddUnderside(BodyMesh& body, const Rings& rings) {
    const BodySkin& skin = body.Skin;
    const BodyWell& well = skin.Well();
    body.AddGrid(BodyLook::Dark, BothSides, static_cast<int>(rings.size()), 3, [&](int row, int column) {
        Vector3 point = rings[static_cast<std::size_t>(row)][0];  // on the body's lower edge
        const bool isEdge = column == 0, isMiddle = column == 2;
        if (isEdge) return BodyPoint{skin.Bend(point)};
        const float belowWell = well.Floor - 0.02f;
        const bool wouldStickUp = point.Z > well.Back && point.Z < well.Front && point.Y > belowWell;
        point.X = wouldStickUp && !isMiddle ? well.Half : 0;  // only the well needs a point between edge and middle
        if (wouldStickUp) point.Y = belowWell;
        return BodyPoint{skin.Bend(point)};
    });
}

// The flat ends of nose and tail.
void AddFaces(BodyMesh& body, const Rings& rings) {
    const BodySkin& skin = body.Skin;
    for (const bool isNose : {false, true}) {
        const std::vector<Vector3>& ring = isNose ? rings.back() : rings.front();
        const int columns = FaceColumns[body.Detail];
        body.AddGrid(BodyLook::Paint, BothSides, static_cast<int>(ring.size()), columns, [&](int row, int column) {
            // The columns go from left to right, as seen from outside. At the nose, the car's right corner comes first.
            const int fromMiddle = isNose ? columns - 1 - column : column;
            const float share = static_cast<float>(fromMiddle) / static_cast<float>(columns - 1);
            Vector3 point = ring[static_cast<std::size_t>(row)];
            point.X *= share;
            point = skin.Bend(point);
            return BodyPoint{point, skin.FaceUvAt(point)};
        });
    }
}

}  // namespace

void AddShell(BodyMesh& body) {
    Rings rings;
    for (const Station& station : Stations(body.Skin, body.Detail))
        rings.push_back(Ring(body.Skin, station, body.Detail));
    AddSides(body, rings);
    AddUnderside(body, rings);
    AddFaces(body, rings);
}

void AddArches(BodyMesh& body) {
    const BodySkin& skin = body.Skin;
    const BodyArches& arches = skin.Design().Arches;
    if (body.Detail == Coarsest || arches.IsOpen) return;
    // The lip's profile, from its hidden inner edge to where it meets the body. Each point: metres added to the arch's
    // radius, and metres out from the flank.
    const std::array<Vector2, 4> profile{Vector2{-0.006f, -0.06f}, Vector2{-0.006f, arches.Flare * 0.92f},
                                         Vector2{arches.Lip * 0.4f, arches.Flare}, Vector2{arches.Lip, -0.01f}};
    const int steps = ArchSteps[body.Detail];
    for (const float axle : {skin.RearAxle(), skin.FrontAxle()})
        body.AddGrid(arches.Look, BothSides, static_cast<int>(profile.size()), steps + 3, [&](int row, int column) {
            const Vector2 across = profile[static_cast<std::size_t>(row)];
            const float radius = skin.ArchRadius() + across.X;
            // The first and the last column lead from the arch's ends straight down.
            const int step = std::clamp(column - 1, 0, steps);
            Vector2 at = ArchPoint(skin, axle, radius, 180.0f * static_cast<float>(step) / static_cast<float>(steps));
            if (column == 0 || column == steps + 2) at.Y = skin.BottomAt(at.X);
            at.Y = std::clamp(at.Y, skin.BottomAt(at.X), skin.ShoulderAt(at.X) - 0.01f);
            return BodyPoint{skin.On(BodySide::Flank, at, across.Y)};
        });
}

}  // namespace vexa
