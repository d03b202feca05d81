#include <algorithm>
#include <cmath>

#include "engine/graphics/Shapes.h"
#include "vehicle/body/BodyMesh.h"

// The seats and the driver of a car, in the well: the hollow in the body for the people. All lengths are metres; x
// points to the right, y up and z to the nose. A Vector2 is a point seen from the side: z is its X, and height its Y.
//
// The driver sits on the left. In a car that stands, as in the garage, he sits where a real driver would. A racing car
// is seen from behind, so he sits where its rear window shows him.

namespace vexa {

using namespace engine;

namespace {

constexpr float HelmetRadius = 0.15f;

// The highest point at `z` that the camera behind a racing car still sees through the rear window. The roof's back edge
// hides what is above, and so does a spoiler on it.
float HighestInSight(const CarBodyDesign& design, float z) {
    // The camera's place, measured from the body as it is at speed: with its nose lifted.
    constexpr Vector2 Eye{-8.1f, 3.65f};
    constexpr float Lining = 0.045f;     // thickness of the roof
    constexpr float SpoilerWidth = 1;    // narrower blocks are no spoilers
    constexpr float SpoilerGap = 0.45f;  // the widest gap between the roof and a spoiler
    // The camera looks past an edge, forwards and down. Returns how high this line of sight is at `z`.
    const auto sightBelow = [z](Vector2 edge) {
        const float fall = (Eye.Y - edge.Y) / (edge.X - Eye.X);  // metres down for each metre forwards
        return edge.Y - fall * std::max(z - edge.X, 0.0f);
    };
    const Vector2 roof = design.Cabin.RoofBack;
    float highest = sightBelow({roof.X, roof.Y - Lining});
    for (const BodyBlock& block : design.Blocks) {
        const float back = block.At.Z - block.Size.Z / 2, front = back + block.Size.Z;
        const float underside = block.At.Y - block.Size.Y / 2;
        const bool isWide = block.At.X == 0 && block.Size.X > SpoilerWidth;
        const bool isBehindRoof = back < roof.X && front > roof.X - SpoilerGap;
        const bool isSpoiler = isWide && isBehindRoof && underside > roof.Y - Lining;
        if (isSpoiler) highest = std::min(highest, sightBelow({back, underside}));
    }
    return highest;
}

// Returns the z of the driver's head. `alongRoof` is the share of the way from the roof's front to its back. But the
// head is at least `fromPillar` in front of the foremost pillar, so that it shows in the window of the front door.
float HeadZ(const BodyCabin& cabin, float alongRoof, float fromPillar) {
    const float z = Lerp(cabin.RoofFront.X, cabin.RoofBack.X, alongRoof);
    return cabin.Pillars.empty() ? z : std::max(z, cabin.Pillars.back() + fromPillar);
}

Vector3 HeadInStandingCar(const BodySkin& skin, float x) {
    constexpr float AlongRoof = 0.42f, FromPillar = 0.26f, Headroom = 0.08f, OverSill = 0.24f;
    const BodyCabin& cabin = skin.Design().Cabin;
    const float z = HeadZ(cabin, AlongRoof, FromPillar);
    const float roof = std::min(cabin.RoofFront.Y, cabin.RoofBack.Y);
    return {x, std::min(roof - Headroom - HelmetRadius, skin.ShoulderAt(z) + OverSill), z};
}

Vector3 HeadInRace(const BodySkin& skin, float x) {
    constexpr float AlongRoof = 0.72f, FromPillar = 0.18f, FarthestBack = 0.3f, Step = 0.05f;
    // The highest place for the middle of a head that the camera sees whole.
    const auto highestAt = [&](float z) { return HighestInSight(skin.Design(), z) - HelmetRadius; };
    float z = HeadZ(skin.Design().Cabin, AlongRoof, FromPillar);
    // The windows begin at the body's shoulder. A head below them moves back, where the camera sees higher up.
    const auto isBelowWindows = [&](float z) { return highestAt(z) < skin.ShoulderAt(z); };
    for (float back = 0; back < FarthestBack && isBelowWindows(z); back += Step) z -= Step;
    // In any case, the top of the helmet stands above the body's shoulder.
    return {x, std::max(highestAt(z), skin.ShoulderAt(z) - 0.8f * HelmetRadius), z};
}

// The middle of the driver's head.
Vector3 HeadOf(const BodySkin& skin, CarUse use) {
    const CarBodyDesign& design = skin.Design();
    constexpr float Sitting = 0.64f;  // from the seat up to the middle of the head
    if (design.Cabin.IsRoadster) return design.Driver + Vector3::Up * Sitting;
    constexpr float ToWall = 0.42f;    // from the middle of his head to the wall of the well
    constexpr float ToMiddle = 0.22f;  // from the middle of his head to the middle of the car
    const float x = -std::max(skin.Well().Half - ToWall, ToMiddle);
    return use == CarUse::Stands ? HeadInStandingCar(skin, x) : HeadInRace(skin, x);
}

// Adds the crew's pieces to a body. BothSides says that a piece also stands on the car's other side, as a mirror image.
class Crew {
public:
    Crew(BodyMesh& body, CarUse use)
        : _body(body), _head(HeadOf(body.Skin, use)), _wheelBelowHead(use == CarUse::Stands ? 0.23f : 0.36f) {}

    void Add() {
        AddWell();
        AddSeats();
        if (_body.Skin.Design().Cabin.IsRoadster) return;  // DriverLoader adds its driver, as a whole figure
        AddHelmet();
        AddTorso();
        if (_body.Detail > 0) return;  // the rest shows only from near by
        AddArms();
        AddSteeringWheel();
    }

private:
    static constexpr Vector3 HelmetShape{0.94f, 1, 1.06f};  // it is longer than broad
    // The suit, the gloves, the visor and the steering wheel belong to the helmet's mesh, so that they move with it.
    // That mesh has a single colour, the helmet's. These factors darken it: Suit for the suit, Black for the rest.
    static constexpr float Suit = 0.5f, Black = 0.08f;
    static constexpr Vector2 NoUv{};  // the picture with the car's paint doesn't colour the crew

    // Under the roof the light has no direction, and all sides of a piece would look the same. So the sides that face
    // up are made lighter than the others.
    void AddShaded(BodyLook look, bool bothSides, Mesh piece, const Matrix4& place, float light = 1) {
        for (Vertex& vertex : piece.Vertices) {
            const float shade = light * Lerp(0.55f, 1.0f, Normalized(place.Direction(vertex.Normal)).Y * 0.5f + 0.5f);
            vertex.Color = PackColor({shade, shade, shade, 1});
        }
        _body.AddMesh(look, bothSides, piece, place);
    }

    struct Box {
        BodyLook Look;
        Vector3 At, Size;
        float Lean;  // degrees, forwards
        bool OnBothSides = OneSide;
        float Taper = 1;  // width of its top, as a share of its bottom's
        float Bevel = 0;
    };
    void AddBox(const Box& box) {
        Mesh mesh = MakeBox(box.Size, _body.Detail == 0 ? box.Bevel : 0);
        for (Vertex& vertex : mesh.Vertices)
            vertex.Position.X *= Lerp(1.0f, box.Taper, vertex.Position.Y / box.Size.Y + 0.5f);
        const Quaternion turn = Quaternion::Euler(box.Lean, 0, 0);
        const bool isSuit = box.Look == BodyLook::Helmet;  // the helmet itself is no box
        AddShaded(box.Look, box.OnBothSides, std::move(mesh), Matrix4::Transform(box.At, turn, Vector3::One),
                  isSuit ? Suit : 1);
    }

    // The floor of the well slopes up to the deck in front and behind.
    void AddWell() {
        const BodySkin& skin = _body.Skin;
        const BodyWell& well = skin.Well();
        constexpr float Slope = 0.15f;
        constexpr float Rim = 0.035f;  // above the deck, so that none of the deck's paint shows round the well
        const float steps[] = {well.Back, well.Back + Slope, well.Front - Slope, well.Front};
        constexpr int Steps = std::size(steps);
        const auto rim = [&](float x, int step) { return Vector3{x, skin.DeckAt(x, steps[step]) + Rim, steps[step]}; };
        const auto bottom = [&](float x, int step) {
            const bool isEnd = step == 0 || step == Steps - 1;
            return isEnd ? rim(x, step) : Vector3{x, well.Floor, steps[step]};
        };
        // The floor with its slopes, from the car's middle to the right.
        _body.AddGrid(BodyLook::Trim, BothSides, Steps, 2,
                      [&](int row, int column) { return BodyPoint{bottom(column * well.Half, row)}; });
        // The wall on the right, which covers the edge of the deck. It is seen from within the car, so its columns go
        // from the front to the back.
        _body.AddGrid(BodyLook::Trim, BothSides, 2, Steps, [&](int row, int column) {
            const int step = Steps - 1 - column;
            return BodyPoint{row == 0 ? bottom(well.Half, step) : rim(well.Half, step)};
        });
    }

    // Both seats, and a head rest on the empty one.
    void AddSeats() {
        constexpr float Height = 0.5f, Lean = -10;
        const float x = -_head.X;  // of the empty seat
        const float z = _head.Z - 0.2f, top = ShoulderHeight() - 0.05f;
        // The backs of both seats, and the head rest.
        AddBox({BodyLook::Seat, {x, top - Height / 2, z}, {0.4f, Height, 0.1f}, Lean, BothSides, 0.8f, 0.03f});
        AddBox({BodyLook::Seat, {x, top + 0.1f, z - 0.03f}, {0.25f, 0.13f, 0.08f}, Lean, OneSide, 0.85f, 0.025f});
        if (_body.Detail > 0) return;
        // The bar that holds the head rest, and the cushions of both seats.
        AddBox({BodyLook::Trim, {x, top + 0.02f, z - 0.02f}, {0.11f, 0.06f, 0.03f}, Lean});
        AddBox(
            {BodyLook::Seat, {x, top - Height + 0.05f, z + 0.27f}, {0.4f, 0.12f, 0.46f}, -6, BothSides, 0.9f, 0.03f});
    }

    void AddHelmet() {
        AddShaded(BodyLook::Helmet, OneSide, MakeSphere(HelmetRadius, _body.Detail == 0 ? 12 : 6),
                  Matrix4::Transform(_head, Quaternion(), HelmetShape));
        AddVisor();
        AddStripe();
    }

    // The visor lies round the face. It is tallest in front of the eyes, and narrower towards the ears.
    void AddVisor() {
        constexpr int Rows = 3, Columns = 5;
        constexpr float Ear = 1.2f, Height = 0.33f;  // radians, seen from the middle of the head
        constexpr float Out = 1.08f;                 // a factor on the helmet's radius
        _body.AddGrid(BodyLook::Helmet, OneSide, Rows, Columns, [&](int row, int column) {
            const float turn = std::lerp(Ear, -Ear, static_cast<float>(column) / (Columns - 1));
            const float rise = 0.08f + Height * std::cos(turn) * static_cast<float>(row - 1);
            const Vector3 way{std::sin(turn) * std::cos(rise), std::sin(rise), std::cos(turn) * std::cos(rise)};
            return BodyPoint{_head + way * HelmetShape * (HelmetRadius * Out), NoUv, Black};
        });
    }

    // The stripe runs from the neck over the top to the forehead.
    void AddStripe() {
        constexpr int Steps = 7;
        constexpr float Neck = -0.6f, Forehead = 2.2f;  // radians: 0 is the back of the head, and Pi / 2 its top
        _body.AddGrid(BodyLook::HelmetStripe, OneSide, Steps, 2, [&](int row, int column) {
            const float angle = std::lerp(Neck, Forehead, static_cast<float>(row) / (Steps - 1));
            const float out = HelmetRadius * 1.04f;
            return BodyPoint{_head + Vector3{HelmetRadius * (column == 0 ? -0.22f : 0.22f), std::sin(angle) * out,
                                             -std::cos(angle) * out * HelmetShape.Z}};
        });
    }

    float ShoulderHeight() const { return _head.Y - HelmetRadius * 0.95f; }

    void AddTorso() {
        const Vector3 shoulders{_head.X, ShoulderHeight() - 0.07f, _head.Z + 0.02f};
        AddShaded(BodyLook::Helmet, OneSide, MakeSphere(0.11f, _body.Detail == 0 ? 12 : 6),
                  Matrix4::Transform(shoulders, Quaternion(), {2, 1.1f, 1.2f}), Suit);
        AddBox({BodyLook::Helmet, shoulders - Vector3::Up * 0.2f, {0.34f, 0.36f, 0.2f}, -8});
    }

    void AddArms() {
        for (const float side : {-1.0f, 1.0f}) {
            const Vector3 shoulder{_head.X + side * 0.16f, ShoulderHeight() - 0.12f, _head.Z};
            const Vector3 hand = SteeringWheel() + Vector3{side * 0.14f, 0.05f, -0.02f};
            const Vector3 arm = hand - shoulder;
            AddShaded(BodyLook::Helmet, OneSide, MakeBox({0.08f, 0.08f, Length(arm)}),
                      Matrix4::Transform((shoulder + hand) / 2, Quaternion::LookRotation(arm), Vector3::One), Suit);
            AddShaded(BodyLook::Helmet, OneSide, MakeBox({0.06f, 0.08f, 0.07f}),
                      Matrix4::Transform(hand, {}, Vector3::One), Black);
        }
    }

    // The middle of the steering wheel.
    Vector3 SteeringWheel() const { return {_head.X, _head.Y - _wheelBelowHead, _head.Z + 0.42f}; }

    // A flat ring. It is added twice, because each grid is seen from one side only.
    void AddSteeringWheel() {
        constexpr int Corners = 10;
        const Quaternion tilt = Quaternion::Euler(20, 0, 0);
        for (const float side : {-1.0f, 1.0f})
            _body.AddGrid(BodyLook::Helmet, OneSide, 2, Corners + 1, [&](int row, int column) {
                const float angle = side * 2 * Pi * static_cast<float>(column) / Corners;
                const float radius = row == 0 ? 0.17f : 0.135f;
                const Vector3 out{std::sin(angle) * radius, std::cos(angle) * radius, 0};
                return BodyPoint{SteeringWheel() + tilt * out, NoUv, Black};
            });
    }

    BodyMesh& _body;
    const Vector3 _head;
    // Metres from the middle of the head down to the steering wheel. The wheel is lower in a racing car: seen from
    // behind, arms that reach up would make the shoulders look square.
    const float _wheelBelowHead;
};

}  // namespace

void AddCrew(BodyMesh& body, CarUse use) {
    const bool isFar = body.Detail >= 2;
    // Without a cabin (IsOpen) there are no seats, and the driver sits on the deck. A roadster has a cabin with seats.
    const bool hasSeats = !body.Skin.Design().Cabin.IsOpen;
    if (!isFar && hasSeats) Crew(body, use).Add();
}

// While a racing car is seen from behind, its driver sits low, so that he is seen below the roof's edge. When the
// camera comes beside the car, his helmet rises by this way.
Vector3 RiseOfDriver(const BodySkin& skin) {
    if (skin.Design().Cabin.IsRoadster) return {};
    constexpr float Lower = 0.06f;  // than in a standing car: a race is seen from higher up, where the roof hides more
    const Vector3 fromBehind = HeadOf(skin, CarUse::Races), fromTheSide = HeadOf(skin, CarUse::Stands);
    return fromTheSide - fromBehind - Vector3::Up * Lower;
}

}  // namespace vexa
