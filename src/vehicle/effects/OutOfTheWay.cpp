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

// Metres between a rival and the way from the camera to the player's car: at the first he vanishes, at the second he
// comes back.
static constexpr float Hides = 0.35f, Shows = 0.7f;
// Metres between the camera and a rival's middle: nearer than that he would fill a corner of the picture.
static constexpr float FillsCorner = 4.4f, LeavesCorner = 5;

void OutOfTheWay::OnStart() {
    for (MeshRenderer* part : Owner().GetAllInChildren<MeshRenderer>(true)) _parts.push_back(part);
    for (Particles* effect : Owner().GetAllInChildren<Particles>(true)) _effects.push_back(effect);
}

bool OutOfTheWay::IsInTheWay() const {
    const Camera* camera = Camera::Main();
    const FollowCamera* follows = camera ? camera->Owner().Get<FollowCamera>() : nullptr;
    if (!follows || !_hull) return false;
    const Vector3 eye = _hull->Owner().ToLocal(camera->Owner().Position());
    const Vector3 seen = _hull->Owner().ToLocal(follows->TargetPosition());
    const Vector3 before = Normalized(Vector3{seen.X - eye.X, 0, seen.Z - eye.Z});
    if (-Dot(eye, before) < (_isInTheWay ? LeavesCorner : FillsCorner)) return true;
    // A rival right below the camera would fill the lower half of the picture, so that only his place on the road
    // counts.
    constexpr float Storey = 4;
    const auto gapTo = [half = _hull->Size * 0.5f](Vector3 point) {
        return Length(Vector3{std::max(std::abs(point.X) - half.X, 0.0f), std::max(std::abs(point.Y) - Storey, 0.0f),
                              std::max(std::abs(point.Z) - half.Z, 0.0f)});
    };
    // A rival beside or before the player's car hides nothing of it.
    constexpr int Steps = 6;
    float gap = Shows;
    for (int i = 0; i < Steps; ++i) gap = std::min(gap, gapTo(Lerp(eye, seen, static_cast<float>(i) / (Steps + 2))));
    return gap < (_isInTheWay ? Shows : Hides);
}

void OutOfTheWay::OnLateFrame() {
    if (!_hull) _hull = HullOf(Owner());
    _isInTheWay = IsInTheWay();
    const float opacity = _isInTheWay ? 0 : 1;  // nothing between, or one would see through him
    if (opacity == std::exchange(_opacity, opacity)) return;
    for (const Ref<MeshRenderer>& part : _parts)
        if (part) part->Opacity = opacity;
    for (const Ref<Particles>& effect : _effects)
        if (effect) effect->Opacity = opacity;
}

}  // namespace vexa
