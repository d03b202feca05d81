/*
 * Checks how the keyboard moves a mark over the controls on screen and uses the marked one. Each
 * test places controls on a page, feeds key events to Input and runs frames, then asks KeyFocus
 * which control is marked or reads which buttons were pressed. World, Input and KeyFocus are
 * shared by all tests, so the fixture clears input before and after a test and the world after it.
 * The first key in a test only shows the mark, so tests spend one press on that before they count
 * steps.
 */
#include "core/widgets/KeyFocus.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Slider.h"

namespace vexa {
namespace {

class Keys : public testing::Test {
protected:
    Keys() {
        // Page exists by now, since members are made before this body runs. Keys left over from an
        // earlier test must not count as the first key here.
        Input::Clear();
        Page.Add<Canvas>();
        KeyFocus::Instance();  // makes it, so that it sees the first key
    }
    ~Keys() override {
        World::Instance().Clear();
        Input::Clear();
    }

    // Y grows upwards: Down leads from a button at y 100 to one at y -100.
    static Object& Place(Object& parent, const char* name, Vector2 position, Vector2 size) {
        Object& object = Object::Create(name, &parent);
        Rect& rect = object.Add<Rect>();
        rect.Position = position;
        rect.Size = size;
        return object;
    }
    // Each click appends the button's name to Pressed, which so keeps the order of the presses.
    // The handler keeps only the pointer to the name, so pass a string literal or another text
    // that outlives the button.
    Button& Add(Object& parent, const char* name, Vector2 position) {
        Object& object = Place(parent, name, position, {100, 50});
        object.Add<Image>();
        auto& button = object.Add<Button>();
        button.Clicked.Add([this, name] { Pressed += name; });
        return button;
    }
    static void Run(int frames = 12) {
        for (int i = 0; i < frames; ++i) World::Instance().Frame(0.02f);
    }
    // The name of the marked control; empty while there is no mark.
    static std::string Marked() {
        const Selectable* marked = KeyFocus::Instance().Marked();
        return marked ? marked->Owner().Name : "";
    }
    // Returns the name of the control that is marked afterwards. The first key that is pressed only shows the mark.
    static std::string Press(Key key) {
        // The key goes down and up in different frames, so that one frame sees it held.
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = key});
        Run(1);
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = key});
        Run();
        return Marked();
    }
    // For when the number of steps isn't known, as in a list that scrolls. It presses at least
    // once, even if the control is marked already, and gives up after 20 presses so that a failing
    // test ends.
    static bool PressUntilMarked(Key key, const std::string& name) {
        for (int i = 0; i < 20; ++i)
            if (Press(key) == name) return true;
        return false;
    }

    Object& Page = Object::Create("Page");
    std::string Pressed;
};

TEST_F(Keys, ArrowsMoveTheMarkAndReturnPressesTheMarkedButton) {
    Add(Page, "A", {-200, 100});
    Add(Page, "B", {200, 100});
    // Slightly to the right of B, so Down must also find a button that isn't exactly below.
    Add(Page, "C", {210, -100});
    Run();
    EXPECT_EQ(Marked(), "") << "no key has been pressed yet";
    Press(Key::Left);  // only shows the mark
    // Gives A wherever the mark first appeared: from B it moves to A, and at A there is nothing
    // further left.
    EXPECT_EQ(Press(Key::Left), "A");
    EXPECT_EQ(Press(Key::Up), "A") << "nothing lies above A";
    EXPECT_EQ(Press(Key::Right), "B");
    EXPECT_EQ(Press(Key::Down), "C");
    EXPECT_EQ(Press(Key::Down), "C") << "nothing lies below C";
    Press(Key::Return);
    EXPECT_EQ(Pressed, "C");
    Input::AddTap({2, 2});
    Run();
    EXPECT_EQ(Marked(), "") << "a finger needs no mark";
}

TEST_F(Keys, APopupTakesTheMarkAndGivesItBackWhenItCloses) {
    Add(Page, "Open", {0, -200});
    Press(Key::Return);  // only shows the mark
    Object& popup = Object::Create("Popup");
    popup.Add<Canvas>().SortingOrder = 5;
    // The veil covers the whole page, so Open can't be reached while the popup is there.
    Place(popup, "Veil", {}, {3000, 3000}).Add<Image>();
    Add(popup, "Close", {300, 200});
    Run();
    EXPECT_EQ(Marked(), "Close");
    Press(Key::Return);
    EXPECT_EQ(Pressed, "Close");
    popup.Destroy();
    // No key is pressed here: the mark must return to Open by itself.
    Run();
    EXPECT_EQ(Marked(), "Open");
}

TEST_F(Keys, TheMarkMovesToTheNeighbourOfAButtonThatIsGone) {
    const char* names[] = {"a", "b", "c", "d"};
    for (int i = 0; i < 4; ++i) Add(Page, names[i], {-300 + 200 * static_cast<float>(i), 0});
    Press(Key::Right);  // only shows the mark
    // Four presses are enough from any start: a to d takes three, and at d a further press changes
    // nothing.
    for (int i = 0; i < 4; ++i) Press(Key::Right);
    ASSERT_EQ(Marked(), "d");
    // The buttons stand 200 apart, so c at x 100 is the nearest one left.
    KeyFocus::Instance().Marked()->Owner().Destroy();
    Run();
    EXPECT_EQ(Marked(), "c");
}

TEST_F(Keys, ArrowsReachEveryRowOfAList) {
    Object& list = Place(Page, "List", {}, {200, 160});
    list.Add<Mask>();
    Object& rows = Place(list, "Rows", {}, {200, 600});
    rows.Get<Rect>()->Anchor = Anchor::Top;
    list.Add<ScrollView>().Content = rows.Get<Rect>();
    const char* names[] = {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"};
    // Rows stand 60 apart, from y 270 down to -270, while the list shows a height of 160. Fewer
    // than three rows fit, so the arrows must scroll to reach the others.
    for (int i = 0; i < 10; ++i) Add(rows, names[i], {0, 270 - 60 * static_cast<float>(i)});
    Add(Page, "Below", {0, -200});
    Press(Key::Return);  // only shows the mark
    ASSERT_TRUE(PressUntilMarked(Key::Up, "a"));
    // Each round presses a row and steps down. The tenth Down leaves the list from j and reaches
    // Below.
    for (int i = 0; i < 10; ++i) {
        Press(Key::Return);
        Press(Key::Down);
    }
    EXPECT_EQ(Pressed, "abcdefghij");
    EXPECT_EQ(Marked(), "Below");
}

TEST_F(Keys, ArrowsScrollAListSideways) {
    Object& list = Place(Page, "List", {}, {160, 100});
    list.Add<Mask>();
    Object& columns = Place(list, "Columns", {}, {900, 100});
    columns.Get<Rect>()->Anchor = Anchor::Left;
    auto& view = list.Add<ScrollView>();
    view.Content = columns.Get<Rect>();
    view.Horizontal = true;
    view.Vertical = false;
    // The gap between two buttons is 300 wide, but the view only 160, so the view can lie between
    // them with no button in sight. One press may then not reach the next button.
    Add(columns, "a", {-400, 0});
    Add(columns, "b", {0, 0});
    Add(columns, "c", {400, 0});
    Press(Key::Return);  // only shows the mark
    EXPECT_TRUE(PressUntilMarked(Key::Right, "c"));
    EXPECT_TRUE(PressUntilMarked(Key::Left, "a"));
}

TEST_F(Keys, ArrowsMoveASliderUnlessTheyDriveACar) {
    Object& object = Place(Page, "Slider", {}, {200, 40});
    object.Add<Image>();
    auto& slider = object.Add<Slider>();
    constexpr float step = 0.05f;  // by which an arrow moves the slider
    Press(Key::Right);             // only shows the mark
    Press(Key::Right);
    EXPECT_NEAR(slider.Value, step, 0.001f);
    auto& driver = Object::Create("Driver").Add<Mask>();  // any component will do
    // While the driver is active the arrows belong to it, so the slider stays at 0.05. Once it is
    // switched off, the next press moves the slider to 0.1.
    KeyFocus::LeaveKeysTo(driver);
    Press(Key::Right);
    EXPECT_NEAR(slider.Value, step, 0.001f);
    driver.Owner().SetActive(false);
    Press(Key::Right);
    EXPECT_NEAR(slider.Value, 2 * step, 0.001f);
}

TEST_F(Keys, ArrowsLeaveACoveredSliderAlone) {
    Object& object = Place(Page, "Slider", {}, {200, 40});
    object.Add<Image>();
    auto& slider = object.Add<Slider>();
    Press(Key::Right);  // only shows the mark
    // The slider had the mark before the notice came. The notice has no control of its own to take
    // the mark, and still the arrow must not reach the slider beneath.
    Object& notice = Object::Create("Notice");
    notice.Add<Canvas>().SortingOrder = 5;
    Place(notice, "Veil", {}, {3000, 3000}).Add<Image>();
    Run();
    Press(Key::Right);
    EXPECT_EQ(slider.Value, 0) << "the notice covers the slider";
}

}  // namespace
}  // namespace vexa
