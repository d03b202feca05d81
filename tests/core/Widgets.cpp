/*
 * Tests widgets by instantiating them, calling them as a page would and running a fixed-step clock
 * until their animations reach a known moment. The fixture holds a canvas in the global World,
 * which its destructor clears so that objects don't reach into the next test. Make puts a widget
 * below that canvas, while the notice tests instantiate theirs apart from it and look at it
 * through IsSeen. The timing checks depend on Run, whose steps add up to the seconds that a test
 * names.
 */
#include <gtest/gtest.h>

#include "core/flow/StateBase.h"
#include "core/popups/InGameNotificationPanel.h"
#include "core/popups/PopUpManager.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/NotificationIndicator.h"
#include "core/widgets/ProgressBar.h"
#include "core/widgets/TextAnimation.h"
#include "core/widgets/UICollection.h"
#include "core/widgets/skins/SkinnablePanel.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/Text.h"

using namespace vexa;

namespace {

class Widgets : public testing::Test {
protected:
    Widgets() { canvas.Add<Canvas>(); }
    ~Widgets() override { World::Instance().Clear(); }

    // Moves the world on in steps of 0.05 s. The 0.001 taken off the limit absorbs the rounding
    // error of adding up floats: Run(0.3f) makes six frames, where a sum slightly below 0.3 would
    // otherwise bring a seventh.
    void Run(float seconds) {
        for (float t = 0; t < seconds - 0.001f; t += 0.05f) World::Instance().Frame(0.05f);
    }
    template <class T>
    T& Make(const char* name) {
        // A widget may start out inactive, hence InactiveToo. The result is dereferenced without a
        // check, so the named asset must contain a T.
        return *Instantiate(name, &canvas)->GetInChildren<T>(InactiveToo);
    }
    static bool IsSeen(const InGameNotificationPanel& notice) {
        return notice.Owner().GetInParents<Canvas>()->Enabled();
    }

    Object& canvas = Object::Create("Canvas");
};

}  // namespace

TEST_F(Widgets, AProgressBarCountsUpAndShinesWhenFull) {
    auto& bar = Make<ProgressBar>("widgets/progress-bar");
    constexpr float usualSpeed = 1;
    bar.SetProgressionInstant(0.2f, 2, 10);
    EXPECT_EQ(bar.inspBarValueText->Value, "2/10");
    // UpdateProgression takes a gain, not a new total: 2 + 4 makes 6, then 6 + 1 makes 7, and 7 of
    // 10 is a fill of 0.7.
    bar.UpdateProgression(4, usualSpeed);
    Run(0.3f);
    bar.UpdateProgression(1, usualSpeed);  // the count to 6 still runs, and jumps to its end
    Run(0.05f);
    EXPECT_EQ(bar.inspBarValueText->Value, "6/10");
    Run(1);
    EXPECT_EQ(bar.inspBarValueText->Value, "7/10");
    EXPECT_FLOAT_EQ(bar.inspBarFill->FillAmount, 0.7f);
    EXPECT_FALSE(bar.MaxedEffectsPlaying());
    bar.UpdateProgression(5, usualSpeed);
    Run(3);
    EXPECT_EQ(bar.inspBarValueText->Value, "12/10");
    EXPECT_FLOAT_EQ(bar.inspBarFill->FillAmount, 1);
    EXPECT_TRUE(bar.MaxedEffectsPlaying());
    EXPECT_EQ(bar.inspBarFill->Sprite, "bar-green");

    // The bar is still full here, so it is the missing money alone that ends the effects and turns
    // the fill from green to blue.
    bar.CheckAndSetMaxedBarEffectsWithPrice(/*canAfford=*/false);
    EXPECT_FALSE(bar.MaxedEffectsPlaying());
    EXPECT_EQ(bar.inspBarFill->Sprite, "bar-blue");
    bar.UpdateProgression(1, usualSpeed);
    Run(3);
    EXPECT_TRUE(bar.MaxedEffectsPlaying()) << "a full bar shines again when it counts further";
}

TEST_F(Widgets, AProgressBarShowsItsValueAndWhatWillBeAdded) {
    auto& bar = Make<ProgressBar>("widgets/progress-bar");
    bar.SetProgressionTextValues(1200, 5);
    EXPECT_EQ(bar.inspEffectValueText->Value, "") << "EnableEffectValue is false at first";
    bar.EnableEffectValue = true;
    const std::pair<int, const char*> cases[]{{5, "+5"}, {-5, "-5"}, {0, ""}};
    for (const auto& [gain, text] : cases) {
        bar.SetProgressionTextValues(1200, gain);
        EXPECT_EQ(bar.inspEffectValueText->Value, text);
        EXPECT_EQ(bar.inspBarValueText->Value, "1,200");
    }
    bar.PreviewProgression(0.1f, 0.5f, /*progressValue=*/7, /*effectValue=*/3, /*shownProgressValue=*/-1,
                           /*shownEffectValue=*/0);
    EXPECT_EQ(bar.inspBarValueText->Value, "7") << "-1 stands for no other number to show";
    bar.SetProgression(0.5f, /*progressValue=*/20, /*valueUpdateTime=*/0);
    EXPECT_EQ(bar.inspBarValueText->Value, "20");
    Run(0.5f);
    EXPECT_EQ(bar.inspAdditionalBarFill->FillAmount, 0) << "the preview ends when the bar is set";

    bar.ChangeBarColor(UIColorScheme::Red);
    bar.ChangeBarColor(UIColorScheme::Dark);
    EXPECT_EQ(bar.inspBarFill->Sprite, "bar-red") << "there is no dark fill, so the bar stays red";
}

TEST_F(Widgets, ButtonsAndPanelsFollowTheirScheme) {
    auto& button = Make<LocalizedButton>("widgets/button");
    const std::pair<ButtonColorScheme, const char*> cases[]{{ButtonColorScheme::Default, "button-blue"},
                                                            {ButtonColorScheme::Confirm, "button-green"},
                                                            {ButtonColorScheme::Decline, "button-red"},
                                                            {ButtonColorScheme::Warning, "button-orange"},
                                                            {ButtonColorScheme::Disabled, "button-light"}};
    for (const auto& [scheme, sprite] : cases) {
        button.ChangeColor(scheme);
        EXPECT_EQ(button.Owner().Get<Image>()->Sprite, sprite);
    }

    auto& panel = Make<SkinnablePanel>("widgets/panel");
    panel.ChangeColorScheme(UIColorScheme::White, UIColorScheme::Red, /*showHeader=*/true, /*showHeaderIcon=*/false);
    EXPECT_EQ(panel.Owner().Get<Image>()->Sprite, "panel-light");
    EXPECT_EQ(panel.Owner().Find("Header")->Get<Image>()->Sprite, "header-red");
    // The icon is asked for, yet must be off. ActiveSelf reads the icon's own flag, so hiding the
    // header above it isn't enough to pass.
    panel.ChangeColorScheme(UIColorScheme::Blue, UIColorScheme::Red, /*showHeader=*/false, /*showHeaderIcon=*/true);
    EXPECT_FALSE(panel.Owner().Find("Header")->ActiveSelf());
    EXPECT_FALSE(panel.Owner().Find("Header/Icon Header")->ActiveSelf()) << "without a header there is no icon either";
}

TEST_F(Widgets, BadgesHideWhenThereIsNothingToTell) {
    auto& badge = Make<NotificationIndicator>("widgets/badge");
    for (const int amount : {-2, 0}) {
        badge.Initialize(amount);
        EXPECT_FALSE(badge.Owner().ActiveSelf());
    }
    badge.Initialize(7);
    EXPECT_TRUE(badge.Owner().ActiveSelf());
    EXPECT_EQ(badge.inspNotificationAmount->Value, "7");
    badge.Initialize("Free");
    EXPECT_EQ(badge.inspNotificationAmount->Value, "Free");
    badge.Initialize("");
    EXPECT_FALSE(badge.Owner().ActiveSelf());
}

TEST_F(Widgets, OnlyTheThreeBadgesWithTheLowestTurnsShow) {
    std::vector<NotificationIndicator*> badges;
    // The badges are made in an order that differs from their turns, and turnsShown lists them as
    // made: with 4 hidden the text is "231", not "123".
    for (const int turn : {4, 2, 3, 1}) {
        badges.push_back(&Make<NotificationIndicator>("widgets/badge"));
        badges.back()->Turn = turn;
        badges.back()->Initialize(1);
    }
    const auto turnsShown = [&] {
        std::string turns;
        for (const auto* badge : badges)
            if (badge->Owner().ActiveSelf()) turns += std::to_string(badge->Turn);
        return turns;
    };
    EXPECT_EQ(turnsShown(), "231");
    // The last badge made has turn 1. Once it is empty it doesn't count among the three, nor for
    // the limit of one below, where turn 2 is the lowest left.
    badges.back()->Initialize(0);
    EXPECT_EQ(turnsShown(), "423") << "badge 1 has nothing to tell any more, so badge 4 takes its place";
    NotificationIndicator::ShowAtMost(1);
    EXPECT_EQ(turnsShown(), "2");
    NotificationIndicator::ShowAtMost(3);  // as before
}

// Any message slides in for half a second, stays for three and slides out for another half.
TEST_F(Widgets, ASecondMessageStaysItsFullTime) {
    auto& panel = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    panel.ShowNonTranslatedNotification("One");
    Run(2.5f);
    EXPECT_TRUE(IsSeen(panel));
    // "One" would be gone 4 s after its start. At 5.5 s in all, "Two" is 3 s old and must still be
    // fully opaque, so it can't have taken over the time left to "One". 1.3 s later its own 4 s
    // are over.
    panel.ShowNonTranslatedNotification("Two");
    Run(3);
    EXPECT_EQ(panel.inspNotificationDisplay->Value, "Two");
    EXPECT_TRUE(IsSeen(panel));
    EXPECT_FLOAT_EQ(panel.Owner().Get<CanvasGroup>()->Alpha, 1);
    Run(1.3f);
    EXPECT_FALSE(IsSeen(panel));
}

TEST_F(Widgets, NewsWaitUntilTheDialogIsGone) {
    auto& panel = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    // The panel isn't handed the manager. It has to find out by itself that popups are active.
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    popups.PopupsActive = true;
    panel.ShowNews("Passed");
    // News that didn't wait would still be in sight now, as 3 s is less than the 4 s that a
    // message takes. The check therefore can't pass just because the news has come and gone.
    Run(3);
    EXPECT_FALSE(IsSeen(panel));
    popups.PopupsActive = false;
    Run(1);
    EXPECT_TRUE(IsSeen(panel));
    EXPECT_EQ(panel.inspNotificationDisplay->Value, "Passed");
}

TEST_F(Widgets, NewsDisappearWhenTheirPageCloses) {
    auto& panel = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    bool isPageOpen = true;
    // The condition is asked again while the news is in sight, and reads isPageOpen by reference,
    // so the variable must live as long as the panel may ask.
    panel.ShowNews("Passed", [&] { return isPageOpen; });
    Run(1.5f);
    EXPECT_TRUE(IsSeen(panel));
    isPageOpen = false;
    Run(0.8f);
    EXPECT_FALSE(IsSeen(panel));
}

TEST_F(Widgets, NewsAreShownOneAfterAnother) {
    auto& panel = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    panel.ShowNews("One");
    panel.ShowNews("Two");
    Run(2.5f);
    EXPECT_EQ(panel.inspNotificationDisplay->Value, "One");
    Run(2);
    EXPECT_EQ(panel.inspNotificationDisplay->Value, "Two");
    EXPECT_TRUE(IsSeen(panel));
}

TEST_F(Widgets, NewsWaitUntilAMessageHasBeenRead) {
    auto& panel = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    // No frame runs between the two calls, so the news hasn't begun when the message comes. The
    // message goes first for its 4 s, and at 4.5 s the news is in sight.
    panel.ShowNews("Passed");
    panel.ShowNonTranslatedNotification("Not enough coins");
    Run(3);
    EXPECT_EQ(panel.inspNotificationDisplay->Value, "Not enough coins");
    Run(1.5f);
    EXPECT_EQ(panel.inspNotificationDisplay->Value, "Passed");
    EXPECT_TRUE(IsSeen(panel));
}

// A page that asks for quiet. The panel holds back its news while an object with such a state is
// active.
struct CratePage : StateBase {
    bool WantsQuiet() const override { return true; }
};

TEST_F(Widgets, NewsWaitUntilACrateIsUnpacked) {
    auto& panel = *Instantiate("widgets/notice")->GetInChildren<InGameNotificationPanel>(InactiveToo);
    Object& crate = Object::Create("Crate");
    crate.Add<CratePage>();
    panel.ShowNews("Passed");
    Run(3);
    EXPECT_FALSE(IsSeen(panel));
    crate.SetActive(false);
    Run(1);
    EXPECT_TRUE(IsSeen(panel));
}

TEST_F(Widgets, ACollectionShowsItsItemsOneAfterAnother) {
    auto& list = Object::Create("List", &canvas).Add<UICollection>();
    std::vector<UICollectionItem*> items;
    for (int i = 0; i < 4; ++i) {
        Object& object = Object::Create("Item", &canvas);
        object.Add<Rect>();
        object.Add<CanvasGroup>();
        items.push_back(&object.Add<UICollectionItem>());
        list.AddItem(*items.back());  // makes the item a child of the list
        list.AddItem(*items.back());  // changes nothing
    }
    EXPECT_EQ(list.Items.size(), 4u);
    const auto alpha = [&](int i) { return items[static_cast<std::size_t>(i)]->Owner().Get<CanvasGroup>()->Alpha; };
    list.HideAll();
    // Item i starts at 0.5 + 0.2 * i seconds, so the four start at 0.5, 0.7, 0.9 and 1.1. After
    // 0.45 s none has begun; after 0.85 s item 0 is done, item 1 is partway and item 3 hasn't
    // begun; after 1.85 s the last is done as well.
    list.Display(/*startingDelay=*/0.5f, /*delayBetweenItems=*/0.2f);  // each item takes 0.2 s to fade in
    Run(0.45f);
    EXPECT_EQ(alpha(0), 0);
    Run(0.4f);
    EXPECT_EQ(alpha(0), 1);
    EXPECT_GT(alpha(1), 0);
    EXPECT_EQ(alpha(3), 0);
    Run(1);
    EXPECT_EQ(alpha(3), 1);

    // When the list is switched off before its first item shows, all items stay hidden.
    list.HideAll();
    list.Display(/*startingDelay=*/0.5f, /*delayBetweenItems=*/0);
    list.Owner().SetActive(false);
    Run(1);
    EXPECT_EQ(alpha(0), 0);

    list.Detach(*items[0]);
    EXPECT_EQ(list.FindIndex(*items[1]), 0);
    list.ClearAndDestroyCollectionItems();
    Run(0.05f);
    EXPECT_TRUE(list.Owner().Children().empty());
}

TEST_F(Widgets, LettersRideAWave) {
    Object& object = Object::Create("Wave", &canvas);
    object.Add<Rect>().Size = {400, 80};
    auto& text = object.Add<Text>();
    text.Value = "Go go";
    auto& wave = object.Add<TextAnimation>();
    Run(0.1f);
    const float rest = text.Characters()[0].Box.Y;
    float highest = 0;
    // Three seconds in single frames. The height is read once a frame, so the real peak may lie
    // between two readings, which the tolerance of 3 allows for.
    for (int i = 0; i < 60; ++i) {
        Run(0.05f);
        highest = std::max(highest, text.EditQuads()[0].Corners[0].Y - rest);
    }
    const float top = 2 * 10;  // the highest value of CharacterCurve, which is in tens of units
    EXPECT_NEAR(highest, top, 3);
    // No frame runs after the stop, so StopAnimation itself must put the letters back.
    wave.StopAnimation();
    EXPECT_NEAR(text.EditQuads()[0].Corners[0].Y, rest, 3);
}
