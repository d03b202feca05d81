/*
 * Shows the pause menu and holds the game while it is open, except in multiplayer. InitializeState
 * has to come before the state is activated, since it hands over the race and the callbacks that
 * the buttons use. Each button ends the state, which lets time and sound go on, and tells the
 * owner through its callback.
 */
#include "race/StatePaused.h"

#include "core/EnvironmentSettings.h"
#include "core/PopUpManager.h"
#include "core/PopupConfirmation.h"
#include "engine/Application.h"
#include "engine/AudioListener.h"
#include "engine/Call.h"
#include "engine/Localization.h"
#include "engine/Preferences.h"
#include "race/StateRace.h"
#include "services/Analytics.h"

namespace vexa {

static RegisterComponent<StatePaused> registered("StatePaused");
static RegisterCall<&StatePaused::OnResumeButtonClick> resumes("StatePaused.OnResumeButtonClick");
static RegisterCall<&StatePaused::OnRestartButtonClick> restarts("StatePaused.OnRestartButtonClick");
static RegisterCall<&StatePaused::OnCancelRaceButtonClick> cancels("StatePaused.OnCancelRaceButtonClick");

void StatePaused::OnCreated() { SetViewRootVisible(false); }

void StatePaused::InitializeState(std::shared_ptr<RaceObject> race, RaceAction onRestartRequested,
                                  RaceAction onCancelRaceRequested, std::function<void()> onResumeRaceRequested) {
    _race = std::move(race);
    _onRestartRequested = std::move(onRestartRequested);
    _onCancelRaceRequested = std::move(onCancelRaceRequested);
    _onResumeRaceRequested = std::move(onResumeRaceRequested);
    // Restarting from the menu is for builds that aren't production.
    if (inspRestartButton) inspRestartButton->Owner().SetActive(!EnvironmentSettings::Active().IsProduction);
}

// In multiplayer the others drive on, so time can't stop for one player. Needs the race from
// InitializeState.
bool StatePaused::StandsStill() const { return _race->BaseData.RaceType != RaceType::Multiplayer; }

void StatePaused::OnStateActivated() {
    SetViewRootVisible(true);
    if (!StandsStill()) return;
    // With a scale of 0, game time stands still until EndState sets it to 1 again.
    Time::SetScale(0);
    AudioListener::SetVolume(0);
}

void StatePaused::EndState() {
    SetViewRootVisible(false);
    if (StandsStill()) {
        Time::SetScale(1);
        // Goes back to the player's setting instead of plain 1, so that sound he has switched off
        // stays off. Without a saved setting it is on.
        AudioListener::SetVolume(static_cast<float>(Preferences::GetInt("Sounds", 1)));
    }
    StateBase::EndState();
}

void StatePaused::OnBackPressed() {
    const PopUpManager* popups = PopUpManager::Instance();
    // An open popup comes first; a second question on top of it would be one too many.
    if (popups && popups->PopupsActive) return;
    PopupConfirmationContent question;
    question.Type = PopupConfirmations::Quit;
    question.Message = Localization::Translate("Race/Pause/Quit");
    question.ConfirmationAction = [] { Application::Quit(); };
    question.MaskClosesPopup = false;
    ShowPopupConfirmation(std::move(question));
}

void StatePaused::OnResumeButtonClick() {
    // A resume that comes when the menu is already closed must not call the callback or end the
    // state again.
    if (State != StateActive) {
        LogError("OnResumeButtonClick when StatePaused is not active");
        return;
    }
    // Called while the state is still active and, outside multiplayer, time still stands.
    _onResumeRaceRequested();
    EndState();
}

void StatePaused::OnRestartButtonClick() {
    // Ends the pause first, so that the restart begins with time and sound running.
    EndState();
    _onRestartRequested(_race);
}

void StatePaused::OnCancelRaceButtonClick() {
    // As with a restart, time runs again before the owner is told.
    EndState();
    _onCancelRaceRequested(_race);
    // The data is static, so it can still be read after the race has been cancelled. It is read
    // after the callback and shows what that has left there.
    const StateRaceRuntimeData& data = StateRace::stateRaceRuntimeData;
    Analytics::LogEvent("GAME_LEVEL_CANCELLED", {{"bot_count", data.botCount},
                                                 {"race_duration", static_cast<double>(data.raceDuration)},
                                                 {"average_fps", "NOTDONE"},
                                                 {"placement", "DNF"},
                                                 {"Track", data.TrackName}});
}

}  // namespace vexa
