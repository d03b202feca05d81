#include "menu/main/MenuController.h"

#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "engine/base/Localization.h"
#include "menu/main/StateMainScreen.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/StatePartyView.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "progression/days/DailyObjectiveManager.h"
#include "services/NotificationManager.h"
#include "store/crates/StateLootModule.h"

namespace vexa {

static const RegisterComponent<MenuController> registered("MenuController");

MenuController* MenuController::Instance() { return FindTheOne<MenuController>(); }

void MenuController::Initialize(vexa::MainController& mainController) {
    BaseController::Initialize(mainController);
    if (!PlayerData::Self) return LogError("The menu has no player to show");
    ToMainMenu();
}

void MenuController::ToMainMenu() {
    MainScreen->InitializeState(*this);
    SetActiveState(MainScreen);
    if (MainController && MainController->PreviousScene == Gval::RaceSceneName) TellOfClaimableObjectives();
    if (CustomRaceHelper::IsCustomRace) StatePartyView::Open();
    // The theme that the game has started with plays on.
    const Audio* theme = SoundManager::GetMusicAudio("Menu_Music_1");
    if (theme && theme->playing && !theme->stopping) return;
    SoundManager::StartMenuTheme();
}

void MenuController::TellOfClaimableObjectives() {
    if (!StatsManager::Instance().IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE)) return;
    const int claimable = DailyObjectiveManager::ClaimableCount();
    if (claimable > 0)  // the news is shown on the race page only, with which the menu opens
        NotificationManager::ShowNews(ToCountFormat(claimable, "Menu/Objectives/Claimable"), [screen = MainScreen] {
            return screen && screen->IsPageOpen(StateMainScreen::RacePage);
        });
}

void MenuController::StartTrackEditor() { MainController->SwitchToTrackEditorScene(); }

}  // namespace vexa
