/*
 * Plays the game's shell from the splash scene through start-up to menu, sandbox and race, with
 * frames run by hand and simulated taps. The fixture is also the StartUp that the shell calls: it
 * counts or records requests and keeps the callbacks, so that a test decides when the services
 * have started and which version is reported. A test loads a scene, runs frames until the flow
 * settles, then taps or calls a kept callback, and looks at the scene name, the active popup and
 * the counters. Frames must run between cause and check, because splash, popups and curtain take
 * game time.
 */
#include <gtest/gtest.h>

#include "backend/OrvelHTTPManager.h"
#include "core/flow/MainController.h"
#include "core/flow/SplashController.h"
#include "core/popups/PopupDocument.h"
#include "core/popups/PopupNotification.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Toggle.h"
#include "services/PopupTermsOfService.h"

using namespace vexa;

namespace {

// Drives the game from its first scene as a player would: by taps on what is seen.
class Shell : public testing::Test, public StartUp {
protected:
    // The clock is driven by hand from a fixed start, so results don't depend on the speed of the
    // machine. Bind has to come before a scene is loaded, because the scenes reach the fixture
    // through it.
    void SetUp() override {
        Time::DriveByHand(1'700'000'000);
        Bind(*this);
    }
    bool IsPlayerKnown() override { return playerIsKnown; }
    // Hands over to the real popup, so the tests see what a player sees. The qualifier is needed:
    // the bare name would find this member instead of the free function.
    void ShowTermsOfService(std::function<void()> onAccept) override {
        EXPECT_TRUE(vexa::ShowTermsOfService(std::move(onAccept)));
    }
    // Keeps the callback without calling it, so the start-up waits until a test calls
    // tellServicesStarted. The counter also shows restarts, since starting over comes through here
    // again.
    void StartServices(Object& root, std::function<void()> onSuccess) override {
        ++serviceStarts;
        tellServicesStarted = std::move(onSuccess);
        // An empty std::function throws when it is called, hence the test before the call.
        if (failToStart) failToStart(root);
    }
    // A later call replaces the earlier listener, so tellVersion reaches the latest one.
    void WatchVersion(std::function<void(VersionType)> listener) override { tellVersion = std::move(listener); }
    void ShowGameUpdateRequired(VersionType, std::function<void()>) override { ++updatesTold; }
    void OnMenuOpened(bool isFirstScene) override { menuWasFirstScene = isFirstScene; }
    // Runs before the fixture is destroyed, so the world's objects go while the StartUp they were
    // bound to still exists. World and Input are shared by the tests, and leftovers would reach
    // the next one.
    void TearDown() override {
        World::Instance().Clear();
        Input::Clear();
    }

    // Runs whole frames of 1/60 s until their sum reaches the time given, so Run(0.5f) takes about
    // 30 frames and can overshoot by up to one.
    void Run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
    }
    // Taps a point of the screen, not the component itself, so whatever takes touches at that
    // point gets the tap. The layout is brought up to date first, as a popup that has just opened
    // may not have its final rectangles yet. The 0.2 s afterwards let the tap be handled before
    // the caller checks its effect.
    void Tap(const Component& target) {
        Canvas::LayOutNow();
        Input::AddTap(target.Owner().Get<Rect>()->ScreenRectangle().Center());
        Run(0.2f);
    }
    // Gives null when there is no manager, no active popup or one of another type, so tests can
    // use it both to fetch a popup and to check that none is there.
    template <class T>
    static T* ActivePopup() {
        auto* manager = PopUpManager::Instance();
        return manager ? dynamic_cast<T*>(manager->ActivePopup()) : nullptr;
    }

    bool playerIsKnown = false;
    int serviceStarts = 0;
    // Empty until StartServices has run; a call before that throws std::bad_function_call.
    std::function<void()> tellServicesStarted;
    std::function<void(Object& root)> failToStart;  // empty unless a test wants the start to fail
    std::function<void(VersionType)> tellVersion;
    int updatesTold = 0;
    bool menuWasFirstScene = false;
};

}  // namespace

TEST_F(Shell, ANewPlayerAgreesToTheTermsBeforeAnythingIsSent) {
    World::Instance().LoadScene("Splash");
    // The splash must still be there after 2.5 s and be gone after 4.5 s in total.
    Run(2.5f);
    EXPECT_EQ(World::Instance().SceneName(), "Splash");
    Run(2);
    EXPECT_EQ(World::Instance().SceneName(), "MainScene");

    auto* terms = ActivePopup<PopupTermsOfService>();
    ASSERT_TRUE(terms);
    Run(0.5f);
    // The first tap on the button comes before the tick and must do nothing. The same tap after
    // the tick starts the services, so the tick alone makes the difference.
    Tap(*terms->inspAgreeButton.Get());
    EXPECT_EQ(serviceStarts, 0) << "the player hasn't ticked that he agrees";
    Tap(*terms->inspAgreeToggle.Get());
    EXPECT_TRUE(terms->inspAgreeToggle->IsOn);
    Tap(*terms->inspAgreeButton.Get());
    EXPECT_EQ(serviceStarts, 1);
    // The closed popup is switched off, not destroyed, so the pointer can still be used here.
    EXPECT_FALSE(terms->Owner().IsActive());
    EXPECT_FALSE(PopUpManager::Instance()->PopupsActive);
}

TEST_F(Shell, TheNoticeOfAFailedStartCanBeAnsweredWhileTheScreenIsCovered) {
    playerIsKnown = true;
    int restarts = 0;
    // Runs inside StartServices at the first start and again after a restart, so one function
    // supplies both notices that the loop below answers.
    failToStart = [&](Object& root) {
        PopupNotificationContent content;
        content.Type = PopupNotifications::Error;
        content.Title = "Maintenance";
        content.ErrorType = static_cast<int>(ServerErrorType::TIMEOUT);
        // The notice outlives this call, so its action holds a copy of self; a reference to this
        // local would dangle by the time OK is tapped.
        Ref<MainController> self = root.Get<MainController>();
        content.AcknowledgementAction = [&restarts, self] {
            ++restarts;
            self->SoftReset();
        };
        EXPECT_TRUE(ShowPopupNotification(content, PopupPriority::Error));
    };
    World::Instance().LoadScene("MainScene");
    Run(1);
    for (int expected = 1; expected <= 2; ++expected) {  // once at the start, and once after a restart
        auto* popup = ActivePopup<PopupNotification>();
        ASSERT_TRUE(popup);
        EXPECT_FALSE(popup->inspExitButton->IsActive());
        // The back key doesn't close this notice.
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Escape});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Escape});
        Run(0.1f);
        EXPECT_TRUE(popup->Owner().IsActive());
        // OK runs the action above: it counts and calls SoftReset, which starts the services
        // again. That start fails too, and the next pass finds a new notice.
        Tap(*popup->inspButtonsContainer->Find("OK")->Get<Component>());
        EXPECT_EQ(restarts, expected);
        Run(1);
    }
    // After two restarts there must still be a single controller: a restart replaces the old one
    // and doesn't add another.
    EXPECT_EQ(World::Instance().FindAll<MainController>().size(), 1u);
}

TEST_F(Shell, StartUpEndsInTheMenuWithTheScreenUncovered) {
    playerIsKnown = true;
    World::Instance().LoadScene("MainScene");
    Run(0.5f);
    // An assertion that ends the test, because the next line would call an empty function if the
    // services hadn't been asked to start.
    ASSERT_EQ(serviceStarts, 1);
    tellServicesStarted();
    Run(2);
    EXPECT_EQ(World::Instance().SceneName(), "MenuScene");
    EXPECT_TRUE(menuWasFirstScene);
    EXPECT_FALSE(TransitionManager::Instance()->inspInitializationScreen->ActiveSelf());

    // Each later scene changes behind the curtain, which needs more than half a second to close.
    MainController::Instance()->SwitchToSandboxScene();
    Run(0.5f);
    EXPECT_EQ(World::Instance().SceneName(), "MenuScene");
    Run(2.5f);
    EXPECT_EQ(World::Instance().SceneName(), "Sandbox");
    MainController::Instance()->SwitchToMenuScene();
    Run(3);
    EXPECT_EQ(World::Instance().SceneName(), "MenuScene");
    MainController::Instance()->SwitchToMenuScene();
    EXPECT_FALSE(World::Instance().IsLoading()) << "the menu is open already";
}

TEST_F(Shell, ASceneThatIsLeftAsItOpensTakesNoTouches) {
    playerIsKnown = true;
    World::Instance().LoadScene("MainScene");
    Run(0.5f);
    // Closing begins inside the callback of opening, with no frame between them, and both work on
    // the same mask. Opening must therefore release the touches before it runs the callback; done
    // afterwards, it would undo what closing has just set.
    auto& curtain = *TransitionManager::Instance();
    constexpr bool initLoadDone = true;  // the game has started, so scenes change behind the curtain
    // As soon as the curtain is gone, the scene is left again.
    curtain.OpenScene([&] { curtain.CloseScene({}, initLoadDone); }, initLoadDone);
    curtain.OnTransitionClosedFinished();  // the animation calls this when the curtain is gone
    EXPECT_TRUE(curtain.Mask->TouchTarget) << "the mask lies over the scene and takes its touches";
}

TEST_F(Shell, ARequiredUpdateIsToldInEachSceneAndAnOptionalOneOnceInTheMenu) {
    playerIsKnown = true;
    // Expected counts for a required update: 1 in MainScene, 2 after the menu opens, 3 after the
    // sandbox opens. For an optional one: 0, 1 and still 1.
    for (const VersionType version : {VersionType::UPDATE_REQUIRED, VersionType::UPDATE_AVAILABLE}) {
        const bool isRequired = version == VersionType::UPDATE_REQUIRED;
        updatesTold = 0;
        World::Instance().LoadScene("MainScene");
        Run(0.5f);
        // Without the copy, the assignment in WatchVersion would destroy the callable while it is
        // still running.
        const auto tell = tellVersion;  // a copy: the call replaces tellVersion
        ASSERT_TRUE(tell);
        tell(version);
        EXPECT_EQ(updatesTold, isRequired ? 1 : 0);
        tellServicesStarted();
        Run(2);
        EXPECT_EQ(updatesTold, isRequired ? 2 : 1);
        MainController::Instance()->SwitchToSandboxScene();
        Run(3);
        EXPECT_EQ(updatesTold, isRequired ? 3 : 1);
        // The second version needs a fresh start, with no scene or notice left from the first.
        World::Instance().Clear();
    }
}

TEST_F(Shell, OnlyALongAbsenceStartsTheGameOver) {
    playerIsKnown = true;
    World::Instance().LoadScene("MainScene");
    Run(0.5f);
    // The limit is 300 s. An absence of 299 s leaves the count of starts at 1, and one of 301 s
    // raises it to 2.
    constexpr float limit = 5 * 60;  // seconds in the background after which the game starts over
    World::Instance().SetPaused(true);
    Run(limit - 1);
    World::Instance().SetPaused(false);
    Run(1);
    EXPECT_EQ(serviceStarts, 1);
    World::Instance().SetPaused(true);
    Run(limit + 1);
    World::Instance().SetPaused(false);
    Run(1);
    EXPECT_EQ(serviceStarts, 2);
}

TEST_F(Shell, APlayerWhoseAccountPlaysElsewhereIsToldOnlyAfterHisRace) {
    playerIsKnown = true;
    World::Instance().LoadScene("MainScene");
    Run(0.5f);
    World::Instance().LoadScene(std::string(Gval::RaceSceneName));
    Run(0.5f);
    Object& services = Object::Create("Services");
    // The object that took the error must survive the change from race to menu, because the notice
    // is due only after that change.
    services.Persist();
    services.Add<OrvelHTTPManager>().HandleError({"log in again", ServerErrorType::TOKEN_EXPIRED, 401});
    Run(1);
    EXPECT_FALSE(ActivePopup<PopupNotification>());
    MainController::Instance()->SwitchToMenuScene();
    Run(3);
    ASSERT_TRUE(ActivePopup<PopupNotification>());
    EXPECT_EQ(ActivePopup<PopupNotification>()->inspPopUpTitle->Value, "Playing elsewhere");
}

TEST_F(Shell, ARaceGoesOnAfterALongAbsence) {
    playerIsKnown = true;
    World::Instance().LoadScene("MainScene");
    Run(0.5f);
    World::Instance().LoadScene(std::string(Gval::RaceSceneName));
    Run(0.5f);
    World::Instance().SetPaused(true);
    // Twelve times the absence that restarts the game elsewhere, played as about 216,000 frames.
    // Neither the scene nor the count of starts may change.
    Run(3600);  // an hour
    World::Instance().SetPaused(false);
    Run(1);
    EXPECT_EQ(World::Instance().SceneName(), Gval::RaceSceneName);
    EXPECT_EQ(serviceStarts, 1);
}

TEST_F(Shell, TheNoticeOfARequiredUpdateComesBackAfterEachVisitToTheStore) {
    Application::SetHeadless(true);  // no browser opens when the test visits the store
    Object::Create("Popups").Add<PopUpManager>();
    // In spite of its name, this error means that the server refuses the game's version.
    Object::Create("Client").Add<OrvelHTTPManager>().HandleError({"", ServerErrorType::UPDATE_AVAILABLE});
    // The first pass answers with OK, the other two with Retry. The second pass thus shows that
    // the notice returns after OK, and the third that it returns after Retry.
    for (int i = 0; i < 3; ++i) {
        Run(0.5f);
        auto* notice = ActivePopup<PopupNotification>();
        ASSERT_TRUE(notice);
        const bool wasInStore = i > 0;  // from then on, Retry leads to the store, and OK leaves the game
        EXPECT_EQ(notice->inspPopUpMessage->Value.find("https://") != std::string::npos, wasInStore)
            << "the notice names the store's address in case no browser has opened";
        EXPECT_EQ(notice->RetryButton->IsActive(), wasInStore);
        Tap(*notice->inspButtonsContainer->Find(wasInStore ? "Retry" : "OK")->Get<Component>());
    }
}

TEST_F(Shell, TermsWhosePopupIsBrokenAreAskedInAPlainNotice) {
    World::Instance().LoadScene("MainScene");
    Run(1.5f);
    auto* terms = ActivePopup<PopupTermsOfService>();
    ASSERT_TRUE(terms);
    // The terms must be closed first, so that the second request opens them anew. It meets the
    // same popup object, now without its toggle, and has to fall back to the notice.
    PopUpManager::Instance()->ForceCloseAll();
    terms->inspAgreeToggle = nullptr;  // as if the template had a misspelt path
    bool isAccepted = false;
    EXPECT_TRUE(vexa::ShowTermsOfService([&] { isAccepted = true; }));
    auto* notice = ActivePopup<PopupNotification>();
    ASSERT_TRUE(notice);
    notice->OnOkClicked();
    EXPECT_TRUE(isAccepted);
}

TEST_F(Shell, TheTermsCanBeRead) {
    World::Instance().LoadScene("MainScene");
    Run(1.5f);
    auto* terms = ActivePopup<PopupTermsOfService>();
    ASSERT_TRUE(terms);
    // The tick is set once, before the loop, and has to survive the opening and closing of both
    // documents.
    Tap(*terms->inspAgreeToggle.Get());
    for (const char* link : {"Terms", "Privacy"}) {
        Tap(*terms->Owner().Find(std::string("Frame/Content/Links/") + link)->Get<Component>());
        Run(0.5f);
        auto* document = ActivePopup<PopupDocument>();
        ASSERT_TRUE(document) << link;
        // More than 1000 characters means that a whole text was loaded, and not an empty page or a
        // line about an error.
        EXPECT_GT(document->Writing->Value.size(), 1000u);
        Tap(*document->Owner().Find("Frame/Header/Exit")->Get<Component>());
        Run(0.5f);
        // The document lay over the terms, and closing it must bring back the same popup, not a
        // new one with an empty tick.
        EXPECT_EQ(ActivePopup<PopupTermsOfService>(), terms);
        EXPECT_TRUE(terms->inspAgreeToggle->IsOn && terms->inspAgreeButton->Interactable)
            << "the player has still agreed";
    }
}
