#include "spare/track/SkyboxController.h"

#include "core/values/TheOne.h"

namespace vexa {

SkyboxController* SkyboxController::Instance() { return FindTheOne<SkyboxController>(); }

void SkyboxController::ChangeTarget(Camera& camera) {
    targetCamera = &camera;
    ChangeSkyColor();
}

void SkyboxController::ChangeSkyColor() {
    if (!targetCamera) return;
    // These colours are seen where a camera draws no sky: in small pictures and before the first frame.
    constexpr Color desert{1, 223 / 255.0f, 150 / 255.0f, 1}, other{156 / 255.0f, 226 / 255.0f, 1, 1};
    targetCamera->ClearColor = _themename == "Desert Valley" ? desert : other;
}

void SkyboxController::OnLateFrame() {
    if (!targetCamera || !targetSkybox) return;
    const Vector3 eye = targetCamera->Owner().Position();
    targetSkybox->SetPosition({eye.X, 0, eye.Z});
}

static RegisterComponent<SkyboxController> registeredController("SkyboxController");

}  // namespace vexa
