/*
 * Plays tutorials in the real view, with stages that the tests build themselves. OnStageTrigger
 * starts a stage if no other is running and its conditions are met, and the Continue button leads
 * from step to step once a step's cooldown is over. The last step completes a statistic, which
 * keeps the tutorial from running again and lets later ones start. Time passes only through Run,
 * so a click right after a new step always comes too early.
 */
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "progression/tutorial/TutorialManager.h"
#include "progression/tutorial/ViewTutorial.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Tutorials : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        Object& canvas = *Instantiate("widgets/tutorial/view");
        Manager = canvas.Get<TutorialManager>();
        Next = canvas.Find("View/Continue")->Get<Button>();
    }
    // The enum is written as vexa::Tutorials because the fixture has the same name and hides it.
    // The steps belong to the same tutorial as their stage and are run in the order of the list.
    static TutorialStage& MakeStage(vexa::Tutorials tutorial, int steps) {
        Object& owner = Object::Create("Stage");
        auto& stage = owner.Add<TutorialStage>();
        stage.Tutorial = tutorial;
        for (int i = 0; i < steps; ++i) {
            auto& step = Object::Create("Step", &owner).Add<TutorialStep>();
            step.Tutorial = tutorial;
            step.CooldownInSeconds = 0.5f;
            stage.Steps.push_back(&step);
        }
        return stage;
    }
    static bool IsComplete(const char* stat) { return StatsManager::Instance().IsCompleted(stat); }
    static void Complete(std::initializer_list<const char*> stats) {
        for (const char* stat : stats) StatsManager::Instance().Complete(stat);
    }
    static constexpr float UntilReadable = 0.7f;  // a little longer than a step's CooldownInSeconds
    // Many short frames instead of a long one, as in a running game: 0.7 seconds are about 14
    // frames.
    static void Run(float seconds) {
        for (float t = 0; t < seconds; t += 0.05f) World::Instance().Frame(0.05f);
    }

    TutorialManager* Manager = nullptr;
    Button* Next = nullptr;
};

TEST_F(Tutorials, GoFromStepToStepAndRunOnlyOnce) {
    TutorialStage& driving = MakeStage(vexa::Tutorials::Driving, 2);
    // A second stage of the same tutorial. It is refused first because another stage is running,
    // and at the end because the tutorial is completed.
    TutorialStage& other = MakeStage(vexa::Tutorials::Driving, 1);
    int done = 0;
    driving.Steps[0]->CompletionAction = [&done] { ++done; };
    Manager->OnStageTrigger(driving);
    Manager->OnStageTrigger(other);
    EXPECT_EQ(Manager->CurrentStage(), &driving) << "only one stage runs at a time";
    Next->Click();
    EXPECT_EQ(done, 0) << "a step can't be left before it could be read";
    Run(UntilReadable);
    Next->Click();
    // The click before has begun the second step and with it a new cooldown, so this one has no
    // effect.
    Next->Click();  // too early for the second step
    EXPECT_EQ(done, 1);
    EXPECT_EQ(driving.CurrentStep.Get(), driving.Steps[1].Get());
    EXPECT_FALSE(IsComplete("TutorialControlsComplete")) << "a player who leaves now will see the stage again";
    // The same call for a step of the running stage would lead on, so the manager has to check
    // where the step belongs.
    Manager->OnStepContinued(*MakeStage(vexa::Tutorials::QuickRace, 1).Steps[0]);
    EXPECT_EQ(Manager->CurrentStage(), &driving) << "a step of another stage changes nothing";
    Run(UntilReadable);
    Next->Click();
    EXPECT_EQ(Manager->CurrentStage(), nullptr);
    EXPECT_TRUE(IsComplete("TutorialControlsComplete"));
    // The button goes with the stage, so that it doesn't stay over the screen.
    EXPECT_FALSE(Next->Owner().IsActive());
    Manager->OnStageTrigger(other);
    EXPECT_EQ(Manager->CurrentStage(), nullptr);
}

TEST_F(Tutorials, ComeOneAfterAnother) {
    // The order of the list matters: each stage becomes possible through the one above it.
    const struct {
        vexa::Tutorials Tutorial;
        std::initializer_list<const char*> After;  // must be completed first, besides the stages above this one
        const char* Completes;
    } stages[] = {
        {vexa::Tutorials::PlayerProfile,
         {"TutorialControlsComplete", "FirstTutorialRaceFinished"},
         "TutorialPlayerProfile"},
        {vexa::Tutorials::QuickRace, {}, "TutorialQuickRaceComplete"},
        {vexa::Tutorials::ChestOpening, {}, "TutorialChestOpeningComplete"},
    };
    // Runs before anything is completed, so every stage must be refused, including those with an
    // empty list.
    for (const auto& later : stages) {
        Manager->OnStageTrigger(MakeStage(later.Tutorial, 1));
        EXPECT_EQ(Manager->CurrentStage(), nullptr) << later.Completes << " is too early";
    }
    for (const auto& stage : stages) {
        Complete(stage.After);
        Manager->OnStageTrigger(MakeStage(stage.Tutorial, 1));
        // Ends the test at once, since the later stages can't start without this one.
        ASSERT_TRUE(Manager->CurrentStage()) << stage.Completes;
        Run(UntilReadable);
        Next->Click();
        EXPECT_TRUE(IsComplete(stage.Completes));
    }
    // By now all that the other stages wait for is completed, so a missing condition isn't the
    // reason.
    Manager->OnStageTrigger(MakeStage(vexa::Tutorials::CareerPath, 1));
    EXPECT_EQ(Manager->CurrentStage(), nullptr) << "no trigger starts this stage";
}

// A step points at a control of the open screen, also when the control moves.
TEST_F(Tutorials, PointAtTheirTarget) {
    Object& screen = Object::Create("Screen");
    screen.Add<Canvas>();
    auto& target = Object::Create("Target", &screen).Add<Rect>();
    target.Anchor = Anchor::BottomLeft;
    target.Position = {200, 100};
    target.Size = {120, 60};
    // Two steps with the same target, one for each way of showing it: the first lays the button
    // over the target, the second cuts a hole into the mask.
    TutorialStage& stage = MakeStage(vexa::Tutorials::Driving, 2);
    for (const Ref<TutorialStep>& step : stage.Steps) {
        step->inspHighlightTargets = {&target};
        // Makes the step follow its target, which the test moves while the first step is shown.
        step->ActivelyUpdateHighlightPosition = true;
    }
    stage.Steps[0]->StepUIType = TutorialStepUIType::MaskAndHighlightTargetInput;
    stage.Steps[1]->StepUIType = TutorialStepUIType::MaskAndHighlight;
    // How much larger than the target the button and the hole in the mask are.
    constexpr Vector2 aroundButton{15, 15}, aroundHole{10, 7};
    // The margin is the sum of both sides. With a target of 120 by 60, the button is 135 by 75 and
    // the hole 130 by 67. The layout is brought up to date first, as the rectangles are compared
    // right after a change.
    const auto expectOver = [&](const Rect& shown, Vector2 margin) {
        Canvas::LayOutNow();
        const Vector2 wanted = target.ScreenRectangle().Center(), seen = shown.ScreenRectangle().Center();
        EXPECT_NEAR(wanted.X, seen.X, 1);
        EXPECT_NEAR(wanted.Y, seen.Y, 1);
        EXPECT_NEAR(shown.Width(), target.Size.X + margin.X, 1);
        EXPECT_NEAR(shown.Height(), target.Size.Y + margin.Y, 1);
    };
    Manager->OnStageTrigger(stage);
    Run(UntilReadable);
    expectOver(*Next->Owner().Get<Rect>(), aroundButton);
    target.Position = {400, 300};
    Run(0.1f);
    expectOver(*Next->Owner().Get<Rect>(), aroundButton);
    expectOver(*Manager->TutorialView->inspPointer->Get<Rect>(), aroundButton);
    Next->Click();
    Run(UntilReadable);
    const Object* hole = Manager->Owner().Find("Mask/Hole");
    // Checked first because the next line reads from it.
    ASSERT_TRUE(hole);
    expectOver(*hole->Get<Rect>(), aroundHole);
    EXPECT_GT(Next->Owner().Get<Rect>()->Width(), 1000) << "now a tap anywhere leads to the next step";
    Next->Click();
    Run(0.1f);
    // The hole was made for the second step and must go with it, or the mask would stay over the
    // screen.
    EXPECT_FALSE(Manager->Owner().Find("Mask/Hole"));
}

TEST_F(Tutorials, AreLeftOutForPlayersWhoHaveRacedBefore) {
    TutorialManager::SetTutorialFlagsForOldPlayers();
    EXPECT_FALSE(IsComplete("TutorialControlsComplete"));
    // A reference into the player's statistics, so the changes below are seen by the next call.
    LeagueStat& raced = Player->PlayerStatistics->OverallLeagueStats;
    // A race that was only started is enough for the controls, but not for the cup.
    raced.RacesStarted = 1;
    TutorialManager::SetTutorialFlagsForOldPlayers();
    EXPECT_TRUE(IsComplete("TutorialControlsComplete"));
    EXPECT_FALSE(IsComplete("TutorialCupComplete"));
    // One finished cup also leaves out the quick race.
    raced.CupsFinished = 1;
    TutorialManager::SetTutorialFlagsForOldPlayers();
    EXPECT_TRUE(IsComplete("TutorialCupComplete"));
    EXPECT_TRUE(IsComplete("TutorialQuickRaceComplete"));
}

}  // namespace
}  // namespace vexa
