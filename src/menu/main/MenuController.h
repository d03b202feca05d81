#pragma once

#include "core/flow/BaseController.h"

namespace vexa {

class StateLootModule;
class StateMainScreen;

// The controller of the menu scene. At the bottom of its stack lies the main screen, above it the open page,
// and above that whatever the page has opened.
class MenuController : public BaseController {
public:
    Ref<StateMainScreen> MainScreen;
    // The loot screen, which other screens open to show rewards.
    Ref<StateLootModule> LootModule;

    // Null outside of the menu scene.
    static MenuController* Instance();
    void Initialize(vexa::MainController& mainController) override;
    void ToMainMenu();
    void StartTrackEditor();

    static void Describe(auto& type) {
        BaseController::Describe(type);
        type.Field("MainScreen", &MenuController::MainScreen);
        type.Field("LootModule", &MenuController::LootModule);
    }

private:
    void TellOfClaimableObjectives();
};

}  // namespace vexa
