#include "race/results/ChampionshipRaceResultPanelAI.h"

#include <algorithm>

#include "career/CupManager.h"
#include "career/RankingSystem.h"
#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Random.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "player/PlayerWalletManager.h"
#include "player/StatsManager.h"
#include "progression/PlayerProgressionManager.h"
#include "race/display/RaceCameraController.h"
#include "race/drivers/OpponentCar.h"
#include "race/rules/RaceCollectibles.h"
#include "services/Analytics.h"

namespace vexa {

using Panel = ChampionshipRaceResultPanelAI;
static RegisterComponent<Panel> registered("ChampionshipRaceResultPanelAI");
static RegisterCall<&Panel::SwitchToResultsView> results("RaceResultPanel.SwitchToResultsView");
static RegisterCall<&Panel::OnContinueToRewardsClicked> rewards("RaceResultPanel.OnContinueToRewardsClicked");
static RegisterCall<&Panel::OnDoubleRewardsButtonClicked> doubles("RaceResultPanel.OnDoubleRewardsButtonClicked");
static RegisterCall<&Panel::CheckForcedAdBeforePlay> plays("RaceResultPanel.CheckForcedAdBeforePlay");

static const std::string& PlayerId() { return PlayerData::Self->Profile.Id; }

static void Show(const auto& ref, bool on) {
    if (ref) ref->Owner().SetActive(on);
}

static int CupTrophiesOf(const std::string& userId) {
    const auto row = CupManager::Instance().GetCupCompetitor(userId);
    return row ? row->CupTrophies : 0;
}

void Panel::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action, Action onNextRace) {
    _race = std::move(raceObject);
    BackToMenuAction = std::move(onPanelClose);
    NextRaceAction = std::move(onNextRace);
    _player = std::make_shared<CupCompetitorData>(*PlayerData::Self, CupTrophiesOf(PlayerId()));
    ResetUI();
    const CupManager& cups = CupManager::Instance();
    inspRaceName->Value = cups.ActiveRace->RaceInfo.TrackData.TranslatedName();
    inspRaceCounter->Value = cups.ActiveCupData->RaceCounter();
    inspRaceResultsLabel->Value = Localization::Translate("Menu/Race End Screen/Race Results Title");
    GenerateResultsObject(true);
    _race->RaceInfo.Completed = true;
    ShowFinishSequence(_playerRacePosIndex);
    CountTutorialRace();
}

// Counts the first three races of a new player.
void Panel::CountTutorialRace() {
    static constexpr const char* Finished[] = {"FirstTutorialRaceFinished", "SecondTutorialRaceFinished",
                                               "ThirdTutorialRaceFinished"};
    StatsManager& stats = StatsManager::Instance();
    const Stat& count = *stats.StatDictionary.at("TutorialRacesFinished");
    if (static_cast<int>(count.Amount) > 2) return;
    stats.Count("TutorialRacesFinished");
    const int number = static_cast<int>(count.Amount);
    if (number < 1 || number > 3) return;
    stats.Complete(Finished[number - 1]);
    if (number < 3) Analytics::LogEvent("TUTORIAL_STEP_COMPLETED", {{Finished[number - 1], true}});
}

void Panel::GenerateResultsObject(bool) {
    Results.clear();
    const auto& order = _race->Results.FinalPositions;
    for (std::size_t i = 0; i < order.size(); ++i) {
        CarBaseData* car = order[i]->Competitor();
        if (const auto* opponent = dynamic_cast<OpponentCar*>(car)) {
            const int trophies = CupTrophiesOf(opponent->Data->UserId);
            Results.push_back(std::make_shared<CupCompetitorData>(*opponent->Data, trophies));
        } else if (dynamic_cast<PlayerCar*>(car)) {
            Results.push_back(_player);
            _playerRacePosIndex = static_cast<int>(i);
        }
    }
    CalculateTrophyGains(Results);
}

void Panel::CalculateTrophyGains(const CupRows& results) {
    std::vector<RankingSystem::Player> players;
    int position = 0;
    for (const auto& row : results) players.emplace_back(row->UserID, row->CarTrophies, ++position);
    for (std::size_t i = 0; i < results.size(); ++i) {
        // On a copy: everybody is rated by the scores from before the race.
        RankingSystem::Player rated = players[i];
        RankingSystem::RankingCalculator::CalculateTrophies(rated, players);
        results[i]->TrophyGain = static_cast<int>(rated.RatingChange);
    }
}

void Panel::ResetUI() {
    Show(inspRaceResultPanel, false);
    Show(inspCupRewardsPanel, false);
    inspButtonsContainer->SetActive(false);
    for (const Ref<Button>& button : {inspMenuButton, inspDoubleRewardsButton, inspNextRaceButton,
                                      inspContinueToRewardsButton, inspTutorialTapToContinueButton})
        Show(button, false);
}

void Panel::ShowFinishSequence(int playerPositionIndex) {
    inspPlayerFinishPositionText->Value = ToPositionFormat(playerPositionIndex + 1, 180, 100);
    inspFinishPanel->SetActive(true);
    if (playerPositionIndex == 0) Celebrate();
}

// Paper rains over the place.
void Panel::Celebrate() {
    static constexpr const char* Colors[] = {"#FFC933", "#F04A43", "#3FC45C", "#2F8CFF", "#FFF4E2", "#8F5DF2"};
    static constexpr int Pieces = 70;
    SoundManager::PlayUISound("UI_main_jngl_reward");
    const Vector2 half = inspFinishPanel->Get<Rect>()->ActualSize() * 0.5f;
    Random& random = Random::Shared();
    for (int i = 0; i < Pieces; ++i) {
        Object& piece = Object::Create("Confetti", inspFinishPanel);
        auto& rect = piece.Add<Rect>();
        rect.Size = {random.Range(10.0f, 18.0f), random.Range(14.0f, 26.0f)};
        const float x = random.Range(-half.X, half.X), fall = random.Range(1.6f, 2.8f);
        rect.Position = {x, half.Y + random.Range(30.0f, 500.0f)};
        auto& paper = piece.Add<Image>();
        paper.Tint = Color::Hex(Colors[i % std::size(Colors)]);
        paper.TouchTarget = false;
        Move(rect, {x + random.Range(-140.0f, 140.0f), -half.Y - 60}, fall).SetEase(Ease::InQuad);
        Rotate(piece, {0, 0, random.Range(-700.0f, 700.0f)}, fall).SetEase(Ease::Linear);
    }
}

void Panel::SwitchToResultsView() {
    if (std::exchange(_isShowingResults, true)) return;
    _projectedCupStandings = CupManager::Instance().ReturnProjectedCupStandings(Results);
    SwitchSceneCamera();
    Start(ShowResults());
}

Routine Panel::ShowResults() {
    co_await Seconds(0.5f);
    inspFinishPanel->SetActive(false);
    Show(inspRaceResultPanel, true);
    inspResultsLeaderboard->Initialize(Results, false);
    inspResultsLeaderboard->Display(0.5f, 0.2f);
    co_await Seconds(2);
    inspResultsLeaderboard->RunCompetitorTrophiesProgression();
    SoundManager::PlayUISound("UI_main_fill_barfill_loop_ending");
    co_await Seconds(2);
    SwitchToStandingsView();
    inspResultsLeaderboard->RefreshLeaderboard(_projectedCupStandings, RaceResultType::CupStandings, true);
    co_await Seconds(0.5f);
    AllowContinue();
}

void Panel::SwitchToStandingsView() {
    Object& title = inspRaceResultsLabel->Owner();
    Scale(title, {1, 0, 1}, 0.1f).OnComplete([this, &title] {
        inspRaceResultsLabel->Value = Localization::Translate("Menu/Race End Screen/Cup Standings Title");
        title.SetLocalScale(Vector3::One);
        PunchScale(title, {0.13f, 0.1f, 0}, 0.25f, 1, 0);
    });
}

void Panel::AllowContinue() {
    inspButtonsContainer->SetActive(true);
    const bool isLast = CupManager::Instance().ActiveCupData->IsLastRace();
    Show(isLast ? inspContinueToRewardsButton : inspTutorialTapToContinueButton, true);
}

void Panel::OnContinueToRewardsClicked() {
    Show(inspContinueToRewardsButton, false);
    Fade(*inspRaceResultPanel, 0, 0.3f).OnComplete([this] { SwitchToCupRewardsView(); });
}

static int ChestPoints(int place) {
    const int last = static_cast<int>(Gval::chestPointsByPosition.size()) - 1;
    return Gval::chestPointsByPosition[static_cast<std::size_t>(std::clamp(place, 0, last))];
}

std::vector<RewardDataDTO> Panel::CupRewards(int place, int chestPoints) const {
    StatsManager& stats = StatsManager::Instance();
    const bool hasOpened = stats.IsCompleted("TutorialChestOpeningComplete");
    const int milestones = MilestonePoints(PlayerData::Self->PlayerBuilds.ActiveCar().Id, ChestPoints(place));
    std::vector<RewardDataDTO> rewards{
        {"trophies", RewardType::Trophies, _projectedCupStandings[static_cast<std::size_t>(place)]->CupTrophies}};
    const bool needsChest = stats.IsCompleted("TutorialQuickRaceComplete") && !hasOpened &&
                            PlayerData::Self->Wallet.LootBoxData.GoldChestsUnlocked == 0;
    if (needsChest) rewards.push_back({"dcGold", RewardType::Chest, 1});
    if (chestPoints > 0) rewards.push_back({"silverChestPoints", RewardType::SilverChestPoints, chestPoints});
    if (milestones > 0 && hasOpened)
        rewards.push_back({"eventMilestonePoints", RewardType::EventMilestonePoints, milestones});
    return rewards;
}

void Panel::SwitchToCupRewardsView() {
    const CupRows& rows = _projectedCupStandings;
    const auto own = std::find_if(rows.begin(), rows.end(), [](const auto& row) { return row->UserID == PlayerId(); });
    const int place = own == rows.end() ? 0 : static_cast<int>(own - rows.begin());
    const int unclaimed = PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints;
    const int chestPoints = std::clamp(ChestPoints(place), 0, unclaimed);
    if (unclaimedChestTokensText)
        unclaimedChestTokensText->Value =
            std::to_string(unclaimed - chestPoints) + " / " + std::to_string(Gval::maxChestPoints);
    Show(inspRaceResultPanel, false);
    Show(inspCupRewardsPanel, true);
    inspCupRewardsPanel->Initialize(place + 1, CupRewards(place, chestPoints),
                                    [this] { OnRewardsSequenceCompleted(); });
}

void Panel::OnRewardsSequenceCompleted() {
    const StatsManager& stats = StatsManager::Instance();
    if (!stats.IsCompleted("TutorialPlayerProfile")) TriggerProfileTutorial();
    inspButtonsContainer->SetActive(stats.IsCompleted("TutorialQuickRaceComplete"));
}

void Panel::OnDoubleRewardsButtonClicked() {
    Show(inspDoubleRewardsButton, false);
    Ref<Panel> self = this;
    RaceAds::ShowRewarded("LootBoxOpening", [self](RaceAdResult result) {
        if (!self) return;
        if (result != RaceAdResult::Finished) return Show(self->inspDoubleRewardsButton, true);
        CupManager::Instance().SetRewardsMultiplier(Gval::rewardMultiplier);
        self->inspCupRewardsPanel->MultiplyRewards(Gval::rewardMultiplier);
    });
}

void Panel::CheckForcedAdBeforePlay() {
    Ref<Panel> self = this;
    RaceAds::ShowForced([self] {
        if (self) self->OnNextRaceButtonClicked();
    });
}

void Panel::SwitchSceneCamera() {
    auto* cameras = World::Instance().FindFirst<RaceCameraController>();
    if (!cameras) return;
    const Object& car = _race->Player.PlayerCar->Owner();
    cameras->SetCinematicContainerPosition(car.Position());
    cameras->CinematicCamera->Owner().Parent()->SetRotation(Quaternion::Euler(0, car.Rotation().EulerAngles().Y, 0));
    cameras->ShowCinematicCamera();
}

void Panel::UpdateResults() {
    GenerateResultsObject(false);
    _projectedCupStandings = CupManager::Instance().ReturnProjectedCupStandings(Results);
}

void Panel::HandlePlayerResult() {
    if (Results.front()->UserID == PlayerId()) _race->Results.RaceWon = true;
    const auto lapTimes = _race->Results.LapTimesOf(*_race->Player.PlayerCar);
    const CupManager& cups = CupManager::Instance();
    const CarValues& car = PlayerData::Self->PlayerBuilds.ActiveCar();
    const auto count = [&](auto stat) {
        stat.RacesFinished = 1;
        stat.RacesWon = _race->Results.RaceWon;
        stat.TotalRaceTime = lapTimes->TotalTime();
        StatsManager::Instance().UpdateStat(stat);
    };
    count(LeagueStat(cups.ActiveLeague->StatId));
    count(CarStat(car.StatId));
    const auto own = std::find(Results.begin(), Results.end(), _player);
    const int behind = static_cast<int>(Results.end() - own) - 1;
    PlayerProgressionManager::Instance().IncrementMedals(cups.ActiveLeague->Id, std::max(behind, 0), car.Id);
}

// What the player picked up on the road is his once he leaves.
static void PayCoins() {
    const auto* collectibles = World::Instance().FindFirst<RaceCollectibles>(true);
    if (!collectibles) return;
    for (const Currency& picked : collectibles->PickedCurrencies)
        PlayerWalletManager::Instance().IncrementBy(picked.Id, picked.Amount, true, "race", "road");
}

void Panel::GrantRace() {
    for (const Ref<Button>& button : {inspMenuButton, inspDoubleRewardsButton, inspNextRaceButton})
        if (button) button->Interactable = false;
    HandlePlayerResult();
    PayCoins();
    CupManager& cups = CupManager::Instance();
    cups.UpdateCupStandings(Results);
    cups.UpdateCupProgress(*_race);
    MainController::Instance()->ActiveRaceObject = cups.ActiveRace;
    SendTaskProgress();
}

void Panel::OnMenuButtonClicked() {
    if (!MayLeave() || std::exchange(_isGranted, true)) return;
    GrantRace();
    RaceResultPanelBase::OnMenuButtonClicked();
}

void Panel::OnNextRaceButtonClicked() {
    if (std::exchange(_isGranted, true)) return;
    GrantRace();
    CupManager& cups = CupManager::Instance();
    RaceResultPanelBase::OnNextRaceButtonClicked();
    cups.previousTrack = cups.nextTrack;
}

}  // namespace vexa
