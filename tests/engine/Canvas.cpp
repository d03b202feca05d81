/*
 * Tests the user interface by feeding input events into a canvas of known size, running frames and
 * reading positions, states and clicks. Add and AddButton build rectangles, while Tap and Drag
 * queue events and run the frames that handle them. Positions of items count from their anchor
 * with y pointing up, so one hung from the top left has a negative y; touches count from the lower
 * left of the screen. A point 30 below the top is thus y = -30 for such an item and 690 for a
 * touch.
 */
#include "engine/ui/Canvas.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/InputField.h"
#include "engine/ui/text/Text.h"

using namespace engine;

// A canvas of 1280 x 720 units on a screen of as many pixels, which count from the lower left.
class CanvasTest : public testing::Test {
protected:
    CanvasTest() {
        Input::Clear();
        _root = &Object::Create("Canvas");
        _root->Add<Canvas>();
    }
    ~CanvasTest() override {
        Input::Clear();
        World::Instance().Clear();
    }

    Rect& Add(Vector2 position, Vector2 size, Object* parent = nullptr, Anchor anchor = Anchor::TopLeft) {
        Object& object = Object::Create("Item", parent ? parent : _root);
        Rect& rect = object.Add<Rect>();
        rect.Anchor = anchor;
        rect.Position = position;
        rect.Size = size;
        return rect;
    }
    Button& AddButton(Vector2 position, Vector2 size, Object* parent = nullptr) {
        Object& object = Add(position, size, parent).Owner();
        object.Add<Image>();
        return object.Add<Button>();
    }
    static void Frames(int count = 1) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(1 / 60.0f);
    }
    static void Tap(Vector2 pixels) {
        Input::AddTap(pixels);
        Frames(2);
    }
    // Over several frames, as a finger does.
    static void Drag(Vector2 from, Vector2 to, bool letsGo = true) {
        // The finger goes down together with the first of ten moves, and each move gets its own
        // frame. With letsGo false it stays down, and the caller has to send the Up.
        Input::Add({.What = InputEvent::Kind::Down, .Position = from});
        for (int i = 1; i <= 10; ++i) {
            Input::Add({.What = InputEvent::Kind::Move, .Position = Lerp(from, to, static_cast<float>(i) / 10)});
            Frames();
        }
        if (letsGo) Input::Add({.What = InputEvent::Kind::Up, .Position = to});
        Frames();
    }

    Object* _root;
};

static void ExpectRectangle(const Rectangle& actual, const Rectangle& expected) {
    EXPECT_NEAR(actual.X, expected.X, 0.01f);
    EXPECT_NEAR(actual.Y, expected.Y, 0.01f);
    EXPECT_NEAR(actual.Width, expected.Width, 0.01f);
    EXPECT_NEAR(actual.Height, expected.Height, 0.01f);
}

TEST_F(CanvasTest, AnchorsHoldRectanglesInPlace) {
    const struct {
        // The type needs its namespace here because the member has the same name and would hide
        // it.
        engine::Anchor Anchor;
        Vector2 Position, Size;
        Rectangle Pixels;
    } cases[] = {
        {Anchor::Center, {10, 0}, {100, 50}, {600, 335, 100, 50}},
        {Anchor::TopLeft, {20, -10}, {100, 50}, {20, 660, 100, 50}},
        {Anchor::BottomRight, {-20, 10}, {100, 50}, {1160, 10, 100, 50}},
        {Anchor::StretchTop, {0, 0}, {-40, 60}, {20, 660, 1240, 60}},
        {Anchor::Fill, {0, 0}, {-20, -20}, {10, 10, 1260, 700}},
    };
    // Worked out for 1280 x 720: a centred item 100 wide and shifted by 10 starts at 640 + 10 - 50
    // = 600. Where an anchor stretches, Size is added to the canvas's own size: 1280 - 40 = 1240
    // wide, with 20 left free on both sides.
    for (const auto& [anchor, position, size, pixels] : cases)
        ExpectRectangle(Add(position, size, nullptr, anchor).ScreenRectangle(), pixels);
}

TEST_F(CanvasTest, AnObjectAndItsRectangleMoveTogether) {
    Rect& rect = Add({100, -100}, {50, 50});
    Frames();
    // The object's y of 360 counts from the bottom, and the rectangle hangs from the top, so its
    // Position.Y becomes 360 - 720 = -360.
    rect.Owner().SetPosition({640, 360, 0});
    Frames();
    EXPECT_NEAR(rect.Position.X, 640, 0.01f);
    EXPECT_NEAR(rect.Position.Y, -360, 0.01f);
    rect.Position = {0, 0};
    Frames();
    EXPECT_NEAR(rect.Owner().Position().Y, 720, 0.01f);
}

TEST_F(CanvasTest, TheFrontMostReachableButtonIsClicked) {
    int clicksBelow = 0, clicksAbove = 0;
    Button& below = AddButton({0, 0}, {200, 200});
    below.Clicked.Add([&] { ++clicksBelow; });
    Button& above = AddButton({100, 0}, {200, 200});
    above.Clicked.Add([&] { ++clicksAbove; });
    const Vector2 onBoth{150, 600}, onlyBelow{50, 600};
    Tap(onBoth);
    Tap(onlyBelow);
    EXPECT_EQ(clicksBelow, 1);
    EXPECT_EQ(clicksAbove, 1);

    auto& group = above.Owner().Add<CanvasGroup>();
    group.Interactable = false;
    Tap(onBoth);
    EXPECT_EQ(clicksAbove, 1) << "the upper button isn't interactable";
    EXPECT_EQ(clicksBelow, 1) << "the upper button still covers the lower one";
    group.BlocksTouches = false;
    Tap(onBoth);
    EXPECT_EQ(clicksBelow, 2) << "touches pass through the upper button";

    Input::Lock();
    Tap(onlyBelow);
    EXPECT_EQ(clicksBelow, 2);
    Input::Unlock();
}

TEST_F(CanvasTest, AButtonMayDestroyItselfAndItsListeners) {
    Button& button = AddButton({0, 0}, {100, 100});
    int calls = 0;
    // The listener destroys the button while Clicked is still calling its listeners. The second
    // one is tied to the button, so it must not run any more, and calls stays 1.
    button.Clicked.Add([&] {
        ++calls;
        button.Owner().DestroyNow();
    });
    button.Clicked.Add(&button, [&] { ++calls; });
    Tap({50, 690});
    EXPECT_EQ(calls, 1);
}

TEST_F(CanvasTest, AButtonThatIsTouchedWhileItMovesEndsAtFullSize) {
    Button& grows = AddButton({0, 0}, {200, 200});
    // The tap lands after 5 of the 18 frames that the growth takes. Pressing changes the scale
    // too, and the size at that moment must not become the button's resting size.
    Scale(grows.Owner(), 1, 0.3f).From(Vector3::One * 0.3f);
    Frames(5);
    Tap({5, 715});  // at the corner from which the button grows
    Frames(60);
    EXPECT_NEAR(grows.Owner().LocalScale().X, 1, 1e-4f) << "touched while it grew";

    Button& jumps = AddButton({300, 0}, {200, 200});
    // Two animations of the scale meet here, the release of the press and the punch of the click,
    // and the scale must still end at 1.
    jumps.Clicked.Add([&] { PunchScale(jumps.Owner(), {0.2f, 0.2f, 0}, 0.5f); });
    Input::Add({.What = InputEvent::Kind::Down, .Position = {400, 600}});
    Frames(10);
    EXPECT_LT(jumps.Owner().LocalScale().X, 0.96f) << "a pressed button is smaller";
    Input::Add({.What = InputEvent::Kind::Up, .Position = {400, 600}});
    Frames(60);
    EXPECT_NEAR(jumps.Owner().LocalScale().X, 1, 1e-4f) << "its click made it jump";
}

TEST_F(CanvasTest, AButtonThatHidItselfIsntPressedWhenItComesBack) {
    Button& button = AddButton({0, 0}, {200, 200});
    ControlState shown = ControlState::Normal;
    button.StateChanged = [&](ControlState state) { shown = state; };
    button.Clicked.Add([&] { button.Owner().SetActive(false); });
    Input::Add({.What = InputEvent::Kind::Down, .Position = {100, 600}});
    Frames(10);
    EXPECT_EQ(shown, ControlState::Pressed);
    Input::Add({.What = InputEvent::Kind::Up, .Position = {100, 600}});
    Frames(2);
    // No frame runs after this, so the state must have been put back while hidden or at once on
    // showing.
    button.Owner().SetActive(true);
    EXPECT_EQ(shown, ControlState::Normal);
}

// Beyond() tells for each edge of the view how far the item that it cuts through reaches beyond it.
TEST_F(CanvasTest, OnlyItemsThatAnEdgeCutsReachBeyondIt) {
    auto& scroll = Add({0, 0}, {400, 300}).Owner().Add<ScrollView>();
    // 610 is two buttons of 300 and a gap of 10, so the second starts 10 below the view's lower
    // edge.
    Rect& content = Add({0, 0}, {0, 610}, &scroll.Owner(), Anchor::StretchTop);
    scroll.Content = &content;
    AddButton({0, 0}, {400, 300}, &content.Owner());
    AddButton({0, -310}, {400, 300}, &content.Owner());
    Frames();
    EXPECT_EQ(scroll.Beyond(), ScrollView::Edges{}) << "the first button fits, and the second one is out of sight";
    // Moved up by 20, the first button reaches 20 beyond the top. The second shows 20 - 10 = 10 of
    // its 300, which leaves 290 below the bottom.
    content.Position.Y = 20;
    Frames();
    EXPECT_EQ(scroll.Beyond(), (ScrollView::Edges{.Bottom = 290, .Top = 20}));
}

TEST_F(CanvasTest, DraggingScrollsInsteadOfClicking) {
    Rect& view = Add({0, 0}, {400, 300});
    view.Owner().Add<Mask>();
    auto& scroll = view.Owner().Add<ScrollView>();
    Rect& content = Add({0, 0}, {0, 1300}, &view.Owner(), Anchor::StretchTop);
    scroll.Content = &content;
    int clicks = 0;
    AddButton({0, 0}, {400, 1300}, &content.Owner()).Clicked.Add([&] { ++clicks; });
    Frames();

    // The drag begins on a button, which must not take it as a click. The Up is sent by hand so
    // that the place at that moment can be read.
    Drag({200, 450}, {200, 650}, /*letsGo=*/false);
    EXPECT_GT(content.Position.Y, 150);
    EXPECT_EQ(clicks, 0);
    Input::Add({.What = InputEvent::Kind::Up, .Position = {200, 650}});
    const float before = content.Position.Y;
    Frames(10);
    EXPECT_GT(content.Position.Y, before + 10) << "the content rolls on after the finger has left";
    Frames(600);
    EXPECT_GE(scroll.NormalizedPosition().Y, 0) << "the content doesn't come to rest beyond its end";

    scroll.ScrollToTop();
    for (int step = 0; step < 5; ++step) {
        // Each step gets a single frame, with no time to finish before the next, so the distances
        // must add up: 5 * 90 = 450.
        Input::Add({.What = InputEvent::Kind::Wheel, .Position = {0, -1}});
        Frames();
    }
    Frames(30);
    EXPECT_NEAR(content.Position.Y, 5 * 90, 0.1f) << "each step of the wheel scrolls by 90, however fast it turns";

    scroll.ScrollToTop();
    EXPECT_EQ(scroll.Beyond(), (ScrollView::Edges{.Bottom = 1300 - 300}));
    scroll.ScrollToBottom();
    Frames();
    EXPECT_EQ(scroll.Beyond(), (ScrollView::Edges{.Top = 1300 - 300}));
    EXPECT_NEAR(scroll.NormalizedPosition().Y, 0, 1e-3f);
    Drag({200, 450}, {200, 650});
    Frames(120);
    EXPECT_NEAR(scroll.NormalizedPosition().Y, 0, 1e-3f)
        << "the content swings back after it was dragged beyond its end";
    Tap({200, 500});
    EXPECT_EQ(clicks, 1);

    Drag({200, 450}, {200, 650});
    // The finger comes down while the content swings back. Its resting place at the end would be
    // 1000, so more than 1050 means that it is still on its way.
    Input::Add({.What = InputEvent::Kind::Down, .Position = {200, 450}});
    Input::Add({.What = InputEvent::Kind::Move, .Position = {200, 480}});
    Frames();
    const float caught = content.Position.Y;
    EXPECT_GT(caught, 1050) << "the content is still far beyond its end";
    Input::Add({.What = InputEvent::Kind::Move, .Position = {200, 481}});
    Frames();
    EXPECT_NEAR(content.Position.Y, caught, 1) << "the content stays under the finger that has caught it";
    Input::Add({.What = InputEvent::Kind::Up, .Position = {200, 481}});
    Frames(120);

    scroll.ScrollToTop();  // the button now reaches far below the view
    // The view reaches down to y = 720 - 300 = 420. The button extends to 720 - 1300 and so lies
    // under y = 300, but outside the mask.
    Tap({200, 300});
    EXPECT_EQ(clicks, 1) << "the mask cuts off the button here";
}

TEST_F(CanvasTest, AColumnArrangesItsChildren) {
    Rect& column = Add({0, 0}, {200, 400});
    auto& layout = column.Owner().Add<VerticalLayout>();
    layout.Padding = {.Left = 10, .Right = 10, .Top = 20};
    layout.Spacing = 5;
    layout.ExpandWidth = true;
    Rect& first = Add({0, 0}, {50, 40}, &column.Owner());
    Rect& ignored = Add({3, -3}, {10, 10}, &column.Owner());
    ignored.Owner().Add<LayoutElement>().Ignore = true;
    Rect& last = Add({0, 0}, {50, 60}, &column.Owner());
    Frames();
    // From the top: 720 - 20 - 40 = 660 for the first, then 660 - 5 - 60 = 595 for the last. The
    // ignored child keeps its own place and takes no room between them.
    ExpectRectangle(first.ScreenRectangle(), {10, 660, 180, 40});
    ExpectRectangle(last.ScreenRectangle(), {10, 595, 180, 60});
    ExpectRectangle(ignored.ScreenRectangle(), {3, 707, 10, 10});

    first.Owner().SetActive(false);
    Frames();
    ExpectRectangle(last.ScreenRectangle(), {10, 640, 180, 60});

    first.Owner().SetActive(true);
    // A flexible child would take up free height, but the fitter shrinks the column from 400 to
    // the 125 that its content needs, so there is none to share.
    auto& flexible = last.Owner().Add<LayoutElement>();
    flexible.Flexible.Y = 1;
    column.Owner().Add<ContentSizeFitter>();
    Frames();
    EXPECT_NEAR(column.Height(), 20 + 40 + 5 + 60, 0.01f) << "the column is as high as its content";
}

TEST_F(CanvasTest, GridsAndFlowsBreakTheirRows) {
    Rect& grid = Add({0, 0}, {330, 400});
    auto& cells = grid.Owner().Add<GridLayout>();  // a cell is 100 x 100, unless CellSize is set
    cells.Spacing = {10, 10};
    Rect& flow = Add({0, 0}, {330, 400});
    flow.Owner().Add<FlowLayout>().Spacing = {10, 10};
    std::vector<Rect*> inGrid, inFlow;
    for (int i = 0; i < 4; ++i) {
        inGrid.push_back(&Add({0, 0}, {5, 5}, &grid.Owner()));
        inFlow.push_back(&Add({0, 0}, {i == 0 ? 200.0f : 100.0f, 30}, &flow.Owner()));
    }
    Frames();
    // Three cells and two gaps take 320 of 330, so the fourth starts a new row at 720 - 110 - 100
    // = 510. In the flow the first two take 200 + 10 + 100 = 310, and the third no longer fits.
    ExpectRectangle(inGrid[2]->ScreenRectangle(), {220, 620, 100, 100});
    ExpectRectangle(inGrid[3]->ScreenRectangle(), {0, 510, 100, 100});
    ExpectRectangle(inFlow[1]->ScreenRectangle(), {210, 690, 100, 30});
    ExpectRectangle(inFlow[2]->ScreenRectangle(), {0, 650, 100, 30});
}

TEST_F(CanvasTest, AListMakesOnlyTheRowsInSight) {
    Rect& view = Add({0, 0}, {300, 500});
    auto& list = view.Owner().Add<RecyclingList>();
    int made = 0;
    list.Margin = 0;
    // Every tenth row is of another kind and 80 high instead of 50, so a row's place isn't simply
    // its index times a height.
    list.KindOf = [](int index) { return index % 10 == 0 ? 1 : 0; };
    list.Create = [&](int kind, Object* parent) {
        ++made;
        return &Add({0, 0}, {100, kind == 1 ? 80.0f : 50.0f}, parent).Owner();
    };
    std::map<Object*, int> bound;
    // A row that is used again overwrites its old index here, so a stale binding would show as a
    // wrong number below.
    list.Bind = [&](Object& row, int index) { bound[&row] = index; };
    list.Reset(1000);
    ASSERT_TRUE(list.RowAt(0));
    EXPECT_FALSE(list.RowAt(20));
    ExpectRectangle(list.RowAt(1)->Get<Rect>()->ScreenRectangle(), {0, 720 - 80 - 50, 300, 50});
    for (int index : {100, 555, 999, 3}) {
        list.ScrollTo(index);
        Frames();
        ASSERT_TRUE(list.RowAt(index)) << index;
        EXPECT_EQ(bound[list.RowAt(index)], index);
        EXPECT_EQ(list.IndexOf(*list.RowAt(index)), index);
    }
    EXPECT_LE(made, 16) << "rows are used again: up to 11 in sight, and a few spare ones";

    list.ScrollTo(500);
    const float top = list.RowAt(500)->Get<Rect>()->ScreenRectangle().Y;
    // Three rows go in above the view, so row 500 becomes 503 and the list has to shift its scroll
    // position to keep it still.
    list.Insert(2, 3);
    EXPECT_NEAR(list.RowAt(503)->Get<Rect>()->ScreenRectangle().Y, top, 0.1f) << "rows in sight stay in place";
    list.Remove(2, 3);
    EXPECT_NEAR(list.RowAt(500)->Get<Rect>()->ScreenRectangle().Y, top, 0.1f);
    list.SmoothScrollTo(0, 0.2f);
    Frames(20);
    EXPECT_TRUE(list.RowAt(0));
    list.Reset(0);
    EXPECT_FALSE(list.RowAt(0));
}

TEST_F(CanvasTest, OneToggleOfAGroupIsOn) {
    auto& group = Add({0, 0}, {300, 100}).Owner().Add<ToggleGroup>();
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i) {
        Object& object = Add({static_cast<float>(100 * i), 0}, {90, 90}, &group.Owner()).Owner();
        object.Add<Image>();
        toggles.push_back(&object.Add<Toggle>());
        toggles.back()->Id = std::to_string(i);
    }
    int changes = 0;
    // Counts two changes in all: the first tap and Select. The tap on the toggle that is already
    // on reports none.
    group.Changed.Add([&](Toggle*) { ++changes; });
    Tap({150, 690});
    EXPECT_EQ(group.Current(), toggles[1]);
    Tap({150, 690});
    EXPECT_EQ(group.Current(), toggles[1]) << "another tap doesn't switch it off";
    EXPECT_TRUE(group.Select("2"));
    EXPECT_FALSE(toggles[1]->IsOn);
    EXPECT_EQ(changes, 2);
}

TEST_F(CanvasTest, ASliderFollowsTheFinger) {
    Object& object = Add({100, 0}, {200, 40}).Owner();
    object.Add<Image>();
    auto& slider = object.Add<Slider>();
    slider.Max = 10;
    slider.WholeNumbers = true;
    // The slider spans x = 100 to 300, so 242 lies at 142 / 200 of it, which is 7.1 of 10 and
    // becomes 7. Beyond its right end the value stays at Max.
    Drag({120, 700}, {242, 700});
    EXPECT_EQ(slider.Value, 7);
    Drag({120, 700}, {900, 700});
    EXPECT_EQ(slider.Value, 10);
}

TEST_F(CanvasTest, FieldsTakeWholeCharactersUpToTheirLimit) {
    Object& object = Add({0, 0}, {300, 50}).Owner();
    object.Add<Image>();
    auto& field = object.Add<InputField>();
    field.CharacterLimit = 4;
    std::string ended;
    field.EndEdit.Add([&](const std::string& value) { ended = value; });
    Tap({50, 700});
    ASSERT_TRUE(field.IsFocused());
    // The limit counts characters and not bytes, and the line break is dropped: the a, the two
    // characters beyond ASCII and the x make four, and the rest is cut off.
    Input::Add({.What = InputEvent::Kind::Text, .Text = "a\u00e9\n\u65e5xyz"});
    Frames();
    EXPECT_EQ(field.Value, "a\u00e9\u65e5x");
    // Left puts the caret before the x, so Backspace removes the three-byte character as a whole.
    for (const Key key : {Key::Left, Key::Backspace}) Input::Add({.What = InputEvent::Kind::KeyDown, .Key = key});
    Frames();
    EXPECT_EQ(field.Value, "a\u00e9x");
    Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Escape});
    Frames();
    EXPECT_FALSE(field.IsFocused());
    EXPECT_FALSE(Input::IsBackPressed()) << "Escape has left the field, and must not close the page, too";
    EXPECT_EQ(ended, "a\u00e9x");
}

TEST_F(CanvasTest, TheCaretOfALongTextStaysInSight) {
    Object& object = Add({0, 0}, {300, 50}).Owner();
    object.Add<Image>();
    auto& field = object.Add<InputField>();
    field.Label = &Add({0, 0}, {300, 50}, &object).Owner().Add<Text>();
    constexpr int Length = 150;
    std::string text;
    for (int i = 0; i < Length; ++i) text += static_cast<char>('a' + i % 26);
    field.Set(text);
    field.Focus();
    Frames();
    const auto press = [](Key key) { Input::Add({.What = InputEvent::Kind::KeyDown, .Key = key}); };
    const auto isInSight = [&](std::size_t index) {
        const Rectangle area = field.Label->GetRect().LocalRectangle(), letter = field.Label->Characters()[index].Box;
        return letter.X >= area.X - 1 && letter.X + letter.Width <= area.X + area.Width + 1;
    };
    EXPECT_TRUE(isInSight(Length - 1));
    press(Key::Home);
    Frames();
    EXPECT_TRUE(isInSight(0) && isInSight(9));
    constexpr int Middle = Length / 2;
    // 75 steps from the start put the caret between letters 74 and 75, so both neighbours have to
    // be in sight. The presses all arrive in one frame.
    for (int i = 0; i < Middle; ++i) press(Key::Right);
    Frames();
    EXPECT_TRUE(isInSight(Middle - 1) && isInSight(Middle));
    press(Key::End);
    Frames();
    EXPECT_TRUE(isInSight(Length - 1));
    EXPECT_EQ(field.Value, text);
    field.Set("to the left ->");
    Frames();
    const auto& letters = field.Label->Characters();
    // Indices in "to the left ->": the blank before the arrow is 11, the dash 12 and the tip 13.
    const std::size_t lastBlank = 11, tip = 13;
    EXPECT_GT(letters[tip].Box.X, letters[lastBlank].Box.X)
        << "the caret can stand at the tip, though the font draws -> as one arrow";
}

TEST_F(CanvasTest, KeysAreSeenForOneFrame) {
    // KeyDown sets two things: a press that lasts one frame, and a hold that lasts until KeyUp.
    Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Escape});
    Frames();
    EXPECT_TRUE(Input::IsBackPressed());
    Frames();
    EXPECT_FALSE(Input::IsBackPressed());
    EXPECT_TRUE(Input::IsHeld(Key::Escape));
    Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Escape});
    Frames();
    EXPECT_FALSE(Input::IsHeld(Key::Escape));
}
