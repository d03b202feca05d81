#include "race/results/HotLapEventResultPanel.h"

#include "career/events/EventTickets.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "race/rules/SettleRace.h"

namespace vexa {

static constexpr std::size_t ShownRows = 6;

static RegisterComponent<HotLapEventResultPanel> registered("HotLapEventResultPanel");
static RegisterCall<&HotLapEventResultPanel::SwitchToResultsView> showsResults("HotLapResultPanel.SwitchToResultsView");

void HotLapEventResultPanel::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                                        Action) {
    _race = std::move(raceObject);
    _event = EventRaceManager::Instance().ActiveDailyEvent;
    BackToMenuAction = std::move(onPanelClose);
    RestartAction = std::move(onRestart);
    inspButtonsContainer->SetActive(false);
    inspResultPanel->SetActive(false);
    inspRaceName->Value = _race->RaceInfo.TrackData.TranslatedName();
    ShowLap();
    SettleRace(*_race);  // changes nothing when the race was settled at the line
    inspFinishPanel->SetActive(true);
    if (_race->Results.BestLapImproved) Celebrate();
}

void HotLapEventResultPanel::ShowLap() {
    static const Color Best = Color::Hex("#FEA819"), Finished = Color::Hex("#87D012");
    const bool isImproved = _race->Results.BestLapImproved;
    const char* label = isImproved ? "Menu/Race End Screen/Personal Best" : "Menu/Race End Screen/Finish Title";
    inspRaceFinishLabel->Value = Localization::Translate(label);
    inspRaceFinishLabel->Tint = isImproved ? Best : Finished;
    inspPlayerTimeField->Value = isImproved
                                     ? ToLapTimeFormat(_race->Results.LapTimesOf(*_race->Player.PlayerCar)->BestLap())
                                     : Localization::Translate("Menu/Race End Screen/No Improvement");
    inspPlayerTimeField->Tint = isImproved ? Best : Color{1, 1, 1, 1};
    ShowMissedBest();
}

void HotLapEventResultPanel::ShowMissedBest() {
    const PlayerLapTimes& laps = *_race->Results.LapTimesOf(*_race->Player.PlayerCar);
    const float inThisRun = laps.FastestHotLap(), ever = laps.BestLap();
    MissedBest->SetActive(inThisRun > ever);
    const std::string gap = "  <color=#FEA819>+" + ToDecimalFormat(inThisRun - ever, 3) + "</color>";
    FastestLap->Value = Localization::Translate("Menu/Race End Screen/This Run", ToLapTimeFormat(inThisRun)) + gap;
}

void HotLapEventResultPanel::SwitchToResultsView() { Start(ShowResults()); }

Routine HotLapEventResultPanel::ShowResults() {
    co_await TakeAway(*inspFinishPanel);
    inspResultPanel->SetActive(true);
    inspButtonsContainer->SetActive(true);
    // Another try needs time and a ticket. Laps for practice never end, and cost none.
    const bool hasTime = _event->CooldownStart() > 0;  // seconds until no more races may begin
    inspRetryButton->Owner().SetActive(!_event->IsDaily() || (hasTime && EventTickets::Count() > 0));
    co_await Until([this] { return _event->Leaderboard.has_value(); });
    constexpr bool atOnce = false;
    inspResultsLeaderboard->Initialize(EventRaceManager::DriversInSight(*_event, ShownRows), atOnce);
    inspResultsLeaderboard->Display(0.5f, 0.2f);  // seconds: before the first row, and between two
}

void HotLapEventResultPanel::DisableButtons() {
    inspMenuButton->Interactable = inspRetryButton->Interactable = false;
    StopAllRoutines();
}

void HotLapEventResultPanel::OnRestartButtonClicked() {
    if (_isLeaving) return;
    inspRetryButton->Interactable = false;
    // The server may keep the player waiting: he can still go to the menu.
    const auto restart = [self = Ref<HotLapEventResultPanel>(this)] {
        if (!self || self->_isLeaving) return;
        if (self->_event->IsDaily() && !EventTickets::Pay()) return self->OnMenuButtonClicked();
        self->RaceResultPanelBase::OnRestartButtonClicked();
    };
    EventRaceManager& events = EventRaceManager::Instance();
    events.GetEventLeaderboard(
        _event, [&events, restart, event = _event, race = _race] { events.GetOpponents(restart, event, race); });
}

}  // namespace vexa
