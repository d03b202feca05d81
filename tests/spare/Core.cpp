/*
 * Checks small helpers around the engine: work passed between threads, texts for durations,
 * fitting to the screen, and animations of sprites, wheels and tiles. Most tests build a few
 * objects, let the World run for some frames of fixed length and then look at the components.
 * World, window and safe area are shared by the whole process, so the fixture SpareCore sets them
 * back after each test.
 */
#include <gtest/gtest.h>

#include <thread>

#include "core/flow/BaseController.h"
#include "engine/graphics/Window.h"
#include "engine/graphics/effects/SpriteRenderer.h"
#include "engine/input/Input.h"
#include "engine/scene/Make.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"
#include "spare/core/AutoRotate.h"
#include "spare/core/DurationTexts.h"
#include "spare/core/NotchHandler.h"
#include "spare/core/NotificationCountIndicator.h"
#include "spare/core/ObjectExtensions.h"
#include "spare/core/SpriteAnimation.h"
#include "spare/core/Startup.h"
#include "spare/core/StateBusy.h"
#include "spare/core/TavloThreadDispatcher.h"
#include "spare/core/TileReveal.h"
#include "spare/core/UIIcon.h"

namespace vexa {
namespace {

struct SpareCore : testing::Test {
    // Read before the test body runs, so it holds the size from before any Resize in the test.
    const Vector2 Screen = Window::Size();
    // Cleaning up here and not at the end of each test also covers a test that a failed ASSERT has
    // ended early.
    ~SpareCore() override {
        Canvas::SetSafeArea({});
        Window::Resize(static_cast<int>(Screen.X), static_cast<int>(Screen.Y));
        World::Instance().Clear();
    }
    // Passes time in frames of 0.1 s, rounded up: 0.15 s takes two frames. The repeated
    // subtraction may leave a tiny remainder that costs one more frame, so checks of a moving
    // value need some tolerance.
    static void Run(float seconds) {
        for (float left = seconds; left > 0; left -= 0.1f) World::Instance().Frame(0.1f);
    }
};

TEST_F(SpareCore, WorkOfOtherThreadsRunsInTheNextFrame) {
    Object::Create("Dispatcher").Add<TavloThreadDispatcher>();
    std::vector<int> order;
    // The thread is joined before anyone looks at `order`, so the vector needs no lock. It is
    // still empty then, because the thread has only queued the work.
    std::thread([&] {
        TavloThreadDispatcher::RunOnMainThread([&] {
            order.push_back(1);
            // Queued while the queue is being worked off: it goes behind 2, yet still runs in the
            // same frame.
            TavloThreadDispatcher::RunOnMainThread([&] { order.push_back(3); });
        });
        TavloThreadDispatcher::RunOnMainThread([&] { order.push_back(2); });
    }).join();
    EXPECT_TRUE(order.empty());
    World::Instance().Frame(0.02f);
    EXPECT_EQ(order, (std::vector{1, 2, 3}));
}

// The blank in " 9s" and the colons are part of the formats.
TEST_F(SpareCore, DurationsReadShort) {
    // Units that are zero are left out. GetTimeHHMM knows no days, so 36 hours read "36h" there
    // and "1d 12h" in GetTimeDDHHMM. When nothing is left, or the time is negative, the text is
    // ":0m".
    const struct {
        std::string (*Write)(double);
        double Seconds;
        const char* Expected;
    } cases[] = {
        {GetTimeHHMM, 30 * 3600, "30h"},
        {GetTimeHHMM, 36 * 3600, "36h"},
        {GetTimeDDHHMM, 86400 + 3 * 3600 + 20 * 60, "1d 3h 20m"},
        {GetTimeDDHHMM, 36 * 3600, "1d 12h"},
        {GetTimeDDHHMMSS, 3 * 3600 + 60, "3h:1m"},
        {GetTimeDDHHMMSS, 9, " 9s"},
        {GetTimeHHMM, -5, ":0m"},
        {GetTimeDDHHMM, -90000, ":0m"},
        {GetTimeDDHHMMSS, 0, ":0m"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.Write(c.Seconds), c.Expected) << c.Seconds;
}

TEST_F(SpareCore, APanelKeepsClearOfTheNotch) {
    Window::Resize(2000, 1000);
    // The area reaches from 100 to 1900 of 2000 across and from 50 to 1000 of 1000 along the
    // height. As fractions of the window these are the anchors below: 0.05 to 0.95, and 0.05 to 1.
    Canvas::SetSafeArea(Rectangle{100, 50, 1800, 950});
    Object& panel = Object::Create("Panel");
    auto& rect = panel.Add<Rect>();
    auto& fitter = panel.Add<AspectFitter>();
    // Added last, because the anchors are checked right after this line without a frame in
    // between: window, safe area and Rect have to be ready by now.
    auto& notch = panel.Add<NotchHandler>();
    EXPECT_EQ(rect.AnchorMin, (Vector2{0.05f, 0.05f}));
    EXPECT_EQ(rect.AnchorMax, (Vector2{0.95f, 1}));
    notch.CheckMySettings();
    EXPECT_TRUE(fitter.Enabled());
    Window::Resize(1600, 900);
    notch.CheckMySettings();
    EXPECT_FALSE(fitter.Enabled()) << "a wide screen has at least 1.7778:1, and 16:9 is a little less";
}

// A screen of about 16:9 is neither wide nor narrow.
TEST_F(SpareCore, ACanvasFollowsTheHeightOfAWideScreenAndTheWidthOfANarrowOne) {
    // A value of 0.5 is neither of the two that the scaler sets, so a canvas it leaves alone can
    // be recognised.
    constexpr float toHeight = 1, toWidth = 0, asBefore = 0.5f;
    const std::tuple<int, int, float> cases[] = {{2000, 1000, toHeight}, {1600, 900, asBefore}, {1600, 1200, toWidth}};
    for (const auto& [width, height, match] : cases) {
        Window::Resize(width, height);
        Object& object = Object::Create("Canvas");
        auto& canvas = object.Add<Canvas>();
        canvas.Match = asBefore;
        // The scaler does its work as it is added, so Match has to have its old value before this
        // line.
        object.Add<AspectRatioScaler>();
        EXPECT_EQ(canvas.Match, match) << width << "x" << height;
    }
}

TEST_F(SpareCore, ABadgeShowsTheCountUnlessItIsZero) {
    struct Letters : INotificationsCount {
        int Unread = 0;
        int NotificationsCount() const override { return Unread; }
    } letters;
    Object& badge = Object::Create("Badge");
    auto& picture = badge.Add<Image>();
    auto& text = badge.Add<Text>();
    badge.Add<NotificationCountIndicator>().Initialize(&letters);
    Run(0.1f);
    EXPECT_FALSE(picture.Enabled() || text.Enabled());
    // Nobody tells the badge about the change; it finds the new count by asking again in the next
    // frame.
    letters.Unread = 12;
    Run(0.1f);
    EXPECT_TRUE(picture.Enabled() && text.Enabled());
    EXPECT_EQ(text.Value, "12");
}

TEST_F(SpareCore, ABusyStateCoversTheScreenWhileItLasts) {
    auto& busy = Object::Create("Busy").Add<StateBusy>();
    busy.BusyText = &Object::Create("Text").Add<Text>();
    busy.ViewRoot = &Object::Create("View");
    busy.SetText("Looking for drivers");
    EXPECT_EQ(busy.BusyText->Value, "Looking for drivers");
    // Becoming the active state is what shows ViewRoot, and EndState hides it again. Both pointers
    // are set by hand before that.
    Object::Create("Controller").Add<BaseController>().SetActiveState(&busy);
    EXPECT_TRUE(busy.ViewRoot->IsActive());
    busy.EndState();
    EXPECT_FALSE(busy.ViewRoot->IsActive());
}

TEST_F(SpareCore, AnIconKeepsItsPictureWhenItIsNotDynamic) {
    Object& item = Object::Create("Item");
    auto& picture = item.Add<Image>();
    auto& icon = item.Add<UIIconCarPart>();
    icon.SetIcon("engine");
    // The first SetIcon shows that an icon is dynamic by default. From here on, SetIcon leaves the
    // picture alone.
    icon.dynamicOn = false;
    icon.SetIcon("tire");
    EXPECT_EQ(picture.Sprite, "engine");
}

TEST_F(SpareCore, ATreeIsWalkedFromItsRoot) {
    Object& root = Object::Create("a");
    // The inner Create runs first, so "b" exists before its child "c". The walk has to finish this
    // branch before it reaches "d"; going level by level would give "abdc".
    Object::Create("c", &Object::Create("b", &root));
    Object::Create("d", &root);
    std::string names;
    ForTransform(root, [&](Object& object) { names += object.Name; });
    EXPECT_EQ(names, "abcd");
}

TEST_F(SpareCore, SpritesFadeAndFlash) {
    Object& object = Object::Create("Sprite");
    auto& sprite = object.Add<SpriteRenderer>();
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    int ended = 0;
    sprite.Tint = red;
    // The second colour comes first: at 0.2 s, within the first interval of 0.5 s, the sprite is
    // blue. When the duration is over, it ends in red.
    FlashSprite(sprite, /*host=*/sprite, red, blue, /*duration=*/1, /*interval=*/0.5f,
                [&](SpriteRenderer&) { ++ended; });
    Run(0.2f);
    EXPECT_EQ(sprite.Tint, blue);
    Run(2);
    EXPECT_EQ(sprite.Tint, red);

    FadeSprite(sprite, /*host=*/sprite, /*duration=*/1, [&](SpriteRenderer&) { ++ended; });
    Run(0.5f);
    // Half of the duration leaves half of the alpha. The tolerance admits one frame of 0.1 s more
    // or less.
    EXPECT_NEAR(sprite.Tint.A, 0.5f, 0.11f);
    Run(1);
    EXPECT_EQ(sprite.Tint.A, 0);
    // One call for the flash and one for the fade, although both ran on well past their ends.
    EXPECT_EQ(ended, 2);
}

TEST_F(SpareCore, AFilmEndsAfterItsLastPictureOrBeginsAnew) {
    Object& object = Object::Create("Flame");
    auto& flame = object.Add<SpriteAnimation>();
    for (const Color color : {Color{1, 0, 0, 1}, Color{0, 1, 0, 1}, Color{0, 0, 1, 1}})
        flame.Sprites.push_back(Texture::Plain(color));
    // Each picture shows for more than 0.15 s. Frames last 0.1 s, so the picture changes in every second frame.
    flame.UpdateRate = 0.15f;
    std::string shown;  // the number of the picture in each tenth of a second; '-' when there is none
    const auto watch = [&] {
        for (int i = 0; i < 8; ++i) {
            Run(0.1f);
            const auto& sprite = *object.Get<SpriteRenderer>();
            // The distance from the start of the list is the picture's number. A texture that
            // isn't in the list would show as 3.
            const auto picture = std::ranges::find(flame.Sprites, sprite.Texture) - flame.Sprites.begin();
            shown += sprite.Enabled() ? static_cast<char>('0' + picture) : '-';
        }
    };
    watch();
    // The waiting time is 0.1 s after the first frame and 0.2 s after the second, which is more
    // than 0.15 s, so picture 1 is already there in the second frame. Later pictures last two
    // frames each, and the sixth frame finds none left.
    EXPECT_EQ(shown, "01122---");
    shown.clear();
    flame.Loop = true;
    flame.StartPlayingAnimtion();
    watch();
    // The same steps, but the sixth frame goes back to picture 0.
    EXPECT_EQ(shown, "01122001");
}

TEST_F(SpareCore, AWheelOfFortuneTurnsAboutItsOwnAxis) {
    Object& wheel = Object::Create("Wheel");
    // Tilted by 90 degrees, the wheel has its own Y axis along the world's Forward. A second at 90
    // degrees per second must leave that axis where it is and bring the wheel's Forward to Right.
    // Turning about the world's Y axis would move Up away.
    wheel.SetLocalRotation(Quaternion::Euler(90, 0, 0));
    wheel.Add<AutoRotate>().ySpeed = 90;
    Run(1);
    EXPECT_NEAR(Length(wheel.Up() - Vector3::Forward), 0, 0.001f);
    EXPECT_NEAR(Length(wheel.Forward() - Vector3::Right), 0, 0.001f);
}

TEST_F(SpareCore, ObjectsAreFoundParentsFirst) {
    Object& root = Object::Create("a1");
    // "b2" doesn't match, but the search still has to go through it to find "a3".
    Object::Create("a3", &Object::Create("b2", &root));
    Object::Create("a4", &root);
    std::vector<Object*> found;
    FindObjectsRecursively(root, [](const Object& object) { return object.Name[0] == 'a'; }, found);
    std::string names;
    for (const Object* object : found) names += object->Name;
    EXPECT_EQ(names, "a1a3a4");
}

TEST_F(SpareCore, TheMainMenuComesAfterAWhile) {
    // The two checks lie on either side of the delay, at about 0.3 s and 0.8 s, so a frame more or
    // less doesn't matter.
    Object::Create("Startup").Add<Startup>().Delay = 0.5f;
    Run(0.3f);
    EXPECT_NE(World::Instance().SceneName(), "MainMenu");
    Run(0.5f);
    EXPECT_EQ(World::Instance().SceneName(), "MainMenu");
}

// The curtain opens from the middle outwards, and closes from the edges towards the finger.
TEST_F(SpareCore, ACurtainOfTilesOpensAndCloses) {
    Window::Resize(1280, 720);
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    Object& window = Object::Create("Window", &canvas);
    window.Add<Rect>().Size = {7 * TileReveal::TileSize, 5 * TileReveal::TileSize};
    auto& curtain = Make<TileReveal>("../src/spare/core/tiles", &window);
    ASSERT_EQ(curtain.Tiles.size(), 35u);
    const auto frameAt = [&curtain](std::size_t column, std::size_t row) {
        // The tiles are stored row by row, with seven to a row.
        return curtain.Tiles[row * 7 + column].Frame;
    };
    for (int step = 0; step < 4; ++step) EXPECT_FALSE(curtain.OpenTilesAnimation());
    // A tile's ring is the larger of its distances in columns and rows from the middle at (3, 2).
    // After four steps the middle is at frame 4, (4, 1) in ring 1 at 3, and (0, 0) in ring 3 at 1.
    EXPECT_EQ((std::array{frameAt(3, 2), frameAt(4, 1), frameAt(0, 0)}), (std::array{4, 3, 1}))
        << "the middle, a tile of the first ring round it, and one of the third: each ring begins a step later";
    int done = 0;
    curtain.Open([&done] { ++done; });
    Run(2);
    EXPECT_EQ(done, 1);
    // The corner belongs to the outermost ring, which starts last, so once it is hidden the
    // curtain is fully open.
    EXPECT_FALSE(curtain.Tiles.front().Img->IsActive());

    Input::Add({.Position = {10, 10}});  // a finger in the first tile
    // Takes the new finger in before the first closing step, whose order of tiles depends on its
    // place.
    Input::Frame();
    for (int step = 0; step < 4; ++step) EXPECT_FALSE(curtain.CloseTilesAnimation());
    // Frames count down while closing. (6, 4) is the corner farthest from the finger, so it has
    // come further than the middle.
    EXPECT_LT(frameAt(6, 4), frameAt(3, 2));
    EXPECT_EQ(frameAt(0, 0), TileReveal::LastFrame) << "the tile under the finger comes last";
    curtain.Close([&done] { ++done; });
    Run(2);
    EXPECT_EQ(done, 2);
    EXPECT_EQ(curtain.Tiles.front().Img->LocalScale(), Vector3::One);
}

}  // namespace
}  // namespace vexa
