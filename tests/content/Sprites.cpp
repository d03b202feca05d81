/*
 * Checks that the sprites in the content folder can be found and drawn, and that templates refer
 * to sprites and texts that exist. The fixture turns each logged line into a failure, so a lookup
 * or a drawing that merely logs a complaint also fails the test. Those failures begin with _place,
 * which has to be set before the step that may log.
 */
#include "engine/ui/Sprite.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Palette.h"
#include "engine/ui/Drawing.h"

namespace engine {
namespace {

// A test fails when anything is logged while it runs.
class Sprites : public testing::Test {
protected:
    Sprites() {
        _before = SetLogListener([this](LogLevel, std::string_view line) { ADD_FAILURE() << _place << ": " << line; });
    }
    // The listener holds a pointer to this fixture, so the former one must be back before the
    // fixture is gone.
    ~Sprites() override { SetLogListener(_before); }

    // Goes through lists and fields at any depth and looks up the values of three field names. An
    // empty Sprite or Term counts as not set, but LocalizationTerm has no such exception: an empty
    // one is looked up as "Tutorial/".
    void CheckNames(const Json& json) {
        for (const Json& item : json.Items()) CheckNames(item);
        for (const auto& [name, value] : json.Fields()) {
            const std::string& text = value.AsString();
            if (name == "Sprite" && !text.empty()) {
                const Sprite* sprite = Sprite::Find(text);
                EXPECT_TRUE(sprite) << _place << ":" << value.Line << ": " << text;
                // An icon that the font lacks is logged once it is drawn.
                if (sprite && text.starts_with("icon:")) DrawSprite(*sprite, {24, 24}, 1, /*greyscale=*/false);
            }
            if (name == "Term" && !text.empty())
                EXPECT_TRUE(Localization::Find(text)) << _place << ":" << value.Line << ": there is no text " << text;
            if (name == "LocalizationTerm")
                EXPECT_TRUE(Localization::Find("Tutorial/" + text))
                    << _place << ":" << value.Line << ": there is no text Tutorial/" << text;
            CheckNames(value);
        }
    }

    std::string _place;
    LogListener _before;
};

TEST_F(Sprites, AllCanBeDrawn) {
    for (const std::string& file : Files::List("sprites")) {
        if (file.ends_with("/inline")) continue;  // numbers of the pictures in texts
        const Json all = Files::ReadJson(Files::Content() / (file + ".json"));
        for (const auto& [name, json] : all.Fields()) {
            // Set before the search, so that a line logged by Find already names this sprite.
            _place = file + "/" + name;
            const Sprite* sprite = Sprite::Find(name);
            ASSERT_TRUE(sprite);
            ASSERT_FALSE(sprite->Layers.empty()) << _place;
            const Drawing drawing = DrawSprite(*sprite, sprite->Size, /*scale=*/0.5f, /*greyscale=*/false);
            const std::uint32_t* pixels = drawing.Pixels();
            // Rows are counted by their length in memory, so the count covers the whole buffer.
            // One pixel other than 0 is enough to show that something was drawn.
            const int count = drawing.RowLength() * drawing.Height();
            EXPECT_TRUE(std::any_of(pixels, pixels + count, [](std::uint32_t pixel) { return pixel != 0; })) << _place;
        }
    }
}

TEST_F(Sprites, TemplatesNameOnlySpritesAndTextsThatExist) {
    for (const char* folder : {"scenes", "popups", "widgets", "skins", "items", "trackeditor"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content() / folder)) {
            if (entry.path().extension() != ".json") continue;
            _place = entry.path().filename().string();
            CheckNames(Files::ReadJson(entry.path()));
        }
}

TEST_F(Sprites, TheEndOfANameIsTheSpritesColour) {
    const Sprite* bottle = Sprite::Find("part-bottle-red");
    ASSERT_TRUE(bottle);
    // The ending "red" must give the first layer the palette's red, and "green" must give it
    // another colour.
    EXPECT_EQ(bottle->Layers.front().Fill, Palette::Get("red"));
    EXPECT_NE(Sprite::Find("part-bottle-green")->Layers.front().Fill, bottle->Layers.front().Fill);
}

TEST_F(Sprites, PicturesInTextsExist) {
    // All numbers by which texts may show a picture, as in <sprite=4>.
    for (const int number : {0, 1, 2, 4, 5, 6, 10, 11, 20, 22, 23, 24, 25, 26, 29, 30, 33})
        EXPECT_TRUE(Sprite::Inline(number)) << number;
}

}  // namespace
}  // namespace engine
