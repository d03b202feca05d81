#include "vehicle/effects/OutOfTheWay.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Collider.h"
#include "vehicle/drive/CarHull.h"

namespace vexa {

static RegisterComponent<OutOfTheWay> registered("OutOfTheWay");

static constexpr float FadeTime = 0.2f;  // seconds

// Whether the camera is so close to this rival's car that the car must vanish. `eye` is the camera's place in the car's
// axes.
bool OutOfTheWay::IsAtCamera(Vector3 eye) const {
    constexpr float Roof = 0.8f;                   // metres above the middle of the hull
    constexpr float GoesAt = 0.9f, ReturnsAt = 2;  // metres between the camera and the body
    const auto outside = [](float at, float half) { return std::max(std::abs(at) - half, 0.0f); };
    const Vector3 gap{outside(eye.X, _hull->Size.X / 2), outside(eye.Y, Roof), outside(eye.Z, _hull->Size.Z / 2)};
    return Length(gap) < (_isInTheWay ? ReturnsAt : GoesAt);
}

bool OutOfTheWay::IsInTheWay(const FollowCamera& followCamera) const {
    const Camera* camera = Camera::Main();
    if (!camera || &camera->Owner() != &followCamera.Owner()) return false;
    const Vector3 eye = _hull->Owner().ToLocal(camera->Owner().Position());
    const bool isFinishPicture = followCamera.HasSwung();
    if (!isFinishPicture) return IsAtCamera(eye);
    // In the finish picture only a car between the camera and the player's car is in the way. All others stay: the
    // player has just fought with them.
    const Vector3 player = _hull->Owner().ToLocal(followCamera.TargetPosition());
    // The line from the camera to the player's car, seen from above. This rival's car is at (0, 0).
    const Vector3 from{eye.X, 0, eye.Z}, way{player.X - eye.X, 0, player.Z - eye.Z};
    // Where on that line the nearest point to the rival lies: 0 at the camera, 1 at the player.
    const float along = -Dot(from, way) / std::max(Dot(way, way), 0.01f);
    const bool isBetween = along > 0 && along < 0.9f;  // farther on, the rival is beside the player and hides nothing
    const float distance = Length(from + way * along);
    // Metres from the line. A rival vanishes when he is nearer than GoesAt. He returns only when he is farther away
    // than ReturnsAt, so that he doesn't appear in the middle of the picture.
    constexpr float GoesAt = 2.8f, ReturnsAt = 5;
    return isBetween && distance < (_isInTheWay ? ReturnsAt : GoesAt);
}

void OutOfTheWay::OnLateFrame() {
    const FollowCamera* followCamera = FollowCamera::Main();
    if (!_hull) _hull = HullOf(Owner());
    if (!_hull || !followCamera) return;
    _isInTheWay = IsInTheWay(*followCamera);
    const float opacity = MoveTowards(_opacity, _isInTheWay ? 0 : 1, Time::Delta() / FadeTime);
    if (opacity == _opacity) return;
    _opacity = opacity;
    for (MeshRenderer* part : Owner().GetAllInChildren<MeshRenderer>(InactiveToo)) part->Opacity = opacity;
    for (Particles* effect : Owner().GetAllInChildren<Particles>(InactiveToo)) effect->Opacity = opacity;
}

}  // namespace vexa
