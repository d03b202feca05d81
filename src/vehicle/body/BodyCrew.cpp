#include <algorithm>
#include <cmath>

#include "engine/graphics/Shapes.h"
#include "vehicle/body/BodyMesh.h"

namespace vexa {

using namespace engine;

namespace {

// The well (the hollow in the body for the people) with two seats, and under a roof the driver with his hands on the
// wheel. In a roadster DriverLoader adds him as a whole figure. A piece with BothSides also stands on the car's other
// side, as a mirror image. Lengths are in metres.
class Crew {
public:
    Crew(BodyMesh& body, CarUse use) : _body(body), _head(HeadOf(body.Skin, use)) {
        if (use == CarUse::Stands) _steeringWheelBelow = 0.23f;
    }

    static Vector3 HeadOf(const BodySkin& skin, CarUse use) {
        const BodyCabin& cabin = skin.Design().Cabin;
        if (cabin.IsRoadster) {
            constexpr float Sitting = 0.64f;
            return skin.Design().Driver + Vector3::Up * Sitting;
        }
        const float side = -std::max(skin.Well().Half - 0.42f, 0.22f);
        if (use == CarUse::Stands) {
            constexpr float AlongRoof = 0.42f;  // share of the way from the roof's front to its back
            constexpr float FromPillar = 0.26f, Headroom = 0.08f, Sitting = 0.24f;
            float z = Lerp(cabin.RoofFront.X, cabin.RoofBack.X, AlongRoof);
            if (!cabin.Pillars.empty()) z = std::max(z, cabin.Pillars.back() + FromPillar);
            const float roof = std::min(cabin.RoofFront.Y, cabin.RoofBack.Y);
            return {side, std::min(roof - Headroom - Radius, skin.ShoulderAt(z) + Sitting), z};
        }
        // The driver sits in the window of the front door, or farther back when the roof would hide him from the camera
        // down to the window's sill.
        constexpr float AlongRoof = 0.72f;  // the same share
        constexpr float FromPillar = 0.18f, FarthestBack = 0.3f, Step = 0.05f;
        float z = Lerp(cabin.RoofFront.X, cabin.RoofBack.X, AlongRoof);
        if (!cabin.Pillars.empty()) z = std::max(z, cabin.Pillars.back() + FromPillar);
        const auto highest = [&] { return HighestInSight(skin.Design(), z) - Radius; };
        for (float back = 0; back < FarthestBack && highest() < skin.ShoulderAt(z); back += Step) z -= Step;
        return {side, std::max(highest(), skin.ShoulderAt(z) - 0.8f * Radius), z};
    }

    void Add() {
        AddWell();
        AddSeats();
        if (_body.Skin.Design().Cabin.IsRoadster) return;
        AddHelmet();
        AddTorso();
        if (_body.Detail > 0) return;
        AddArms();
        AddSteeringWheel();
    }

private:
    static constexpr float Radius = 0.15f;                  // metres, of the helmet
    static constexpr Vector3 HelmetShape{0.94f, 1, 1.06f};  // it is longer than broad
    // Shades against the helmet's: all that moves with the driver has its colour.
    static constexpr float Suit = 0.5f, Black = 0.08f;

    // The highest point at `z` that the camera behind a racing car still sees through the rear window, below the roof
    // and its spoiler. Edges are z and height.
    static float HighestInSight(const CarBodyDesign& design, float z) {
        constexpr Vector2 Eye{-8.1f, 3.65f};  // from the body, which lifts its nose at speed
        constexpr float Lining = 0.045f, SpoilerWidth = 1, SpoilerGap = 0.45f;
        // The height at `z` of the line from the eye past an edge.
        const auto sightBelow = [z](Vector2 edge) {
            return edge.Y - (Eye.Y - edge.Y) / (edge.X - Eye.X) * std::max(z - edge.X, 0.0f);
        };
        const Vector2 roof = design.Cabin.RoofBack;
        float highest = sightBelow({roof.X, roof.Y - Lining});
        for (const BodyBlock& block : design.Blocks) {
            const Vector2 edge{block.At.Z - block.Size.Z / 2, block.At.Y - block.Size.Y / 2};
            const bool isSpoiler = block.At.X == 0 && block.Size.X > SpoilerWidth && edge.Y > roof.Y - Lining &&
                                   edge.X < roof.X && edge.X + block.Size.Z > roof.X - SpoilerGap;
            if (isSpoiler) highest = std::min(highest, sightBelow(edge));
        }
        return highest;
    }

    // Under the roof light comes from nowhere in particular: what looks up is made lighter, so that one sees its form.
    void AddShaded(BodyLook look, bool bothSides, Mesh piece, const Matrix4& place, float light = 1) {
        for (Vertex& vertex : piece.Vertices) {
            const float shade = light * Lerp(0.55f, 1.0f, Normalized(place.Direction(vertex.Normal)).Y * 0.5f + 0.5f);
            vertex.Color = PackColor({shade, shade, shade, 1});
        }
        _body.AddMesh(look, bothSides, piece, place);
    }

    void AddBox(BodyLook look, Vector3 at, Vector3 size, Vector3 turn, bool bothSides = OneSide, float taper = 1,
                float bevel = 0) {
        Mesh box = MakeBox(size, _body.Detail == 0 ? bevel : 0);
        for (Vertex& vertex : box.Vertices) vertex.Position.X *= Lerp(1.0f, taper, vertex.Position.Y / size.Y + 0.5f);
        AddShaded(look, bothSides, std::move(box), Matrix4::Transform(at, Quaternion::Euler(turn), Vector3::One),
                  look == BodyLook::Helmet ? Suit : 1);
    }

    // The well's bottom and ends from the back to the front, then its right side, which covers the edge of the deck.
    void AddWell() {
        const BodySkin& skin = _body.Skin;
        const BodyWell& well = skin.Well();
        constexpr float Slope = 0.15f;
        constexpr float Rim = 0.035f;  // over the deck, and so over the floor around it: no paint shows between them
        const float steps[] = {well.Back, well.Back + Slope, well.Front - Slope, well.Front};
        constexpr int Steps = std::size(steps);
        const auto point = [&](float x, int step, bool isBottom) {
            const bool isEnd = step == 0 || step == Steps - 1;
            const float z = steps[step];
            return Vector3{x, isBottom && !isEnd ? well.Floor : skin.DeckAt(x, z) + Rim, z};
        };
        _body.AddGrid(BodyLook::Trim, BothSides, Steps, 2,
                      [&](int row, int column) { return BodyPoint{point(column * well.Half, row, true)}; });
        _body.AddGrid(BodyLook::Trim, BothSides, 2, Steps,
                      [&](int row, int column) { return BodyPoint{point(well.Half, Steps - 1 - column, row == 0)}; });
    }

    // Both seats, and a head rest on the empty one.
    void AddSeats() {
        constexpr float Height = 0.5f, Lean = -10;
        const float x = -_head.X, z = _head.Z - 0.2f, top = ShoulderHeight() - 0.05f;
        AddBox(BodyLook::Seat, {x, top - Height / 2, z}, {0.4f, Height, 0.1f}, {Lean, 0, 0}, BothSides, 0.8f, 0.03f);
        AddBox(BodyLook::Seat, {x, top + 0.1f, z - 0.03f}, {0.25f, 0.13f, 0.08f}, {Lean, 0, 0}, OneSide, 0.85f, 0.025f);
        if (_body.Detail > 0) return;
        AddBox(BodyLook::Trim, {x, top + 0.02f, z - 0.02f}, {0.11f, 0.06f, 0.03f}, {Lean, 0, 0});
        AddBox(BodyLook::Seat, {x, top - Height + 0.05f, z + 0.27f}, {0.4f, 0.12f, 0.46f}, {-6, 0, 0}, BothSides, 0.9f,
               0.03f);
    }

    void AddHelmet() {
        AddShaded(BodyLook::Helmet, OneSide, MakeSphere(Radius, _body.Detail == 0 ? 12 : 6),
                  Matrix4::Transform(_head, Quaternion(), HelmetShape));
        AddVisor();
        constexpr int Steps = 7;
        _body.AddGrid(BodyLook::HelmetStripe, OneSide, Steps, 2, [&](int row, int column) {
            const float angle = std::lerp(-0.6f, 2.2f, static_cast<float>(row) / (Steps - 1));
            const float out = Radius * 1.04f;
            return BodyPoint{_head + Vector3{Radius * (column == 0 ? -0.22f : 0.22f), std::sin(angle) * out,
                                             -std::cos(angle) * out * HelmetShape.Z}};
        });
    }

    // The visor lies round the face, lower towards the ears.
    void AddVisor() {
        constexpr int Rows = 3, Columns = 5;
        constexpr float Ear = 1.2f, Height = 0.33f, Out = 1.08f;
        _body.AddGrid(BodyLook::Helmet, OneSide, Rows, Columns, [&](int row, int column) {
            const float turn = std::lerp(Ear, -Ear, static_cast<float>(column) / (Columns - 1));
            const float rise = 0.08f + Height * std::cos(turn) * static_cast<float>(row - 1);
            const Vector3 way{std::sin(turn) * std::cos(rise), std::sin(rise), std::cos(turn) * std::cos(rise)};
            return BodyPoint{_head + way * HelmetShape * (Radius * Out), {}, Black};
        });
    }

    float ShoulderHeight() const { return _head.Y - Radius * 0.95f; }

    void AddTorso() {
        const Vector3 shoulders{_head.X, ShoulderHeight() - 0.07f, _head.Z + 0.02f};
        AddShaded(BodyLook::Helmet, OneSide, MakeSphere(0.11f, _body.Detail == 0 ? 12 : 6),
                  Matrix4::Transform(shoulders, Quaternion(), {2, 1.1f, 1.2f}), Suit);
        AddBox(BodyLook::Helmet, shoulders - Vector3::Up * 0.2f, {0.34f, 0.36f, 0.2f}, {-8, 0, 0});
    }

    void AddArms() {
        for (const float side : {-1.0f, 1.0f}) {
            const Vector3 from{_head.X + side * 0.16f, ShoulderHeight() - 0.12f, _head.Z},
                to = Hub() + Vector3{side * 0.14f, 0.05f, -0.02f};
            const Vector3 way = to - from;
            AddShaded(BodyLook::Helmet, OneSide, MakeBox({0.08f, 0.08f, Length(way)}),
                      Matrix4::Transform((from + to) / 2, Quaternion::LookRotation(way), Vector3::One), Suit);
            AddShaded(BodyLook::Helmet, OneSide, MakeBox({0.06f, 0.08f, 0.07f}),
                      Matrix4::Transform(to, {}, Vector3::One), Black);
        }
    }

    Vector3 Hub() const { return {_head.X, _head.Y - _steeringWheelBelow, _head.Z + 0.42f}; }

    // A flat ring, seen from both sides.
    void AddSteeringWheel() {
        constexpr int Corners = 10;
        const Quaternion tilt = Quaternion::Euler(20, 0, 0);
        for (const float side : {-1.0f, 1.0f})
            _body.AddGrid(BodyLook::Helmet, OneSide, 2, Corners + 1, [&](int row, int column) {
                const float angle = side * 2 * Pi * static_cast<float>(column) / Corners;
                const float radius = row == 0 ? 0.17f : 0.135f;
                return BodyPoint{
                    Hub() + tilt * Vector3{std::sin(angle) * radius, std::cos(angle) * radius, 0}, {}, Black};
            });
    }

    BodyMesh& _body;
    Vector3 _head;
    // Metres below the head. A racing car is seen from behind, where arms that reach up would square the shoulders.
    float _steeringWheelBelow = 0.36f;
};

}  // namespace

// A body that is drawn from afar has no well, and neither has one without any cabin.
void AddCrew(BodyMesh& body, CarUse use) {
    if (body.Detail < 2 && !body.Skin.Design().Cabin.IsOpen) Crew(body, use).Add();
}

// In a race the driver sits where the camera behind his car sees him. While it looks from the side, he sits as in a
// garage. This is the way from the first place to the second.
Vector3 RiseOfDriver(const BodySkin& skin) {
    if (skin.Design().Cabin.IsRoadster) return {};
    constexpr float Lower = 0.06f;  // metres below the garage's place: the roof hides more from a race's high cameras
    return Crew::HeadOf(skin, CarUse::Stands) - Crew::HeadOf(skin, CarUse::Races) - Vector3::Up * Lower;
}

}  // namespace vexa
