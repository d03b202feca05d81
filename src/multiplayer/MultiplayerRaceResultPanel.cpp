#include "multiplayer/MultiplayerRaceResultPanel.h"

#include "core/sound/SoundManager.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/OnlineRace.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "race/rules/SettleRace.h"
#include "services/Analytics.h"

namespace vexa {

static const RegisterComponent<MultiplayerRaceResultPanel> registered("MultiplayerRaceResultPanel");
static const RegisterCall<&MultiplayerRaceResultPanel::GoOn> goesOn("MultiplayerRaceResultPanel.GoOn");

void MultiplayerRaceResultPanel::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action,
                                            Action) {
    _race = std::move(raceObject);
    BackToMenuAction = std::move(onPanelClose);
    // The player finds people for the next race in the menu. So the way to the next race leads to the menu, too.
    NextRaceAction = BackToMenuAction;
    // The button to play again would do the same as the button to the menu. Without this Ref, it is never shown.
    inspCupRewardsPanel->inspPlayAgainButton = nullptr;
    if (CustomRaceHelper::IsCustomRace)
        inspMenuButton->Owner().Get<LocalizedButton>()->SetLocalizedText(Localization::Translate("Menu/Friends/Back"));
    ResetUI();
    inspRaceName->Value = _race->RaceInfo.TrackData.TranslatedName();
    inspRaceCounter->Value = "";
    const auto playersTimes = _race->Results.LapTimesOf(*_race->Player.PlayerCar);
    const auto& order = _race->Results.FinalPositions;
    const int place = static_cast<int>(std::ranges::find(order, playersTimes) - order.begin());
    const bool isAlone = _race->Results.LapTimes->size() == 1;
    ShowFinishSequence(isAlone ? RaceSettlement::NoPlace : place);
}

void MultiplayerRaceResultPanel::GenerateResultsObject(bool finalResults) {
    const bool withThoseOnTheRoad = !finalResults;
    Results = RateRace(*_race, withThoseOnTheRoad);
}

void MultiplayerRaceResultPanel::SwitchToResultsView() {
    if (std::exchange(_isShowingResults, true)) return;
    SwitchSceneCamera();
    _showing = Start(ShowOnlineResults());
}

// Called when the race is over for all. Until then, GoOnButton lets the player leave early. From now on, the base class
// shows its own button to the rewards instead.
void MultiplayerRaceResultPanel::AllowContinue() {
    GoOnButton->SetActive(false);
    ChampionshipRaceResultPanelAI::AllowContinue();
}

void MultiplayerRaceResultPanel::OnBackPressed() {
    if (GoOnButton->IsActive()) return GoOn();
    ChampionshipRaceResultPanelAI::OnBackPressed();
}

void MultiplayerRaceResultPanel::GoOn() {
    GoOnButton->SetActive(false);
    Stop(_showing);
    ReportRace();
    OnContinueToRewardsClicked();
}

Routine MultiplayerRaceResultPanel::ShowOnlineResults() {
    constexpr bool areFinal = true, atOnce = true;
    co_await TakeAway(*inspFinishPanel);
    inspRaceResultPanel->Owner().SetActive(true);
    GenerateResultsObject(!areFinal);
    inspResultsLeaderboard->Initialize(Results, !atOnce);
    constexpr float delay = 0.5f, betweenRows = 0.2f;  // seconds
    inspResultsLeaderboard->Display(delay, betweenRows);
    while (!OnlineRace::Current()->IsOver()) {
        inspRaceResultsLabel->Value =
            Localization::Translate("Race/Online/Others Drive", std::to_string(OnlineRace::Current()->SecondsLeft()));
        if (_race->Results.Settlement) GoOnButton->SetActive(true);  // he is paid, so he needn't wait for the others
        co_await Seconds(0.1f);
        GenerateResultsObject(!areFinal);
        inspResultsLeaderboard->Update(Results);
    }
    GenerateResultsObject(areFinal);
    ReportRace();
    const bool isAlone = _race->Results.Settlement->IsAlone();
    inspRaceResultsLabel->Value =
        Localization::Translate(isAlone ? "Race/Online/Alone" : "Menu/Race End Screen/Race Results Title");
    inspResultsLeaderboard->Initialize(Results, atOnce);
    // The player has time to look at the result, then at the standings, and then he sees what everybody gains. A tap
    // ends each wait at once, and then HurryIfAsked also ends the animations that still run.
    _wantsToGoOn = false;  // only taps from now on count
    co_await Watch(2);
    HurryIfAsked();
    if (!isAlone) {
        SwitchToStandingsView();
        co_await Watch(2);
        HurryIfAsked();
    }
    inspResultsLeaderboard->RunCompetitorTrophiesProgression();
    SoundManager::PlayUISound("UI_main_fill_barfill_loop_ending");
    co_await Watch(0.5f);
    HurryIfAsked();
    AllowContinue();
}

void MultiplayerRaceResultPanel::ReportRace() {
    if (std::exchange(_isReported, true)) return;
    const RaceSettlement& settled = *_race->Results.Settlement;
    const float time = _race->Results.LapTimesOf(*_race->Player.PlayerCar)->TotalTime();
    const auto count = StatsManager::Instance().StatDictionary.find(StatIds::RACE_COUNT);
    const double races = count == StatsManager::Instance().StatDictionary.end() ? 0 : count->second->Amount;
    Analytics::LogEvent("GAME_LEVEL_COMPLETED",
                        {{"result", settled.PlayersPlace + 1},  // 1 for a player who is alone
                         {"race_duration", time < CompetitorData::NotFinished ? static_cast<double>(time) : -1.0},
                         {"average_fps", "NOTDONE"},  // nobody measures it
                         {"Trophies", settled.Results[static_cast<std::size_t>(settled.PlayersPlace)]->TrophyGain},
                         {"Race_count", races}});
}

}  // namespace vexa
