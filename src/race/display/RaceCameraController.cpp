#include "race/display/RaceCameraController.h"

#include "engine/graphics/Renderer.h"

namespace vexa {

static RegisterComponent<RaceCameraController> registered("RaceCameraController");

static constexpr float BoostedView = 9;    // degrees that a boost adds to the view
static constexpr float StandingView = 37;  // degrees while the car stands; at 200 km/h the view is twice as wide

static void Run(const RaceCameraController::Action& action) {
    if (action) action();
}

void RaceCameraController::Initialize(Drv_CarControllerV3& car, Vector3 cinematicPosition) {
    RaceCameraTarget = &car;
    SetCinematicContainerPosition(cinematicPosition);
    Initialized = true;
}

void RaceCameraController::SetCinematicContainerPosition(Vector3 position) {
    if (Object* container = CinematicCamera ? CinematicCamera->Owner().Parent() : nullptr)
        container->SetPosition(position);
}

// With a fade, the picture first goes out of focus: this is FadeIn. Then the camera changes, and FadeOut makes the
// picture clear again.
void RaceCameraController::ShowRaceCamera(Action whenClear, Action whileFaded, bool isFade) {
    const auto change = [this, whileFaded] {
        ChangeCamera(*RaceCamera);
        Run(whileFaded);
    };
    if (isFade) {
        Start(FadeIn(change, std::move(whenClear)));
        return;
    }
    change();
    Run(whenClear);
}

void RaceCameraController::ShowCinematicCamera(Action whenClear, bool isFade) {
    if (isFade) {
        Start(FadeIn([this] { ChangeCamera(*CinematicCamera); }, std::move(whenClear)));
        return;
    }
    ChangeCamera(*CinematicCamera);
    Run(whenClear);
}

void RaceCameraController::ChangeCamera(Camera& camera) {
    const bool cinematic = &camera == CinematicCamera.Get();
    RaceCamera->SetEnabled(!cinematic);
    CinematicCamera->SetEnabled(cinematic);
}

void RaceCameraController::OnFrame() {
    if (!Initialized || !RaceCameraTarget || !RaceCamera || !RaceCamera->Enabled()) return;
    const float wanted =
        (RaceCameraTarget->speed() / 200 + 1) * StandingView + (RaceCameraTarget->Boost.IsBoosting() ? BoostedView : 0);
    RaceCamera->FieldOfView = Lerp(RaceCamera->FieldOfView, wanted, Time::Delta() * 10);
}

void RaceCameraController::SetFade(float alpha) {
    if (!FadeImage) return;
    // The soft view is taken anew in each frame: a copy that stood still would lie over the moving picture like a
    // ghost.
    if (alpha > 0) FadeImage->Source = Renderer::SoftView();
    FadeImage->Tint.A = Clamp01(alpha);
}

Routine RaceCameraController::FadeIn(Action whileFaded, Action whenClear) {
    for (float alpha = 0; alpha < 1; alpha += FadeSpeed * Time::Delta()) {
        SetFade(alpha);
        co_await EndOfFrame();
    }
    SetFade(1);
    Run(whileFaded);  // changes to the other camera
    // The new camera has no picture yet that FadeOut could show out of focus. So it first draws one frame, behind the
    // soft picture of the old camera.
    co_await EndOfFrame();
    Start(FadeOut(std::move(whenClear)));
}

Routine RaceCameraController::FadeOut(Action whenClear) {
    for (float alpha = 1; alpha > 0; alpha -= FadeSpeed * Time::Delta()) {
        SetFade(alpha);
        co_await EndOfFrame();
    }
    SetFade(0);
    Run(whenClear);
}

}  // namespace vexa
