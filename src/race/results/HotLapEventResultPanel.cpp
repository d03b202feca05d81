#include "race/results/HotLapEventResultPanel.h"

#include "career/events/EventTickets.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "race/rules/SettleRace.h"

// In hot laps, only the best lap of each driver counts, from all his races in an event. The panel first shows whether
// this race has brought the player a new best, and then the best laps of everybody.
namespace vexa {

static constexpr std::size_t ShownRows = 6;

static RegisterComponent<HotLapEventResultPanel> registered("HotLapEventResultPanel");
static RegisterCall<&HotLapEventResultPanel::SwitchToResultsView> showsResults("HotLapResultPanel.SwitchToResultsView");

void HotLapEventResultPanel::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                                        Action) {
    _race = std::move(raceObject);
    _event = EventRaceManager::Instance().ActiveDailyEvent;  // or practice laps, which aren't daily
    BackToMenuAction = std::move(onPanelClose);
    RestartAction = std::move(onRestart);
    inspButtonsContainer->SetActive(false);
    inspResultPanel->SetActive(false);
    inspRaceName->Value = _race->RaceInfo.TrackData.TranslatedName();
    ShowLap();
    SettleRace(*_race);  // counts the race as driven, unless that was done at the line
    inspFinishPanel->SetActive(true);
    if (_race->Results.BestLapImproved) Celebrate();
}

void HotLapEventResultPanel::ShowLap() {
    const PlayerLapTimes& laps = *_race->Results.LapTimesOf(*_race->Player.PlayerCar);
    const float bestOfEvent = laps.BestLap(), bestOfThisRace = laps.FastestHotLap();  // seconds
    static const Color Gold = Color::Hex("#FEA819"), Green = Color::Hex("#87D012"), White{1, 1, 1, 1};
    if (_race->Results.BestLapImproved) {
        inspRaceFinishLabel->Value = Localization::Translate("Menu/Race End Screen/Personal Best");
        inspRaceFinishLabel->Tint = Gold;
        inspPlayerTimeField->Value = ToLapTimeFormat(bestOfEvent);
        inspPlayerTimeField->Tint = Gold;
    } else {
        inspRaceFinishLabel->Value = Localization::Translate("Menu/Race End Screen/Finish Title");
        inspRaceFinishLabel->Tint = Green;
        inspPlayerTimeField->Value = Localization::Translate("Menu/Race End Screen/No Improvement");
        inspPlayerTimeField->Tint = White;
    }
    const bool hasMissedBest = bestOfThisRace > bestOfEvent;
    MissedBest->SetActive(hasMissedBest);
    if (!hasMissedBest) return;
    const std::string gap = "  <color=#FEA819>+" + ToDecimalFormat(bestOfThisRace - bestOfEvent, 3) + "</color>";
    FastestLap->Value = Localization::Translate("Menu/Race End Screen/This Run", ToLapTimeFormat(bestOfThisRace)) + gap;
}

void HotLapEventResultPanel::SwitchToResultsView() { Start(ShowResults()); }

Routine HotLapEventResultPanel::ShowResults() {
    co_await TakeAway(*inspFinishPanel);
    inspResultPanel->SetActive(true);
    inspButtonsContainer->SetActive(true);
    const bool isPractice = !_event->IsDaily();       // costs no ticket and never closes
    const bool isOpen = _event->CooldownStart() > 0;  // seconds until the event closes
    inspRetryButton->Owner().SetActive(isPractice || (isOpen && EventTickets::Count() > 0));
    co_await Until([this] { return _event->Leaderboard.has_value(); });
    inspResultsLeaderboard->Initialize(EventRaceManager::DriversInSight(*_event, ShownRows), /*atOnce=*/false);
    constexpr float delay = 0.5f, betweenRows = 0.2f;  // seconds
    inspResultsLeaderboard->Display(delay, betweenRows);
}

void HotLapEventResultPanel::DisableButtons() {
    inspMenuButton->Interactable = inspRetryButton->Interactable = false;
    StopAllRoutines();  // ShowResults may still be waiting for the leaderboard
}

void HotLapEventResultPanel::OnRestartButtonClicked() {
    if (_isLeaving) return;
    inspRetryButton->Interactable = false;
    // Called when the server has answered. Until then, the player can still go to the menu.
    const auto restart = [self = Ref<HotLapEventResultPanel>(this)] {
        if (!self || self->_isLeaving) return;
        const bool isClosed = self->_event->CooldownStart() <= 0;
        if (self->_event->IsDaily() && (isClosed || !EventTickets::PayAgain())) return self->OnMenuButtonClicked();
        self->RaceResultPanelBase::OnRestartButtonClicked();
    };
    EventRaceManager& events = EventRaceManager::Instance();
    events.GetEventLeaderboard(
        _event, [&events, restart, event = _event, race = _race] { events.GetOpponents(restart, event, race); });
}

}  // namespace vexa
