#include "app/Proofreader.h"

#include <gtest/gtest.h>

#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace vexa {
namespace {

class ProofreaderTest : public testing::Test {
protected:
    ProofreaderTest() : _canvas(Object::Create("Canvas")), _reader(Proofreader::Begin()) { _canvas.Add<Canvas>(); }
    ~ProofreaderTest() override {
        _reader.Owner().DestroyNow();
        World::Instance().Clear();
    }

    Object& Place(const char* name, Vector2 at, Vector2 size) {
        Object& object = Object::Create(name, &_canvas);
        auto& rect = object.Add<Rect>();
        rect.Position = at;
        rect.Size = size;
        return object;
    }

    Text& Write(const char* name, const char* value, Vector2 at, float width = 300) {
        Text& text = Place(name, at, {width, 60}).Add<Text>();
        text.Value = value;
        return text;
    }

    // What it says, without window and text.
    std::string Found() {
        _reader.Look();
        std::string found;
        for (const std::string& fault : _reader.Faults()) found += fault.substr(0, fault.find(", at")) + '\n';
        return found;
    }

    Object& _canvas;
    Proofreader& _reader;
};

TEST_F(ProofreaderTest, SaysNothingOfWhatCanBeRead) {
    Write("A", "Two words", {-200, 0});
    Write("B", "and\ntwo lines", {200, 0});
    Write("C", "below", {-200, -40});
    EXPECT_EQ(Found(), "");
}

TEST_F(ProofreaderTest, FindsTextsThatDontFit) {
    Text& cut = Write("A", "Much too long for this", {0, 200}, 120);
    cut.Wrap = false;
    cut.Overflow = TextOverflow::Ellipsis;
    Text& small = Write("B", "Much too long for this", {0, 100}, 100);
    small.Wrap = false;
    small.AutoSize = true;
    small.MinFontSize = 5;
    Write("C", "Donaudampfschifffahrt", {0, 0}, 120);
    Write("D", "Outside", {630, -100});
    EXPECT_EQ(Found(),
              "Canvas/A is cut\nCanvas/B is too small\nCanvas/C is broken inside a word\nCanvas/D runs out of sight\n");
}

TEST_F(ProofreaderTest, FindsTextsThatTouch) {
    Write("A", "Ten letters", {-60, 100});
    Write("B", "and others", {60, 100});
    Object& button = Place("Button", {0, -100}, {100, 60});
    button.Add<Image>();
    button.Add<Button>();
    Write("C", "Across", {60, -100});
    EXPECT_EQ(Found(), "Canvas/A touches Canvas/B\nCanvas/C touches Canvas/Button\n");
}

TEST_F(ProofreaderTest, DoesntReadWhatAPopupCovers) {
    Write("A", "Ten letters", {-60, 100});
    Write("B", "and others", {60, 100});
    Place("Veil", {}, {1280, 720}).Add<Image>().Tint = {0, 0, 0, 0.6f};
    Write("C", "Are you sure?", {0, 100});
    EXPECT_EQ(Found(), "");
}

}  // namespace
}  // namespace vexa
