#include "vehicle/effects/OutOfTheWay.h"

#include <cmath>
#include <utility>

#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Collider.h"
#include "vehicle/drive/CarHull.h"

namespace vexa {

static RegisterComponent<OutOfTheWay> registered("OutOfTheWay");

static constexpr float FadeTime = 0.2f;  // seconds

// Whether a box that large around the origin hides one point from another.
static bool IsBetween(Vector3 eye, Vector3 seen, Vector3 half) {
    constexpr int Steps = 16;  // half a metre each
    for (int i = 0; i < Steps; ++i) {
        const Vector3 at = Lerp(eye, seen, static_cast<float>(i) / Steps);
        if (std::abs(at.X) < half.X && std::abs(at.Y) < half.Y && std::abs(at.Z) < half.Z) return true;
    }
    return false;
}

// Camera and player are given as the rival sees them. What hides the middle or a side of the player's tail hides his
// car.
bool OutOfTheWay::HidesPlayer(Vector3 eye, Vector3 player) const {
    constexpr float Tail = 1.8f, Side = 0.6f, Roof = 0.8f;  // metres from a car's middle
    constexpr float ClearBy = 0.3f;  // metres that the rival must be clear of the view to come back
    const float more = _isInTheWay ? ClearBy : 0;
    const Vector3 half{_hull->Size.X / 2 + more, Roof + more, _hull->Size.Z / 2 + more};
    const Vector3 ahead = Normalized(Vector3{player.X - eye.X, 0, player.Z - eye.Z});
    const Vector3 tail = player - ahead * Tail, aside = Vector3{ahead.Z, 0, -ahead.X} * Side;
    return IsBetween(eye, tail, half) || IsBetween(eye, tail - aside, half) || IsBetween(eye, tail + aside, half);
}

bool OutOfTheWay::IsInTheWay(const FollowCamera& follows) const {
    // No rival comes back in the finish picture: he would appear in the middle of it.
    if (follows.HasSwung() && _isInTheWay) return true;
    const Camera* camera = Camera::Main();
    if (!camera || &camera->Owner() != &follows.Owner()) return false;
    const Vector3 eye = _hull->Owner().ToLocal(camera->Owner().Position());
    const Vector3 player = _hull->Owner().ToLocal(follows.TargetPosition());
    if (!follows.HasSwung()) return HidesPlayer(eye, player);
    // In the finish picture, all that is nearer than the player's car is in the way.
    const Vector3 way{player.X - eye.X, 0, player.Z - eye.Z};
    return Dot(player, way) > 0;
}

void OutOfTheWay::OnLateFrame() {
    const FollowCamera* follows = FollowCamera::Main();
    if (!_hull) _hull = HullOf(Owner());
    if (!_hull || !follows) return;
    _isInTheWay = IsInTheWay(*follows);
    // A finish picture is looked at closely: nobody may be seen through in it.
    const float step = follows->HasSwung() ? 1 : Time::Delta() / FadeTime;
    const float opacity = MoveTowards(_opacity, _isInTheWay ? 0 : 1, step);
    if (opacity == std::exchange(_opacity, opacity)) return;
    for (MeshRenderer* part : Owner().GetAllInChildren<MeshRenderer>(true)) part->Opacity = opacity;
    for (Particles* effect : Owner().GetAllInChildren<Particles>(true)) effect->Opacity = opacity;
}

}  // namespace vexa
