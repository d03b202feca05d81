#include "core/flow/SplashController.h"

#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"

namespace vexa {

static RegisterComponent<SplashController> registered("SplashController");

void SplashController::OnStart() {
    SoundManager::PlayMenuMusic("Menu_Music_1", SoundManager::MusicVolume, true, true, 0.2f, 1, 1);
    if (inspSplashImage) inspSplashImage->SetActive(true);
    After(3, [this] { StartGame(); });
}

void SplashController::StartGame() { MainController::LoadMainScene(); }

}  // namespace vexa
