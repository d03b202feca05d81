#include "race/StatePaused.h"

#include "engine/AudioListener.h"
#include "engine/Call.h"
#include "engine/Preferences.h"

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
}

bool StatePaused::StandsStill() const { return _race->BaseData.RaceType != RaceType::Multiplayer; }

void StatePaused::OnStateActivated() {
    SetViewRootVisible(true);
    if (!StandsStill()) return;
    Time::SetScale(0);
    AudioListener::SetVolume(0);
}

void StatePaused::EndState() {
    SetViewRootVisible(false);
    if (StandsStill()) {
        Time::SetScale(1);
        AudioListener::SetVolume(static_cast<float>(Preferences::GetInt("Sounds", 1)));
    }
    StateBase::EndState();
}

void StatePaused::OnResumeButtonClick() {
    if (State != StateActive) {
        LogError("OnResumeButtonClick when StatePaused is not active");
        return;
    }
    _onResumeRaceRequested();
    EndState();
}

void StatePaused::OnRestartButtonClick() {
    EndState();
    _onRestartRequested(_race);
}

void StatePaused::OnCancelRaceButtonClick() {
    EndState();
    _onCancelRaceRequested(_race);
}

}  // namespace vexa
