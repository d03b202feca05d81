#include "core/flow/SplashController.h"

#include "core/values/Gval.h"

namespace vexa {

static RegisterComponent<SplashController> registered("SplashController");

void SplashController::OnStart() {
    if (inspSplashImage) inspSplashImage->SetActive(true);
    After(3, [this] { StartGame(); });
}

void SplashController::StartGame() { World::Instance().LoadScene(std::string(Gval::MainSceneName)); }

}  // namespace vexa
