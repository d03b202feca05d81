#include "trackeditor/show/TrackTestResultPanel.h"

#include <algorithm>

#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"

namespace vexa {

static RegisterComponent<TrackTestResultPanel> registered("TrackTestResultPanel");

// The last parameter is an action that leads to the next race. It isn't used, as no race follows a test drive.
void TrackTestResultPanel::Initialize(std::shared_ptr<RaceObject> race, Action back, Action restart, Action) {
    _race = std::move(race);
    BackToMenuAction = std::move(back);
    RestartAction = std::move(restart);
    const auto lapTimes = _race->Results.LapTimesOf(*_race->Player.PlayerCar);  // never null: he has just driven
    const bool hasFinished = lapTimes->LapsFinished();
    InspPlayerTimeDisplay->Value =
        hasFinished ? ToLapTimeFormat(lapTimes->TotalTime()) : Localization::Translate("Race/Online/Not Home");
    const auto& order = _race->Results.FinalPositions;
    const auto place = std::ranges::find(order, lapTimes);
    Place->Owner().SetActive(place != order.end());
    Place->Value =
        std::to_string(place - order.begin() + 1) + " / " + std::to_string(_race->BaseData.OpponentCars.size() + 1);
    if (inspSaveButton) inspSaveButton->SetActive(false);  // the editor has saved the track before the drive
    const TrackData& track = _race->RaceInfo.TrackData;
    Feedback->Initialize(track.Id);
    // Nobody reports himself.
    const bool mayReport = PlayerData::Self && track.Author.PlayerId != PlayerData::Self->Profile.Id;
    Feedback->inspReportButton->Owner().SetActive(mayReport);
}

void TrackTestResultPanel::OnRestartButtonClicked() {
    _race->Results = {};
    RaceResultPanelBase::OnRestartButtonClicked();
}

}  // namespace vexa
