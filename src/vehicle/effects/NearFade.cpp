#include "vehicle/effects/NearFade.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/MeshRenderer.h"

namespace vexa {

static RegisterComponent<NearFade> registered("NearFade");

// Metres from the camera to the middle of the car, along the view; the player's own is 8 away.
static constexpr float Gone = 3.6f, Solid = 7;

void NearFade::OnStart() {
    for (MeshRenderer* part : Owner().GetAllInChildren<MeshRenderer>(true)) _parts.push_back(part);
}

void NearFade::OnLateFrame() {
    const Camera* camera = Camera::Main();
    const bool follows = camera && camera->Owner().Get<FollowCamera>();
    const float away = follows ? camera->WorldToScreen(Owner().Position()).Z : Solid;
    const float opacity = MapToClamped(away, Gone, Solid, 0, 1);
    if (opacity == std::exchange(_opacity, opacity)) return;
    for (const Ref<MeshRenderer>& part : _parts)
        if (part) part->Opacity = opacity;
}

}  // namespace vexa
