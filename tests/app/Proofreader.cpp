/*
 * Checks which layout faults the proofreader reports for texts on a canvas, and then uses it on
 * real popups. The fixture's tests place a few objects, let the reader look once and compare its
 * faults as one string, so their order counts too. The last test shows each trouble text in every
 * language, at each of the proofreader's window sizes, and expects no fault.
 */
#include "app/Proofreader.h"

#include <gtest/gtest.h>

#include "core/popups/PopUpManager.h"
#include "core/popups/PopupNotification.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Template.h"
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

    // The faults that the proofreader finds. Each line names the object and the fault, but not the place and the text.
    std::string Found() {
        _reader.ReadNow();
        std::string found;
        // Cuts a fault off before its ", at"; one without these letters stays whole. No faults
        // give an empty string.
        for (const std::string& fault : _reader.Faults()) found += fault.substr(0, fault.find(", at")) + '\n';
        return found;
    }

    Object& _canvas;
    Proofreader& _reader;
};

TEST_F(ProofreaderTest, FindsNoFaultInTextsThatCanBeRead) {
    Write("A", "Two words", {-200, 0});
    Write("B", "and\ntwo lines", {200, 0});
    // C's box is 60 high and lies only 40 away from A's, so the two overlap by 20. Overlapping
    // boxes alone are no fault.
    Write("C", "below", {-200, -40});
    EXPECT_EQ(Found(), "");
}

TEST_F(ProofreaderTest, FindsTextsThatDontFit) {
    Text& cut = Write("A", "Much too long for this", {0, 200}, 120);
    cut.Wrap = false;
    cut.Overflow = TextOverflow::Ellipsis;
    // Without wrapping, this text can only shrink, and the low minimum lets it shrink until it is
    // hard to read instead of being cut.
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
    // The pair A and B is reported once, under the text that was written first.
    EXPECT_EQ(Found(), "Canvas/A touches Canvas/B\nCanvas/C touches Canvas/Button\n");
}

// The first two texts touch, but lie behind a veil.
TEST_F(ProofreaderTest, DoesntReadWhatAPopupCovers) {
    Write("A", "Ten letters", {-60, 100});
    Write("B", "and others", {60, 100});
    // Though it is partly transparent, the veil counts as a cover. It hides A and B because it is
    // placed after them, while C comes later and stays in front.
    Place("Veil", {}, {1280, 720}).Add<Image>().Tint = {0, 0, 0, 0.6f};
    Write("C", "Are you sure?", {0, 100});
    EXPECT_EQ(Found(), "");
}

std::vector<std::string> FaultsOfPopup(const std::string& title, const std::string& message) {
    PopupNotificationContent content;
    content.Title = title;
    content.Message = message;
    EXPECT_TRUE(ShowPopupNotification(std::move(content)));
    Proofreader& reader = Proofreader::Begin();
    for (const Vector2 size : Proofreader::Sizes) {
        Window::Resize(static_cast<int>(size.X), static_cast<int>(size.Y));
        // 40 frames of 0.02 s give the popup 0.8 s to settle at each size. The faults are fetched
        // only after the last size, so the reader has to gather them until then.
        for (int frame = 0; frame < 40; ++frame) World::Instance().Frame(0.02f);
        reader.ReadNow();
    }
    PopUpManager::Instance()->ActivePopup()->Deactivate();
    const std::vector<std::string> faults = reader.Faults();
    reader.Owner().DestroyNow();
    return faults;
}

// These texts appear only when something goes wrong, so nobody would notice one that doesn't fit.
TEST(TextsOfTrouble, FitIntoTheirPopup) {
    // The English file only supplies the terms; the texts shown come from the current language.
    const Json english = Files::ReadJson(Files::Content() / "texts/en/backend.json");
    Instantiate("widgets/popups");
    for (const auto& [code, language] : Localization::Languages()) {
        Localization::SetLanguage(code);
        for (const auto& [term, text] : english.Fields()) {
            constexpr std::string_view ending = " Description";
            if (!term.ends_with(ending)) continue;
            const std::string name = term.substr(0, term.size() - ending.size());
            const std::string title = Localization::Find(name + " Title").value_or("");
            // Some of the texts name a folder or a file.
            constexpr const char* path = "/home/ada/.local/share/skidmoor";
            const std::string message = Localization::Translate(term, path);
            EXPECT_EQ(FaultsOfPopup(title, message), std::vector<std::string>{}) << language << ": " << term;
        }
    }
    Localization::SetLanguage("en");
    // Shows that the check above can fail: if this title passed, empty fault lists would prove
    // nothing.
    EXPECT_FALSE(FaultsOfPopup(std::string(90, 'w'), "").empty()) << "a title that can't fit is a fault";
    World::Instance().Clear();
}

}  // namespace
}  // namespace vexa
