/*
 * Plays the tutorial's lessons in the real menu scene, in simulated time. SetUp gives the player a
 * car, a build and engine cards, and then opens the main menu. Follow starts a lesson and presses
 * Continue once for each step, and the tests then look at the player's record, the statistics and
 * the screen. Since the steps press the menu's own buttons, a test fails when either the lesson or
 * the menu changes its ways.
 */
#include "career/CupManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "menu/LootOfMenu.h"
#include "menu/career/LeagueSelectController.h"
#include "menu/main/MenuController.h"
#include "player/RecordedPlayer.h"
#include "progression/PlayerProgressionManager.h"
#include "progression/tutorial/TutorialManager.h"
#include "store/LootScreen.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// The lessons run in the game's own menu, with its own buttons.
class Lessons : public SignedIn {
protected:
    // The player's belongings are filled in before the scene is made, so the menu has a car, a
    // build and cards to show from its first frame.
    void SetUp() override {
        SignedIn::SetUp();
        LootScreen::Bind(Crates);
        SignedInPlayer::Bind(Record);
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        PlayerProgressionManager::Instance().Initialize(Player->Progression, Player->RewardTracks);
        Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>("v_str#3", 10)};
        Player->Inventory.CarPartDatas = {EngineCards};
        Player->PlayerBuilds.PlayerCarBuilds = {
            std::make_shared<CarPartBuild>("street", Player->Inventory.CarDatas.front())};
        Scene = Instantiate("scenes/MenuScene");
        Scene->GetInChildren<MenuController>()->ToMainMenu();
        Run(0.5f);
    }
    // Advances the world in steps of a sixtieth of a second, without waiting for real time:
    // Run(0.5f) takes about 30 frames.
    static void Run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
    }
    // Goes through the lesson, except for its last `stepsLeft` steps.
    void Follow(const char* lesson, std::size_t stepsLeft = 0) {
        auto& stage = *Instantiate("../src/spare/menu/lessons")->Find(lesson)->Get<TutorialStage>();
        TutorialManager::Instance()->StartTutorialStage(stage);
        // Adding `stepsLeft` on the left avoids a subtraction of unsigned numbers, which would
        // wrap round for a lesson shorter than that. With 5 steps and one left over, the steps 0
        // to 3 are done.
        for (std::size_t step = 0; step + stepsLeft < stage.Steps.size(); ++step) {
            // Shows that the click before moved the lesson on by exactly one step. A failure
            // leaves only this function, so the test that called it still runs its own checks.
            ASSERT_EQ(stage.CurrentStep.Get(), stage.Steps[step].Get());
            Run(1.8f);  // by then the step is shown and lets the player go on
            // This ends the step. A step that points at a button of the menu then presses that button.
            Scene->Find("Tutorial/View/Continue")->Get<Button>()->Click();
        }
        Run(0.5f);
    }
    static bool IsComplete(const char* stat) { return StatsManager::Instance().IsCompleted(stat); }

    // The inventory holds the same object, so a test can read here what a lesson did to the cards.
    std::shared_ptr<InventoryPartData> EngineCards = std::make_shared<InventoryPartData>("cp_eng#1", 500);
    Object* Scene = nullptr;
    LootOfMenu Crates;
    RecordedPlayer Record;
};

TEST_F(Lessons, FitAPart) {
    Follow("Part Install", /*stepsLeft=*/1);
    // SetUp made the build without parts, so the one found here was fitted by the lesson.
    ASSERT_EQ(Player->PlayerBuilds.ActiveBuild()->Parts.size(), 1u);
    EXPECT_EQ(Player->PlayerBuilds.ActiveBuild()->Parts.front()->Id, "cp_eng#1");
    EXPECT_TRUE(Scene->Find("Main Screen/Race Page/Race")->IsActive());
    EXPECT_FALSE(IsComplete("TutorialPartInstallComplete")) << "the lesson's last step is a race";
}

TEST_F(Lessons, UpgradeAPart) {
    // Set so that the price of the upgrade can't stop the lesson.
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 100000});
    Follow("Part Upgrade");
    EXPECT_EQ(EngineCards->StatLevel, 2);
    EXPECT_TRUE(IsComplete("TutorialPartUpgradeComplete"));
}

TEST_F(Lessons, ShowTheNextLeague) {
    Scene->GetInChildren<MenuController>()->SetActiveState(Scene->Find("Leagues")->Get<LeagueSelectController>());
    Run(0.5f);
    ScrollView& row = *Scene->Find("Leagues/View/Row")->Get<ScrollView>();
    const auto& cards = Scene->Find("Leagues/View/Row/Cards")->Children();
    // Compares only left and right edges, since the row scrolls sideways. One unit of slack on
    // both sides allows for rounding.
    const auto isInSight = [&] {
        const Rectangle view = row.Owner().Get<Rect>()->ScreenRectangle();
        const Rectangle card = Scene->Find("Leagues/View/Row/Cards/rally")->Get<Rect>()->ScreenRectangle();
        return card.X > view.X - 1 && card.X + card.Width < view.X + view.Width + 1;
    };
    row.Owner().Get<Rect>()->Size.X = 400;  // too narrow for all leagues
    // Lets the layout take up the new width, on which the scrolling below depends.
    Run(0.1f);
    row.ScrollTo(*cards.back()->Get<Rect>());
    // Without this check the test could pass although the lesson never scrolled: the card has to
    // be out of sight first.
    ASSERT_FALSE(isInSight());
    // The first step scrolls to the next league. The last one only shows a text.
    Follow("League Unlocking", /*stepsLeft=*/1);
    EXPECT_TRUE(isInSight());
}

TEST_F(Lessons, ClaimWhatTheCareerGives) {
    // The progress is set in the player's record and in the reward track, high enough for a reward
    // to be ready to claim.
    Player->Progression.CareerTrophies = 100000;
    Player->RewardTracks->CareerTrack.ProgressData.ProgressAmount = 100000;
    Follow("Career Path");
    // The index counts from zero and names the last reward claimed, so 0 means one reward.
    EXPECT_EQ(Player->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex, 0) << "the first reward is claimed";
    EXPECT_TRUE(IsComplete("TutorialCareerPathComplete"));
}

}  // namespace
}  // namespace vexa
