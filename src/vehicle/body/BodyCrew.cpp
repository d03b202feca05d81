#include <algorithm>
#include <cmath>

#include "engine/graphics/Shapes.h"
#include "vehicle/body/BodyMesh.h"

namespace vexa {

using namespace engine;

namespace {

// Two seats, and in the left one the driver with his hands on the wheel.
class Crew {
public:
    explicit Crew(BodyMesh& body) : _body(body) {
        const BodySkin& skin = body.Skin;
        const BodyCabin& cabin = skin.Design().Cabin;
        // Close under the back of the roof, which hides little of him from the camera behind the car.
        constexpr float CameraFalls = 0.2f, Lining = 0.05f;
        const float z = Lerp(cabin.RoofFront.X, cabin.RoofBack.X, 0.72f);
        const float top = cabin.RoofBack.Y - Lining - CameraFalls * (z - cabin.RoofBack.X);
        const float x = skin.HalfWidthAt(z) * cabin.RoofWidth * 0.5f;
        _floor = skin.DeckAt(x, z);
        _radius = std::clamp((top - _floor) * 0.5f, 0.155f, 0.19f);
        _head = {-x, top - _radius, z};
    }

    void Add() {
        AddSeats();
        AddHelmet();
        AddBody();
        if (_body.Detail > 0) return;
        AddArms();
        AddWheel();
    }

private:
    static constexpr float Suit = 0.72f;  // against the helmet, which has the same colour

    void AddBox(BodyLook look, Vector3 at, Vector3 size, Vector3 turn, bool bothSides = false) {
        _body.AddMesh(look, bothSides, MakeBox(size), Matrix4::Transform(at, Quaternion::Euler(turn), Vector3::One),
                      look == BodyLook::Helmet ? Suit : 1);
    }

    void AddSeats() {
        const float top = _head.Y - _radius * 0.9f, height = std::max(top - _floor, 0.05f) + 0.1f;
        AddBox(BodyLook::Dark, {-_head.X, top - height / 2, _head.Z - 0.2f}, {0.32f, height, 0.1f}, {-12, 0, 0}, true);
        AddBox(BodyLook::Dark, {-_head.X, _head.Y - _radius * 0.2f, _head.Z - 0.22f}, {0.2f, 0.15f, 0.08f},
               {-12, 0, 0});
    }

    void AddHelmet() {
        _body.AddMesh(BodyLook::Helmet, false, MakeSphere(_radius, _body.Detail == 0 ? 10 : 6),
                      Matrix4::Transform(_head, Quaternion(), {0.94f, 1, 1.06f}));
        AddBox(BodyLook::Glass, _head + Vector3{0, 0.01f, _radius * 0.72f},
               {_radius * 1.5f, _radius * 0.6f, _radius * 0.8f}, {});
        constexpr int Steps = 7;
        _body.AddGrid(BodyLook::HelmetStripe, false, Steps, 2, [&](int row, int column) {
            const float angle = std::lerp(-0.35f, 2.2f, static_cast<float>(row) / (Steps - 1));
            const float out = _radius * 1.04f;
            return BodyPoint{_head + Vector3{_radius * (column == 0 ? -0.22f : 0.22f), std::sin(angle) * out,
                                             -std::cos(angle) * out * 1.06f}};
        });
    }

    float Shoulder() const { return _head.Y - _radius * 1.05f; }

    void AddBody() {
        AddBox(BodyLook::Helmet, {_head.X, Shoulder() - 0.12f, _head.Z - 0.02f}, {0.4f, 0.26f, 0.2f}, {-8, 0, 0});
    }

    void AddArms() {
        for (const float side : {-1.0f, 1.0f}) {
            const Vector3 from{_head.X + side * 0.19f, Shoulder() - 0.05f, _head.Z},
                to = Hub() + Vector3{side * 0.13f, 0, 0};
            const Vector3 way = to - from;
            _body.AddMesh(BodyLook::Helmet, false, MakeBox({0.09f, 0.09f, Length(way)}),
                          Matrix4::Transform((from + to) / 2, Quaternion::LookRotation(way), Vector3::One), Suit);
            AddBox(BodyLook::Trim, to, {0.06f, 0.08f, 0.07f}, {});
        }
    }

    Vector3 Hub() const { return {_head.X, std::max(_head.Y - _radius * 2.2f, _floor), _head.Z + 0.4f}; }

    // A flat ring, seen from both sides.
    void AddWheel() {
        constexpr int Corners = 10;
        const Quaternion tilt = Quaternion::Euler(20, 0, 0);
        for (const float side : {-1.0f, 1.0f})
            _body.AddGrid(BodyLook::Trim, false, 2, Corners + 1, [&](int row, int column) {
                const float angle = side * 2 * Pi * static_cast<float>(column) / Corners;
                const float radius = row == 0 ? 0.17f : 0.135f;
                return BodyPoint{Hub() + tilt * Vector3{std::sin(angle) * radius, std::cos(angle) * radius, 0}};
            });
    }

    BodyMesh& _body;
    Vector3 _head;
    float _radius, _floor;
};

}  // namespace

void AddCrew(BodyMesh& body) {
    if (body.Detail < 2 && !body.Skin.Design().Cabin.IsOpen) Crew(body).Add();
}

}  // namespace vexa
