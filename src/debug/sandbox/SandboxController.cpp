#include "debug/sandbox/SandboxController.h"

#include "career/RaceObject.h"
#include "core/flow/MainController.h"
#include "core/values/Gval.h"
#include "debug/sandbox/SandboxPrefabHolder.h"

namespace vexa {

static RegisterComponent<SandboxController> registered("SandboxController");

void SandboxController::Initialize(vexa::MainController& mainController) {
    BaseController::Initialize(mainController);
    Begin();
}

// MainController calls Initialize. When the scene was opened without MainController, the sandbox begins here instead.
void SandboxController::OnStart() {
    if (!MainController::Instance()) Begin();
}

void SandboxController::Begin() {
    // The ground of this scene, or the one that was chosen in its place.
    Sandbox = SandboxPrefabHolder::PlaceGround(Sandbox);
    vexa::MainController* main = MainController;
    StateSandbox->InitializeState(
        *this, main ? main->ActiveRaceObject : nullptr, [this](auto&) { ExitSandbox(); }, [this](auto&) { Restart(); });
    SetActiveState(StateSandbox);
}

void SandboxController::ExitSandbox() {
    if (vexa::MainController* main = MainController) main->SwitchToMenuScene();
}

void SandboxController::Restart() {
    if (vexa::MainController* main = MainController)
        main->SwitchToSandboxScene();
    else
        World::Instance().LoadScene(std::string(Gval::SandboxSceneName));
}

}  // namespace vexa
