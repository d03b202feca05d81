#include "spare/vehicle/CarCam.h"

namespace vexa {

static RegisterComponent<CarCam> registered("CarCam");

void CarCam::OnCreated() {
    _mainCamera = Camera::Main();
    _car = Owner().Parent();
    _carPhysics = Owner().GetInParents<Body>();
    constexpr bool KeepsPlace = true;
    Owner().SetParent(nullptr, KeepsPlace);
}

void CarCam::OnFrame() {
    if (!_car || !_carPhysics || static_cast<std::size_t>(camIndex) >= cameraPositions.size()) return;
    const CameraPosition& position = cameraPositions[static_cast<std::size_t>(camIndex)];
    if (position.isStatic) return;
    // The main camera is a child of this object, which follows the car.
    if (_mainCamera) _mainCamera->Owner().SetLocalPosition({position.xOffset, position.yOffset, position.zOffset});
    const Vector3 velocity = _carPhysics->Velocity();
    const Vector3 look = Length(velocity) < position.rotationThreshold ? _car->Forward() : velocity;
    Owner().SetRotation(Slerp(Owner().Rotation(), Quaternion::LookRotation(Normalized(look)),
                              Clamp01(position.cameraRotationSpeed * Time::Delta())));
    // A stickiness of 1 or more holds the camera at the car.
    Owner().SetPosition(Lerp(Owner().Position(), _car->Position(), position.cameraStickiness));
}

// A marker that shows where a camera stands and looks. Nothing draws it yet.
Mesh CarCam::camMesh() {
    Mesh mesh;
    // The corners of what the camera sees a metre ahead, and then the camera itself.
    for (const Vector3& corner :
         {Vector3{-0.5f, 0.5f, 1}, {-0.5f, -0.5f, 1}, {0.5f, 0.5f, 1}, {0.5f, -0.5f, 1}, {0, 0, 0}})
        mesh.Add({corner, {}, 0xffffffff, {}});
    for (const auto& [a, b, c] :
         {std::array{0u, 2u, 3u}, {0u, 3u, 1u}, {4u, 2u, 0u}, {4u, 3u, 2u}, {4u, 1u, 3u}, {4u, 0u, 1u}})
        mesh.Triangle(a, b, c);
    constexpr float SmoothBelow = 180;  // degrees: every edge looks round
    mesh.RecomputeNormals(SmoothBelow);
    return mesh;
}

}  // namespace vexa
