#include "spare/vehicle/RimCollider.h"

#include <cmath>

namespace vexa {

static RegisterComponent<RimCollider> registered("RimCollider");

// X is the axle, y is up, and z points ahead. The angle begins ahead and goes over the top of the wheel. The hull is
// flatter than the tyre: half as high, two thirds as long, and a quarter wider.
Mesh RimCollider::RimMesh(float tireRadius, float width) {
    const Vector3 side{width / 1.6f, 0, 0};
    Mesh mesh;
    mesh.Begin("rim");
    // The collider takes the convex hull of all these points. So a point inside has no effect, and the first strip can
    // begin there.
    const Vector3 inside{0, 0, tireRadius * 0.5f / 1.5f};
    Vector3 previous = inside;
    for (int degrees = 10; degrees <= 370; degrees += 15) {
        const float angle = static_cast<float>(degrees) * DegreesToRadians;
        // The lower half is much smaller. There the wheel's rays find the ground, and the hull mustn't touch it.
        const bool isUpperHalf = degrees <= 170;
        const float reach = (isUpperHalf ? 0.93f : 0.3f) * tireRadius;
        const Vector3 next{0, reach * std::sin(angle) * 0.5f, reach * std::cos(angle) / 1.5f};
        mesh.Quad(previous - side, previous + side, next + side, next - side);
        previous = next;
    }
    return mesh;
}

void RimCollider::OnStart() {
    _wheel = Owner().Get<WheelController>();
    if (!_wheel || !_wheel->parentRigidbody()) return;
    Object& rim = Object::Create("RimCollider", &_wheel->parentRigidbody()->Owner());
    rim.SetLayer(_wheel->scanIgnoreLayer);
    Surface& surface = Surface::Named("Rim");
    surface.Friction = 0;
    surface.Bounce = 0.3f;
    _rim = &rim.Add<MeshCollider>();
    _rim->SetSurface(&surface);
    constexpr bool IsConvex = true;
    _rim->SetMesh(std::make_shared<Mesh>(RimMesh(_wheel->wheel.tireRadius, _wheel->wheel.width)), IsConvex);
}

// The hull is steered and cambered like the wheel, but doesn't spin. It lies a little higher than the wheel.
void RimCollider::OnFixedStep() {
    if (!_rim) return;
    const WheelController::Wheel& wheel = _wheel->wheel;
    _rim->Owner().SetPlace(wheel.worldPosition + Vector3::Up * 0.2f, Quaternion::LookRotation(wheel.forward, wheel.up));
    _rim->Rebuild();
}

void RimCollider::OnDestroyed() {
    if (_rim) _rim->Owner().Destroy();
}

}  // namespace vexa
