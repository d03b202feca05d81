#include "vehicle/effects/NearFade.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "vehicle/drive/CarHull.h"

namespace vexa {

static RegisterComponent<NearFade> registered("NearFade");

static constexpr float Glass = 0.12f;  // opacity right in the way: little more than an outline
static constexpr float Clear = 0.5f;   // metres beside the line of sight from which he is solid
// Metres from the camera: under it his roof fills the lower half of the picture, and nearer still one looks inside him.
static constexpr float Wide = 2, Widest = 1.4f, Inside = 0.8f;

void NearFade::OnStart() {
    for (MeshRenderer* part : Owner().GetAllInChildren<MeshRenderer>(true)) _parts.push_back(part);
}

float NearFade::FindOpacity() const {
    const Camera* camera = Camera::Main();
    const FollowCamera* follows = camera ? camera->Owner().Get<FollowCamera>() : nullptr;
    if (!follows || !_hull) return 1;
    const Vector3 eye = _hull->Owner().ToLocal(camera->Owner().Position());
    const Vector3 seen = _hull->Owner().ToLocal(follows->TargetPosition() + Vector3::Up * 0.6f);
    const Vector3 half{_hull->Size.X / 2, 0.7f, _hull->Size.Z / 2};  // with the roof
    const auto gapTo = [half](Vector3 point) {
        return Length(Vector3{std::max(std::abs(point.X) - half.X, 0.0f), std::max(std::abs(point.Y) - half.Y, 0.0f),
                              std::max(std::abs(point.Z) - half.Z, 0.0f)});
    };
    // What is beside or before the player's car hides nothing of it.
    constexpr int Steps = 6;
    float gap = Clear;
    for (int i = 0; i < Steps; ++i) gap = std::min(gap, gapTo(Lerp(eye, seen, static_cast<float>(i) / (Steps + 2))));
    const float nearness = gapTo(eye);
    const float opacity =
        std::min(MapToClamped(gap, 0, Clear, Glass, 1), MapToClamped(nearness, Widest, Wide, Glass, 1));
    return opacity * MapToClamped(nearness, 0, Inside, 0, 1);
}

void NearFade::OnLateFrame() {
    if (!_hull) _hull = HullOf(Owner());
    const float opacity = FindOpacity();
    if (opacity == std::exchange(_opacity, opacity)) return;
    for (const Ref<MeshRenderer>& part : _parts)
        if (part) part->Opacity = opacity;
}

}  // namespace vexa
