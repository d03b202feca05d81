/*
 * Starts the menu music with a short fade, shows the splash picture if one is set, and three
 * seconds later has MainController load the main scene.
 */
#include "core/flow/SplashController.h"

#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"

namespace vexa {

static RegisterComponent<SplashController> registered("SplashController");

void SplashController::OnStart() {
    constexpr float FadeIn = 0.2f;  // seconds
    SoundManager::StartMenuTheme(FadeIn);
    if (inspSplashImage) inspSplashImage->SetActive(true);
    After(3, [this] { StartGame(); });
}

void SplashController::StartGame() { MainController::LoadMainScene(); }

}  // namespace vexa
