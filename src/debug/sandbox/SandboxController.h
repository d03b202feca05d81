#pragma once

#include "core/flow/BaseController.h"
#include "debug/sandbox/StateSandbox.h"

namespace vexa {

// Runs the scene "Sandbox": one car on a test ground, no race.
class SandboxController : public BaseController {
public:
    Ref<Object> Sandbox;  // the ground
    Ref<vexa::StateSandbox> StateSandbox;

    void Initialize(vexa::MainController& mainController) override;
    // Begins at once when this scene was opened without the rest of the game.
    void OnStart() override;
    void ExitSandbox();
    void Restart();

    static void Describe(auto& type) {
        type.Field("Sandbox", &SandboxController::Sandbox);
        type.Field("StateSandbox", &SandboxController::StateSandbox);
    }

private:
    void Begin();
};

}  // namespace vexa
