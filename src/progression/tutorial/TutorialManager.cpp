#include "progression/tutorial/TutorialManager.h"

#include <algorithm>

#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "progression/tutorial/ViewTutorial.h"

namespace vexa {

static RegisterComponent<TutorialManager> registered("TutorialManager");

// For each thing that a player can learn, his statistics have an entry, which is completed or not. By these entries a
// stage knows whether it may start.
struct StageRule {
    Tutorials Tutorial;
    bool StartsOnTrigger = false;          // if false, the stage starts only when StartTutorialStage is called
    std::vector<const char*> After = {};   // the stage may start only when all these entries are completed
    std::vector<const char*> Before = {};  // the stage may start only while none of these entries is completed
    std::vector<const char*> Completes;    // the end of the stage completes these entries
};

static const std::vector<StageRule>& Rules() {
    static const std::vector<StageRule> rules = {
        {.Tutorial = Tutorials::Driving,
         .StartsOnTrigger = true,
         .Before = {StatIds::TUTORIAL_CONTROLS_COMPLETE},
         .Completes = {StatIds::TUTORIAL_CONTROLS_COMPLETE}},
        {.Tutorial = Tutorials::PlayerProfile,
         .StartsOnTrigger = true,
         .After = {StatIds::TUTORIAL_CONTROLS_COMPLETE, StatIds::FIRST_TUTORIAL_RACE_FINISHED},
         .Before = {StatIds::TUTORIAL_PLAYER_PROFILE},
         .Completes = {StatIds::TUTORIAL_PLAYER_PROFILE}},
        {.Tutorial = Tutorials::QuickRace,
         .StartsOnTrigger = true,
         .After = {StatIds::TUTORIAL_PLAYER_PROFILE},
         .Before = {StatIds::TUTORIAL_QUICK_RACE_COMPLETE},
         .Completes = {StatIds::TUTORIAL_QUICK_RACE_COMPLETE}},
        // The last lesson that any scene teaches. So its end also completes ALL_TUTORIALS_COMPLETE.
        // No stage completes TUTORIAL_CHEST_CYCLE_COMPLETE. Some players have it from an early version of the game:
        // they know crates already.
        {.Tutorial = Tutorials::ChestOpening,
         .StartsOnTrigger = true,
         .After = {StatIds::TUTORIAL_QUICK_RACE_COMPLETE},
         .Before = {StatIds::TUTORIAL_CHEST_OPENING_COMPLETE, StatIds::TUTORIAL_CHEST_CYCLE_COMPLETE},
         .Completes = {StatIds::TUTORIAL_CHEST_OPENING_COMPLETE, StatIds::ALL_TUTORIALS_COMPLETE}},
        // No scene has the following stages yet.
        {.Tutorial = Tutorials::PartInstall, .Completes = {StatIds::TUTORIAL_PART_INSTALL_COMPLETE}},
        {.Tutorial = Tutorials::PartUpgrade,
         .Completes = {StatIds::TUTORIAL_PART_UPGRADE_COMPLETE, StatIds::ALL_TUTORIALS_COMPLETE}},
        {.Tutorial = Tutorials::CareerPath, .Completes = {StatIds::TUTORIAL_CAREER_PATH_COMPLETE}},
        {.Tutorial = Tutorials::LeagueUnlocking, .Completes = {StatIds::TUTORIAL_LEAGUE_UNLOCKING}},
    };
    return rules;
}

static const StageRule* RuleOf(const TutorialStage& stage) {
    const auto rule = std::ranges::find(Rules(), stage.Tutorial, &StageRule::Tutorial);
    return rule == Rules().end() ? nullptr : &*rule;
}

TutorialManager* TutorialManager::Instance() {
    if (!_instance) _instance = World::Instance().FindFirst<TutorialManager>();
    return _instance;
}

void TutorialManager::OnCreated() {
    TutorialView = Owner().Get<ViewTutorial>();
    if (TutorialView) TutorialView->Initialize(*this);
}

static bool IsTimeFor(const StageRule& rule) {
    const auto isCompleted = [](const char* stat) { return StatsManager::Instance().IsCompleted(stat); };
    return std::ranges::all_of(rule.After, isCompleted) && std::ranges::none_of(rule.Before, isCompleted);
}

// Gives the player a golden crate for his golden points, if he has no such crate yet.
static void TurnPointsIntoGoldenCrate() {
    const bool hasGoldenCrate = PlayerData::Self->Wallet.LootBoxData.GoldChestsUnlocked > 0;
    if (hasGoldenCrate) return;
    PlayerWalletManager::Instance().AddLootBox(LootBoxType::Gold);  // does nothing while the points aren't enough
}

void TutorialManager::OnStageTrigger(TutorialStage& stage) {
    if (_currentStage || stage.Steps.empty()) return;
    const StageRule* rule = RuleOf(stage);
    if (!rule || !rule->StartsOnTrigger || !IsTimeFor(*rule)) return;
    // The lesson uses up one golden crate. If the player has none, and too few points for one,
    // TutorialStepChestOpening gives it to him.
    if (stage.Tutorial == Tutorials::ChestOpening) TurnPointsIntoGoldenCrate();
    StartTutorialStage(stage);
}

void TutorialManager::StartTutorialStage(TutorialStage& stage) {
    _currentStage = &stage;
    stage.StartStage();
    if (TutorialView && stage.CurrentStep) TutorialView->UpdateView(*stage.CurrentStep);
}

void TutorialManager::OnStepContinued(TutorialStep& step) {
    const bool isOfCurrentStage = _currentStage && step.Tutorial == _currentStage->Tutorial;
    if (!isOfCurrentStage) return;
    step.OnCompletion();
    if (_currentStage->IsAtLastStep()) {
        CompleteStage();
        if (TutorialView) TutorialView->Close();
        return;
    }
    _currentStage->NextStep();
    if (TutorialView) TutorialView->UpdateView(*_currentStage->CurrentStep);
}

void TutorialManager::LeaveStage() {
    _currentStage = nullptr;
    if (TutorialView) TutorialView->Close();
}

void TutorialManager::CompleteStage() {
    if (!_currentStage) return;
    if (const StageRule* rule = RuleOf(*_currentStage))
        for (const char* stat : rule->Completes) StatsManager::Instance().Complete(stat);
    // Saved now, so that the stage doesn't come again if the game is closed.
    ServicesController::PlayerDataService().UpdateProgression();
    OnStageCompleted(_currentStage->Tutorial);
    _currentStage->CompleteStage();
    _currentStage = nullptr;
}

void TutorialManager::SetTutorialFlagsForOldPlayers() {
    if (!PlayerData::Self) return;
    StatsManager& stats = StatsManager::Instance();
    const auto complete = [&stats](const char* stat) {
        if (!stats.IsCompleted(stat)) stats.Complete(stat);
    };
    const LeagueStat& raced = PlayerData::Self->PlayerStatistics->OverallLeagueStats;
    if (raced.CupsFinished > 0) {
        complete(StatIds::TUTORIAL_CUP_COMPLETE);
        complete(StatIds::TUTORIAL_QUICK_RACE_COMPLETE);
    }
    if (raced.RacesStarted > 0) complete(StatIds::TUTORIAL_CONTROLS_COMPLETE);
    const bool hadLastLesson = stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE);
    if (hadLastLesson) complete(StatIds::ALL_TUTORIALS_COMPLETE);
}

}  // namespace vexa
