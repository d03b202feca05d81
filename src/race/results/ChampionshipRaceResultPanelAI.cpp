#include "race/results/ChampionshipRaceResultPanelAI.h"

#include "career/CupManager.h"
#include "core/ports/Tutorial.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/scene/Call.h"
#include "engine/ui/motion/Tween.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "race/display/RaceCameraController.h"
#include "race/rules/SettleRace.h"

// The panel leads through four pictures: the finish, with the player's place; the results of the race; in a cup of
// several races its standings; and after the last race the rewards. The results and the standings follow by themselves
// after a while. The rewards come only when the player touches a button.
namespace vexa {

using Panel = ChampionshipRaceResultPanelAI;
static RegisterComponent<Panel> registered("ChampionshipRaceResultPanelAI");
static RegisterCall<&Panel::SwitchToResultsView> results("RaceResultPanel.SwitchToResultsView");
static RegisterCall<&Panel::OnContinueToRewardsClicked> rewards("RaceResultPanel.OnContinueToRewardsClicked");
static RegisterCall<&Panel::CheckForcedAdBeforePlay> plays("RaceResultPanel.CheckForcedAdBeforePlay");

static void Show(const auto& ref, bool on) {
    if (ref) ref->Owner().SetActive(on);
}

void Panel::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action /*onRestart*/,
                       Action onNextRace) {
    _race = std::move(raceObject);
    BackToMenuAction = std::move(onPanelClose);
    NextRaceAction = std::move(onNextRace);
    ResetUI();
    constexpr bool AreFinal = true;
    GenerateResultsObject(AreFinal);
    inspRaceName->Value = _race->RaceInfo.TrackData.TranslatedName();
    inspRaceCounter->Value = _race->Results.Settlement->IsSingleRace ? "" : _race->Results.Settlement->RaceCounter;
    inspRaceResultsLabel->Value = Localization::Translate("Menu/Race End Screen/Race Results Title");
    ShowFinishSequence(_race->Results.Settlement->PlayersPlace);
}

// Only online races need to know whether the results are final. An offline race was settled when the player crossed the
// line, and here SettleRace returns the same results once more.
void Panel::GenerateResultsObject(bool /*finalResults*/) { Results = SettleRace(*_race).Results; }

void Panel::ResetUI() {
    Show(inspRaceResultPanel, false);
    Show(inspCupRewardsPanel, false);
    inspButtonsContainer->SetActive(false);
    for (const Ref<Button>& button : {inspMenuButton, inspDoubleRewardsButton, inspNextRaceButton,
                                      inspContinueToRewardsButton, inspTutorialTapToContinueButton})
        Show(button, false);
}

void Panel::ShowFinishSequence(int playerPositionIndex) {
    const float time = _race->Results.LapTimesOf(*_race->Player.PlayerCar)->TotalTime();
    const bool isTimeUp = time >= CompetitorData::NotFinished;  // the time of a driver who hasn't come in
    if (isTimeUp) FinishTitle->Value = Localization::Translate("Menu/Race End Screen/Time Up");
    constexpr int NumberSize = 180, SuffixSize = 100;
    const bool hadNobodyToBeat = playerPositionIndex == RaceSettlement::NoPlace;  // only in online races
    inspPlayerFinishPositionText->Value =
        hadNobodyToBeat ? "" : ToPositionFormat(playerPositionIndex + 1, NumberSize, SuffixSize);
    const bool hasWon = playerPositionIndex == 0;
    if (GoldenBand) GoldenBand->SetActive(hasWon);
    inspFinishPanel->SetActive(true);
    // The winner sees his car from the front, the others from its side.
    constexpr float WinnersTurn = 150, OthersTurn = 55, TurnTime = 2.4f;  // degrees, seconds
    if (FollowCamera* camera = FollowCamera::Main()) camera->SwingRound(hasWon ? WinnersTurn : OthersTurn, TurnTime);
    if (hasWon) Celebrate();
}

void Panel::OnFrame() {
    const bool isReturnPressed = Input::WentDown(Key::Return);
    if (isReturnPressed && inspFinishPanel->ActiveSelf()) return SwitchToResultsView();
    const auto begins = [](const Touch& touch) { return touch.Phase == TouchPhase::Began; };
    if (isReturnPressed || std::ranges::any_of(Input::Touches(), begins)) _wantsToGoOn = true;
}

// Called at the end of the finish's animation, or earlier when the player taps.
void Panel::SwitchToResultsView() {
    if (std::exchange(_isShowingResults, true)) return;
    SwitchSceneCamera();
    Start(ShowResults());
}

void Panel::SwitchSceneCamera() {
    auto* cameras = World::Instance().FindFirst<RaceCameraController>();
    if (!cameras) return;
    const Object& car = _race->Player.PlayerCar->Owner();
    cameras->SetCinematicContainerPosition(car.Position());
    cameras->CinematicCamera->Owner().Parent()->SetRotation(Quaternion::Euler(0, car.Rotation().EulerAngles().Y, 0));
    cameras->ShowCinematicCamera();
    Start(AddGlass(cameras));
}

// `Glass` keeps the world out of focus behind the results. While the cameras change, RaceCameraController already shows
// the world out of focus, and then it slowly makes the picture clear again. So `Glass` appears right after the change.
Routine Panel::AddGlass(Ref<RaceCameraController> cameras) {
    const auto haveCamerasChanged = [cameras] { return !cameras || cameras->CinematicCamera->Enabled(); };
    co_await Until(haveCamerasChanged);
    Glass->SetActive(true);
}

// The results appear step by step. Between two steps the player has time to look; when he taps, the next one comes at
// once.
Routine Panel::ShowResults() {
    co_await TakeAway(*inspFinishPanel);
    Show(inspRaceResultPanel, true);
    inspResultsLeaderboard->Initialize(Results, /*atOnce=*/false);
    constexpr float delay = 0.5f, betweenRows = 0.2f;  // seconds
    inspResultsLeaderboard->Display(delay, betweenRows);
    // A cup of a single race has neither standings nor a race counter. The medals are shown in the counter's place.
    const bool hasStandings = !_race->Results.Settlement->IsSingleRace;
    if (inspMedals && !hasStandings) ShowMedals();
    _wantsToGoOn = false;  // only what he presses from now on counts
    co_await Watch(2);

    const bool isInHurry = HurryIfAsked();
    inspResultsLeaderboard->RunCompetitorTrophiesProgression();
    SoundManager::PlayUISound("UI_main_fill_barfill_loop_ending");
    if (hasStandings) {
        // The standings wait until the trophies have counted up, which takes one second. A player who isn't in a hurry
        // also gets time to read the results.
        constexpr float untilCounted = 1.1f, untilRead = 2;  // seconds
        co_await Watch(isInHurry ? untilCounted : untilRead);
        HurryIfAsked();
        SwitchToStandingsView();
        inspResultsLeaderboard->RefreshLeaderboard(_race->Results.Settlement->Standings, RaceResultType::CupStandings);
    }
    co_await Watch(1);
    HurryIfAsked();
    AllowContinue();
}

Wait Panel::Watch(float seconds) {
    return Until([this, end = Time::Now() + seconds] { return _wantsToGoOn || Time::Now() >= end; });
}

bool Panel::HurryIfAsked() {
    if (!_wantsToGoOn) return false;
    _wantsToGoOn = false;
    inspResultsLeaderboard->EndMotion();
    return true;
}

void Panel::SwitchToStandingsView() {
    Object& title = inspRaceResultsLabel->Owner();
    Scale(title, {1, 0, 1}, 0.1f).OnComplete([this, &title] {
        inspRaceResultsLabel->Value = Localization::Translate("Menu/Race End Screen/Cup Standings Title");
        title.SetLocalScale(Vector3::One);
        PunchScale(title, {0.13f, 0.1f, 0}, 0.25f, 1, 0);  // swells once
    });
}

// Why the bar of medals is full, as the name of a text; null when it isn't.
static const char* WhyFull(const DailyMedalRewardTrack& track) {
    if (track.Completed) return "General/Terms/Done";
    if (track.MaxMedalsGained()) return "General/Terms/Max";
    if (track.IsClaimable()) return "Menu/Race End Screen/Reward Ready";
    return nullptr;
}

// The bar moves by the medals that this race has brought.
void Panel::ShowMedals() {
    const DailyMedalRewardTrack& track =
        PlayerData::Self->RewardTracks->GetDailyRewardTrack(CupManager::Instance().ActiveLeague->Id);
    inspMedals->Owner().Parent()->SetActive(true);
    MedalReward->Sprite = UIRewardItem::PictureOf(track.Reward);
    if (const char* reason = WhyFull(track)) return inspMedals->SetMaxedProgression(Localization::Translate(reason));
    const int carsBehind = static_cast<int>(Results.size()) - _race->Results.Settlement->PlayersPlace - 1;
    const int medals = static_cast<int>(track.ProgressData.ProgressAmount);
    const int before = std::max(0, medals - carsBehind);  // each car behind the player has brought a medal
    const auto fillOf = [&](int count) { return static_cast<float>(count) / static_cast<float>(track.Price()); };
    inspMedals->SetProgressionInstant(fillOf(before), before, track.Price());
    constexpr float duration = 1.5f;  // seconds
    inspMedals->SetProgression(fillOf(medals), medals, track.Price(), duration);
}

void Panel::AllowContinue() {
    inspButtonsContainer->SetActive(true);
    // After the cup's last race, the button leads to the rewards. After an earlier race, it begins the next one.
    Show(_race->Results.Settlement->IsLastRace ? inspContinueToRewardsButton : inspTutorialTapToContinueButton, true);
}

void Panel::OnContinueToRewardsClicked() {
    Show(inspContinueToRewardsButton, false);
    Fade(*inspRaceResultPanel, 0, 0.3f).OnComplete([this] { SwitchToCupRewardsView(); });
}

void Panel::SwitchToCupRewardsView() {
    const RaceSettlement& settled = *_race->Results.Settlement;
    Show(inspRaceResultPanel, false);
    Show(inspCupRewardsPanel, true);
    if (settled.IsSingleRace && inspRewardsTitle)
        inspRewardsTitle->Value = Localization::Translate("Menu/Race End Screen/Race Finished");
    inspCupRewardsPanel->Initialize(settled.CupPlace + 1, settled.CupRewards, [this] { OnRewardsSequenceCompleted(); });
}

void Panel::OnRewardsSequenceCompleted() {
    const StatsManager& stats = StatsManager::Instance();
    if (!stats.IsCompleted(StatIds::TUTORIAL_PLAYER_PROFILE)) Ask<Tutorial>().Trigger(Tutorials::PlayerProfile);
    // This container has no button to show any more, unless a template adds one. A beginner mustn't see that one: it
    // would lead him away from his first lessons.
    inspButtonsContainer->SetActive(stats.IsCompleted(StatIds::TUTORIAL_QUICK_RACE_COMPLETE));
}

void Panel::CheckForcedAdBeforePlay() {
    Ref<Panel> self = this;
    Ask<Ads>().ShowForcedAd([self] {
        if (self) self->OnNextRaceButtonClicked();
    });
}

void Panel::DisableButtons() {
    for (const Ref<Button>& button : {inspMenuButton, inspDoubleRewardsButton, inspNextRaceButton})
        if (button) button->Interactable = false;
}

void Panel::OnMenuButtonClicked() {
    if (Ask<Tutorial>().MayLeave()) RaceResultPanelBase::OnMenuButtonClicked();
}

// The back key does the same as the button to the results, to the rewards or to the menu. It never begins a race.
void Panel::OnBackPressed() {
    if (inspFinishPanel->ActiveSelf()) return SwitchToResultsView();
    const Object* exit = inspCupRewardsPanel->inspExitButton;
    const bool leadsToRewards = inspContinueToRewardsButton && inspContinueToRewardsButton->Owner().IsActive();
    const bool leadsToMenu = exit && exit->IsActive();
    if (!leadsToRewards && !leadsToMenu) return;
    SoundManager::PlayUISound("UI_main_btn_press_01");
    if (leadsToRewards)
        OnContinueToRewardsClicked();
    else
        OnMenuButtonClicked();
}

}  // namespace vexa
