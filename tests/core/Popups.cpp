/*
 * Checks the popup manager: the order in which requests open, how popups lie over each other, the
 * back key, forced closing, and the finished notification and question popups. Requests go to
 * ProcessPopup with a priority, and closing a popup lets the manager open the next or bring back a
 * covered one. The probe popups write the mark of their content to one shared string whenever they
 * are initialized, so a test reads the whole order from it. The fixture makes the manager and
 * three probes anew for each test and clears World and Input afterwards.
 */
#include <gtest/gtest.h>

#include "core/popups/InGameNotificationPanel.h"
#include "core/popups/PopupConfirmation.h"
#include "core/popups/PopupNotification.h"
#include "core/ports/Tutorial.h"
#include "core/sound/SoundManager.h"
#include "core/widgets/BackKey.h"
#include "engine/input/Input.h"

using namespace vexa;

namespace {

struct ProbeContent : PopupBaseContent {
    std::string Mark;
    explicit ProbeContent(std::string mark) : Mark(std::move(mark)) {}
};

// The marks of all requests that have opened, in their order. A request opens again when it was covered and comes back.
std::string opened;

// The number only makes each probe a type of its own, so that calls that choose a popup by type,
// such as TryClosePopup, can tell them apart.
template <int Number>
class Probe : public PopupBase {
public:
    // A plain PopupBaseContent ends in std::invalid_argument here, before anything is added to the
    // string.
    void Initialize(PopupBaseContent& content) override { opened += ContentAs<ProbeContent>(content).Mark + " "; }
};

// Binds itself as the tutorial that the game asks. A test sets holds to keep the player from
// leaving, as a lesson would.
class TutorialOfTest : public Tutorial {
public:
    TutorialOfTest() { Bind(*this); }
    bool MayLeave() override { return !holds; }
    bool holds = false;
};

class Popups : public testing::Test {
protected:
    // The string is global and would still hold the marks of the test before.
    Popups() { opened.clear(); }
    ~Popups() override {
        World::Instance().Clear();
        Input::Clear();
    }

    // Adds a closed popup to the manager's list. Its canvas and DefaultOrderInLayer start with the
    // same order, since the manager may raise the canvas while the popup is open and must set it
    // back later.
    template <int Number>
    Probe<Number>& Add(int order) {
        Object& object = Object::Create("Popup" + std::to_string(Number), &manager.Owner());
        auto& canvas = object.Add<Canvas>();
        canvas.SortingOrder = order;
        auto& popup = object.Add<Probe<Number>>();
        popup.Canvas = &canvas;
        popup.DefaultOrderInLayer = order;
        object.SetActive(false);
        manager.PopupBases.push_back(&popup);
        return popup;
    }
    void Request(PopupBase& popup, const char* mark, PopupPriority priority = PopupPriority::Default) {
        manager.ProcessPopup({&popup, std::make_shared<ProbeContent>(mark)}, priority);
    }
    static void PressBack() {
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Escape});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Escape});
        World::Instance().Frame(0.02f);
        World::Instance().Frame(0.02f);  // by now the press is over, and must do nothing more
    }

    // The order of these members matters: Add uses manager, so manager must come before the
    // probes. one and two share the order 10, so that one can lie over the other only if the
    // manager raises it, while three lies above both from the start.
    TutorialOfTest tutorial;
    PopUpManager& manager = Object::Create("Manager").Add<PopUpManager>();
    Probe<1>& one = Add<1>(10);
    Probe<2>& two = Add<2>(10);
    Probe<3>& three = Add<3>(20);
};

}  // namespace

TEST_F(Popups, HideAnEarlierNotice) {
    auto& notices = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    const auto& shown = *notices.Owner().GetInParents<Canvas>();
    notices.ShowNonTranslatedNotification("Locked");
    World::Instance().Frame(0.05f);
    EXPECT_TRUE(shown.Enabled());
    Request(one, "dialog");
    // Eight frames of 0.05 s give the notice 0.4 s to disappear after the dialog opens.
    for (int i = 0; i < 8; ++i) World::Instance().Frame(0.05f);
    EXPECT_FALSE(shown.Enabled());
}

TEST_F(Popups, WaitForTheirTurn) {
    Request(two, "queued", PopupPriority::Queue);
    EXPECT_FALSE(manager.PopupsActive) << "it waits until another popup closes";
    Request(one, "first");
    Request(three, "last");
    // Goes ahead of both waiting requests, so the line is now next, queued, last. Each Deactivate
    // below opens the first of them. three appears twice, with a different content each time.
    Request(three, "next", PopupPriority::Next);
    EXPECT_EQ(opened, "first ");
    one.Deactivate();
    three.Deactivate();
    two.Deactivate();
    EXPECT_EQ(opened, "first next queued last ");
    three.Deactivate();
    EXPECT_FALSE(manager.PopupsActive);
    EXPECT_FALSE(three.Owner().IsActive());
}

TEST_F(Popups, AnUrgentPopupLiesOverTheOpenOne) {
    Request(one, "below");
    Request(two, "over", PopupPriority::Top);
    // Both have the default order 10, so the upper one is raised to 11 and gets 10 back when it
    // closes.
    EXPECT_EQ(two.Canvas->SortingOrder, one.Canvas->SortingOrder + 1);
    EXPECT_TRUE(one.Owner().IsActive());
    two.Deactivate();
    EXPECT_EQ(two.Canvas->SortingOrder, two.DefaultOrderInLayer);
    EXPECT_EQ(manager.ActivePopup(), &one);
    Request(three, "higher", PopupPriority::Top);
    EXPECT_EQ(three.Canvas->SortingOrder, three.DefaultOrderInLayer) << "that is above the open popup already";
    EXPECT_EQ(opened, "below over below higher ");

    // An error lies far above all other popups, also when it comes back after another error.
    Request(two, "error", PopupPriority::Error);
    EXPECT_GT(two.Canvas->SortingOrder, 500);
    // Uses the popup that is showing the first error already. When it closes, that same popup must
    // open again with the first content and be raised once more.
    Request(two, "another error", PopupPriority::Error);
    two.Deactivate();
    EXPECT_EQ(opened, "below over below higher error another error error ");
    EXPECT_GT(two.Canvas->SortingOrder, 500);
}

TEST_F(Popups, OnePressOfTheBackKeyClosesOnlyTheTopPopup) {
    Request(one, "a");
    Request(two, "b", PopupPriority::Top);
    Request(three, "c", PopupPriority::Top);
    World::Instance().Frame(0.02f);  // removes the sounds of earlier tests
    EXPECT_FALSE(SoundManager::GetUISoundAudio("UI_main_popup_close"));
    // Runs two frames, so a press that counted twice would close b as well.
    PressBack();
    EXPECT_TRUE(SoundManager::GetUISoundAudio("UI_main_popup_close"));
    EXPECT_EQ(manager.ActivePopup(), &two);
    EXPECT_TRUE(one.Owner().IsActive());

    // While a lesson holds the player, the back key does nothing.
    tutorial.holds = true;
    PressBack();
    EXPECT_EQ(manager.ActivePopup(), &two);
}

TEST_F(Popups, ForceCloseAllLeavesNothing) {
    int taps = 0;
    Request(one, "a");
    // Leaves the manager with an open popup, a covered one and further requests, all of which
    // ForceCloseAll must clear.
    Request(two, "b", PopupPriority::Error);
    two.MaskButton = &Object::Create("Mask").Add<Button>();
    two.MaskButton->Clicked.Replace([&taps] { ++taps; });
    Request(three, "c", PopupPriority::Top);
    Request(one, "d");
    manager.ForceCloseAll();
    for (const PopupBase* popup : std::initializer_list<PopupBase*>{&one, &two, &three}) {
        EXPECT_FALSE(popup->Owner().IsActive());
        EXPECT_EQ(popup->Canvas->SortingOrder, popup->DefaultOrderInLayer);
    }
    // Calls the handlers directly, as a tap would. ForceCloseAll must have removed the one set
    // above, or taps would be 1.
    two.MaskButton->Clicked();
    EXPECT_EQ(taps, 0) << "when it opens again, a tap beside it may have to do nothing";
    EXPECT_TRUE(manager.Waiting().empty());
    EXPECT_FALSE(manager.PopupsActive);
    // The manager must still be usable: this opens at once, with nothing old in its way.
    Request(one, "again");
    EXPECT_EQ(manager.ActivePopup(), &one);
}

TEST_F(Popups, ARequestWithWrongContentDoesNotBlockTheNext) {
    // The error is thrown while the popup opens. The manager must not count it as open afterwards,
    // or "fine" below would wait for it to close. A request without a popup is refused with false
    // instead.
    EXPECT_THROW(manager.ProcessPopup({&one, std::make_shared<PopupBaseContent>()}), std::invalid_argument);
    EXPECT_FALSE(manager.ProcessPopup({nullptr, std::make_shared<PopupBaseContent>()}));
    Request(two, "fine");
    EXPECT_EQ(manager.ActivePopup(), &two);
}

TEST_F(Popups, TryClosePopupClosesOnlyTheOpenPopupAndOnlyWhenNoneWaits) {
    Request(one, "a");
    Request(two, "b");
    // Does nothing, since b waits behind the open popup.
    manager.TryClosePopup<Probe<1>>();
    EXPECT_TRUE(one.Owner().IsActive());
    one.Deactivate();
    // Nothing waits any more, but two is open, not the type that is asked for, so again nothing
    // closes.
    manager.TryClosePopup<Probe<1>>();
    EXPECT_EQ(manager.ActivePopup(), &two);
    manager.TryClosePopup<Probe<2>>();
    EXPECT_FALSE(manager.PopupsActive);
}

TEST_F(Popups, TheBackKeyClosesANotificationThatOnlyExplains) {
    for (const bool onlyExplains : {false, true}) {
        PopupNotificationContent content;
        content.BackCloses = onlyExplains;
        // The fixture adds only the probes, so the notification popup doesn't come from there.
        ASSERT_TRUE(ShowPopupNotification(content));
        PressBack();
        EXPECT_EQ(manager.PopupsActive, !onlyExplains);
        // The back key left this one open. OK closes it, so that the second round starts with no
        // popup.
        if (manager.PopupsActive) manager.GetPopup<PopupNotification>()->OnOkClicked();
    }
}

TEST_F(Popups, AnErrorShowsItsCodeAndCanBeFollowedByAnotherNotification) {
    int acknowledged = 0;
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Message = "No answer";
    content.ErrorType = 408;
    // Asks for the next notification while the click on OK is still being handled, so the closing
    // of the error must not take the new one with it.
    content.AcknowledgementAction = [&] {
        ++acknowledged;
        ShowPopupNotification({}, PopupPriority::Top);  // without an error
    };
    ASSERT_TRUE(ShowPopupNotification(content));
    auto* popup = manager.GetPopup<PopupNotification>();
    EXPECT_EQ(manager.ActivePopup(), popup);
    EXPECT_EQ(popup->inspPopUpTitle->Value, "That didn't work");
    EXPECT_TRUE(popup->inspErrorCode->Value.ends_with(" 408"));
    EXPECT_FALSE(popup->inspExitButton->ActiveSelf());
    PressBack();
    EXPECT_EQ(manager.ActivePopup(), popup) << "the back key doesn't close an error";

    popup->OnOkClicked();
    EXPECT_EQ(acknowledged, 1);
    EXPECT_EQ(manager.ActivePopup(), popup) << "the same popup shows the next notification";
    // The popup is reused, so what the error changed must be undone: its code is hidden and the
    // exit button is back.
    EXPECT_FALSE(popup->inspErrorCode->Owner().ActiveSelf());
    EXPECT_TRUE(popup->inspExitButton->ActiveSelf());
}

TEST_F(Popups, TheBackKeyCancelsAQuestion) {
    int cancelled = 0;
    PopupConfirmationContent content;
    content.CancelAction = [&] { ++cancelled; };
    ASSERT_TRUE(ShowPopupConfirmation(content));
    PressBack();
    // Leaving by the back key counts as an answer: the cancel action runs exactly once.
    EXPECT_EQ(cancelled, 1);
    EXPECT_FALSE(manager.PopupsActive);
}

TEST_F(Popups, ATapBesideAQuestionCancelsItOnlyIfItsContentSaysSo) {
    int cancelled = 0;
    PopupConfirmationContent content;
    content.CancelAction = [&] { ++cancelled; };
    for (const bool maskCloses : {false, true}) {
        content.MaskClosesPopup = maskCloses;
        ASSERT_TRUE(ShowPopupConfirmation(content));
        manager.GetPopup<PopupConfirmation>()->MaskButton->Clicked();
        EXPECT_EQ(cancelled, maskCloses ? 1 : 0);
        EXPECT_EQ(manager.PopupsActive, !maskCloses);
        // Closes the question that the first round leaves open. This must not run CancelAction:
        // cancelled would then be 1 before the second tap and 2 after it, where 1 is expected.
        manager.ForceCloseAll();
    }
}
