/*
 * Measures how much work the canvas does in a frame, by reading the counters of
 * Canvas::LastFrame(). The fixture opens a window, puts one canvas with twenty rows into the world
 * and runs ten frames, so that a test starts from a settled screen. A test then changes something,
 * calls Frames and compares the counters. World is a singleton, so TearDown has to empty it or the
 * rows would still be there for the next test.
 */
#include <gtest/gtest.h>

#include "engine/graphics/Window.h"
#include "engine/scene/World.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/text/Text.h"

using namespace engine;

class CanvasDrawing : public testing::Test {
protected:
    void SetUp() override {
        // SDL reads this when its video starts, so it is set before the window opens. The 0 keeps
        // a driver that the environment already names.
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        // A skip leaves SetUp here with _root still null. The test body doesn't run then, but
        // TearDown does.
        if (!Window::Open({.Title = "Test", .WaitsForScreen = false})) GTEST_SKIP() << "no OpenGL here";
        _root = &Object::Create("Canvas");
        _root->Add<Canvas>();
        for (int i = 0; i < Items; ++i) {
            Object& object = Object::Create("Item", _root);
            object.Add<Rect>().Size = {200, 40};
            object.Add<Image>();
            // Overwritten in each round, so it ends up at the last row, "Item 19".
            _text = &object.Add<Text>();
            _text->Value = "Item " + std::to_string(i);
        }
        Frames(10);
    }
    void TearDown() override {
        World::Instance().Clear();
        Window::Close();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(1 / 60.0f);
    }

    static constexpr int Items = 20;  // each has a picture and a text
    Object* _root = nullptr;
    Text* _text = nullptr;
};

TEST_F(CanvasDrawing, AnUnchangedScreenCostsNothing) {
    Frames(1);
    const Canvas::Counts& counts = Canvas::LastFrame();
    // 20 rows with an image and a text each make 40 elements, and all of them go out in one batch.
    EXPECT_EQ(counts.Elements, 2 * Items);
    EXPECT_EQ(counts.Batches, 1);
    EXPECT_EQ(counts.Uploads, 0);
    EXPECT_EQ(counts.Rebuilt, 0);
    EXPECT_EQ(counts.LayOuts, 0);
}

TEST_F(CanvasDrawing, ACanvasFadesAwayWhenItsObjectIsSwitchedOff) {
    _root->Get<Canvas>()->FadesFor = 0.1f;
    _root->SetActive(false);
    // Three frames are 0.05 s, half of the fade. After five more, 0.133 s have passed and the fade
    // of 0.1 s is over.
    Frames(3);
    EXPECT_EQ(Canvas::LastFrame().Batches, 1);
    Frames(5);
    EXPECT_EQ(Canvas::LastFrame().Batches, 0);
}

TEST_F(CanvasDrawing, NothingIsDrawnBelowACanvasThatStandsAlone) {
    Object& page = Object::Create("Page");
    auto& canvas = page.Add<Canvas>();
    canvas.SortingOrder = 1;
    canvas.StandsAlone = true;
    auto& group = page.Add<CanvasGroup>();
    Object& picture = Object::Create("Picture", &page);
    picture.Add<Rect>().Size = {200, 40};
    picture.Add<Image>();
    Frames(10);
    EXPECT_EQ(Canvas::LastFrame().Batches, 1);
    group.Alpha = 0.5f;
    Frames(1);
    EXPECT_EQ(Canvas::LastFrame().Batches, 2) << "the canvas below shows through while the page fades in";
}

TEST_F(CanvasDrawing, OnlyWhatChangedIsMadeAgain) {
    _text->Value = "Changed";
    // Counting the letters already reads the new text. The canvas must notice the change all the same.
    EXPECT_EQ(_text->CharacterCount(), 7);
    Frames(1);
    // Only the text counts here. The image beside it and the other 19 rows are kept.
    EXPECT_EQ(Canvas::LastFrame().Rebuilt, 1);
    _text->Tint = {1, 0, 0, 1};
    Frames(1);
    EXPECT_EQ(Canvas::LastFrame().Rebuilt, 0) << "a new colour leaves the shapes as they are";
    EXPECT_EQ(Canvas::LastFrame().Uploads, 1);
    _root->Add<CanvasGroup>().Alpha = 0;
    Frames(1);
    EXPECT_EQ(Canvas::LastFrame().Elements, 0);
}

TEST_F(CanvasDrawing, ANewPictureOnSomethingThatMovesIsSharp) {
    const auto add = [&](float size, const char* sprite) -> Object& {
        Object& object = Object::Create("Picture", _root);
        object.Add<Rect>().Size = {size, size};
        object.Add<Image>().Sprite = sprite;
        return object;
    };
    // Gives the trophy a small picture first, which the large image could wrongly pick up later.
    add(40, "icon:trophy");
    Object& large = add(300, "icon:star");
    for (int i = 0; i < 20; ++i) {
        if (i == 10) large.Get<Image>()->Sprite = "icon:trophy";
        // The scale runs through 1, 1.01, 1.02 and 1.03 over and over, so it differs from frame to
        // frame, also when the sprite changes.
        large.SetLocalScale(Vector3::One * (1 + 0.01f * static_cast<float>(i % 4)));
        Frames(1);
    }
    // Without `exactly`, Draw returns the existing picture whose size is nearest.
    const auto& nearest =
        Sprite::Find("icon:trophy")->Draw({300, 300}, /*scale=*/1, /*greyscale=*/false, /*exactly=*/false);
    // Size is in units, so the object's scale doesn't change it.
    EXPECT_EQ(nearest.Size.X, 300) << "the large image doesn't show the picture of the small one";
}

TEST_F(CanvasDrawing, PicturesThatDontAllFitIntoMemoryAreShownCoarser) {
    // Each size needs a picture of its own. All of them fit into the canvas's texture only if they are drawn coarser.
    constexpr int LargePictures = 30;
    for (int i = 0; i < LargePictures; ++i) {
        Object& object = Object::Create("Large", _root);
        // Widths from 900 to 929 make 30 different sizes, about 24.7 million square units
        // together.
        object.Add<Rect>().Size = {900.0f + static_cast<float>(i), 900};
        object.Add<Image>().Sprite = "icon:trophy";
    }
    Frames(12);
    EXPECT_EQ(Canvas::LastFrame().Elements, 2 * Items + LargePictures);
    EXPECT_EQ(Canvas::LastFrame().Rebuilt, 0) << "no picture pushes another one out of memory";
}
