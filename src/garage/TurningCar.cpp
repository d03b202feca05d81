#include "garage/TurningCar.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Window.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/CarMeshes.h"

namespace vexa {

static const RegisterComponent<TurningCar> registered("TurningCar");

static constexpr int Width = 640, Height = 416;
static constexpr float BoothDepth = -4000;  // metres; nothing else stands there

// From this distance a car stays within the picture while it turns.
static float DistanceFor(const CarValues& car) {
    constexpr float Nearest = 7.5f, ForEachMetre = 3.3f;
    const auto& finestBody = CarMeshes::Of(car, CarUse::Stands).Body[0];
    const Bounds size = finestBody->GetBounds();
    const float farthestCorner = Length(Vector2{size.Max.X, std::max(size.Max.Z, -size.Min.Z)});  // from the middle
    return std::max(Nearest, ForEachMetre * farthestCorner);
}

void TurningCar::Show(const CarValues* car) {
    if (_booth) _booth->Destroy();
    Source = nullptr;
    if (!car || !Window::IsOpen()) return;
    Source = Texture::CreateTarget(Width, Height);
    _booth = &Object::Create("Photo booth");
    _booth->SetPosition({0, BoothDepth, 0});
    _stand = &Object::Create("Stand", _booth);
    _turned = 0;
    ParkCar(*car, _stand);
    Object& eye = Object::Create("Eye", _booth);
    const Quaternion look = Quaternion::Euler(10, 0, 0);
    eye.SetLocalRotation(look);
    eye.SetLocalPosition(Vector3{0, 0.62f, 0} - look * Vector3::Forward * DistanceFor(*car));
    auto& camera = eye.Add<Camera>();
    camera.Target = Source;
    camera.Depth = -10;  // drawn before the menu's own camera
    camera.FieldOfView = 22;
    camera.Clear = Camera::Background::Color;
    camera.ClearColor = {0, 0, 0, 0};
    camera.Far = 40;
    camera.FineEdges = true;
    OnFrame();  // turns the car to its heading
}

void TurningCar::OnFrame() {
    if (!_stand) return;
    // The car turns by itself, also while a finger turns it.
    _turned = std::remainder(_turned + RestSpeed * Time::UnscaledDelta(), 360.0f);
    _stand->SetLocalRotation(Quaternion::Euler(0, Heading + _turned, 0));
}

bool TurningCar::WantsDrag(Vector2 direction) const { return std::abs(direction.X) > std::abs(direction.Y); }

void TurningCar::OnDrag(const PointerEvent& event) { _turned -= event.Delta.X * DragSpeed; }

}  // namespace vexa
