/*
 * Brings up the menu once the base controller is ready and a player record exists. The main screen
 * is set up and made the active state first, because the later steps build on it: the message
 * about objectives asks it which page is open. After that come the party view, when a custom race
 * is set, and the menu theme.
 */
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
    // StateMainScreen uses its navigation bar and scroll component as soon as it is activated, and
    // InitializeState looks these up. So this call has to come before SetActiveState.
    MainScreen->InitializeState(*this);
    SetActiveState(MainScreen);
    // Arriving from a scene other than the race shows no message.
    if (MainController && MainController->PreviousScene == Gval::RaceSceneName) TellOfClaimableObjectives();
    if (CustomRaceHelper::IsCustomRace) StatePartyView::Open();
    // The theme already plays when the menu opens for the first time: then it just goes on.
    const Audio* theme = SoundManager::GetMusicAudio("Menu_Music_1");
    // A theme that still sounds but is already stopping counts as not playing, so it is started
    // anew.
    const bool isPlaying = theme && theme->playing && !theme->stopping;
    if (!isPlaying) SoundManager::StartMenuTheme();
}

void MenuController::TellOfClaimableObjectives() {
    if (!StatsManager::Instance().IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE)) return;
    const int claimable = DailyObjectiveManager::ClaimableCount();
    if (claimable <= 0) return;
    // Only the race page, with which the menu opens, shows this. On other pages the message waits.
    const auto isRacePageOpen = [screen = MainScreen] {
        // The function holds its own copy of the reference, not this controller. A null screen
        // gives false.
        return screen && screen->IsPageOpen(StateMainScreen::RacePage);
    };
    NotificationManager::ShowNews(ToCountFormat(claimable, "Menu/Objectives/Claimable"), isRacePageOpen);
}

void MenuController::StartTrackEditor() { MainController->SwitchToTrackEditorScene(); }

}  // namespace vexa
