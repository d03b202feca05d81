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
        Input::Clear();
        Page.Add<Canvas>();
        KeyFocus::Begin();
    }
    ~Keys() override {
        World::Instance().Clear();
        Input::Clear();
    }

    static Object& Place(Object& parent, const char* name, Vector2 position, Vector2 size) {
        Object& object = Object::Create(name, &parent);
        Rect& rect = object.Add<Rect>();
        rect.Position = position;
        rect.Size = size;
        return object;
    }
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
    // The control that is marked after that key.
    static std::string Press(Key key) {
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = key});
        Run(1);
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = key});
        Run();
        const Selectable* marked = KeyFocus::Begin().Marked();
        return marked ? marked->Owner().Name : "";
    }

    Object& Page = Object::Create("Page");
    std::string Pressed;
};

TEST_F(Keys, ArrowsLeadToWhatLiesThereAndReturnPressesIt) {
    Add(Page, "A", {-200, 100});
    Add(Page, "B", {200, 100});
    Add(Page, "C", {210, -100});
    Run();
    EXPECT_FALSE(KeyFocus::Begin().Marked()) << "nobody has used a key";
    Press(Key::Left);  // the first key only shows the mark
    Press(Key::Left);
    EXPECT_EQ(Press(Key::Up), "A");
    EXPECT_EQ(Press(Key::Right), "B");
    EXPECT_EQ(Press(Key::Down), "C");
    EXPECT_EQ(Press(Key::Down), "C") << "nothing lies there";
    Press(Key::Return);
    EXPECT_EQ(Pressed, "C");
    Input::AddTap({2, 2});
    Run();
    EXPECT_FALSE(KeyFocus::Begin().Marked()) << "a finger needs no mark";
}

TEST_F(Keys, FollowsThePagesAndFindsBack) {
    Add(Page, "Open", {0, -200});
    Press(Key::Return);
    Object& popup = Object::Create("Popup");
    popup.Add<Canvas>().SortingOrder = 5;
    Place(popup, "Veil", {}, {3000, 3000}).Add<Image>();
    Add(popup, "Close", {300, 200});
    Run();
    EXPECT_EQ(KeyFocus::Begin().Marked()->Owner().Name, "Close");
    Press(Key::Return);
    EXPECT_EQ(Pressed, "Close");
    popup.Destroy();
    Run();
    EXPECT_EQ(KeyFocus::Begin().Marked()->Owner().Name, "Open");
}

TEST_F(Keys, GoesOnBesideAButtonThatIsGone) {
    const char* names[] = {"a", "b", "c", "d"};
    for (int i = 0; i < 4; ++i) Add(Page, names[i], {-300 + 200 * static_cast<float>(i), 0});
    Press(Key::Right);
    for (int i = 0; i < 4; ++i) Press(Key::Right);
    ASSERT_EQ(KeyFocus::Begin().Marked()->Owner().Name, "d");
    KeyFocus::Begin().Marked()->Owner().Destroy();
    Run();
    EXPECT_EQ(KeyFocus::Begin().Marked()->Owner().Name, "c");
}

TEST_F(Keys, ReachesEveryRowOfAList) {
    Object& list = Place(Page, "List", {}, {200, 160});
    list.Add<Mask>();
    Object& rows = Place(list, "Rows", {}, {200, 600});
    rows.Get<Rect>()->Anchor = Anchor::Top;
    list.Add<ScrollView>().Content = rows.Get<Rect>();
    const std::string names = "abcdefghij";
    std::vector<std::string> kept;
    for (const char name : names) kept.emplace_back(1, name);
    for (std::size_t i = 0; i < kept.size(); ++i) Add(rows, kept[i].c_str(), {0, 270 - 60 * static_cast<float>(i)});
    Add(Page, "Below", {0, -200});
    Press(Key::Return);
    while (Press(Key::Up) != "a" && Pressed.size() < 20) Pressed += '.';
    Pressed.clear();
    for (std::size_t i = 0; i < kept.size(); ++i) {
        Press(Key::Return);
        Press(Key::Down);
    }
    EXPECT_EQ(Pressed, names);
    EXPECT_EQ(KeyFocus::Begin().Marked()->Owner().Name, "Below");
}

TEST_F(Keys, ScrollsAListToTheSide) {
    Object& list = Place(Page, "List", {}, {160, 100});
    list.Add<Mask>();
    Object& columns = Place(list, "Columns", {}, {900, 100});
    columns.Get<Rect>()->Anchor = Anchor::Left;
    auto& view = list.Add<ScrollView>();
    view.Content = columns.Get<Rect>();
    view.Horizontal = true;
    view.Vertical = false;
    Add(columns, "a", {-400, 0});
    Add(columns, "b", {0, 0});
    Add(columns, "c", {400, 0});
    Press(Key::Return);
    const auto pressUntil = [](Key key, const std::string& name) {
        for (int i = 0; i < 20; ++i)
            if (Press(key) == name) return true;
        return false;
    };
    EXPECT_TRUE(pressUntil(Key::Right, "c"));
    EXPECT_TRUE(pressUntil(Key::Left, "a"));
}

TEST_F(Keys, TurnsASliderAndLeavesTheKeysToADriver) {
    Object& object = Place(Page, "Slider", {}, {200, 40});
    object.Add<Image>();
    auto& slider = object.Add<Slider>();
    Press(Key::Right);
    Press(Key::Right);
    EXPECT_NEAR(slider.Value, 0.05f, 0.001f);
    auto& wheel = Object::Create("Wheel").Add<Mask>();
    KeyFocus::LeaveKeysTo(wheel);
    Press(Key::Right);
    EXPECT_NEAR(slider.Value, 0.05f, 0.001f);
    wheel.Owner().SetActive(false);
    Press(Key::Right);
    EXPECT_NEAR(slider.Value, 0.1f, 0.001f);
}

TEST_F(Keys, LeaveACoveredSliderAlone) {
    Object& object = Place(Page, "Slider", {}, {200, 40});
    object.Add<Image>();
    auto& slider = object.Add<Slider>();
    Press(Key::Right);
    Object& notice = Object::Create("Notice");
    notice.Add<Canvas>().SortingOrder = 5;
    Place(notice, "Veil", {}, {3000, 3000}).Add<Image>();
    Run();
    Press(Key::Right);
    EXPECT_EQ(slider.Value, 0) << "a page without controls covers it";
}

}  // namespace
}  // namespace vexa
