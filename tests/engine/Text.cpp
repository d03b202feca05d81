/*
 * Checks the path from a string with tags to placed characters: first the tag reader alone, then a
 * label on a canvas, and last the cleanup of text for a single line. The label tests change fields
 * such as Value, Wrap or Align and then ask for Characters(), which gives the layout that fits the
 * fields at that moment. Places are counted from the label's middle, so its edges lie at -200 and
 * 200.
 */
#include "engine/ui/text/Text.h"

#include <gtest/gtest.h>

#include <tuple>

#include "engine/base/text/OneLine.h"
#include "engine/scene/World.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/RichText.h"

using namespace engine;

class TextTest : public testing::Test {
protected:
    TextTest() {
        Object& root = Object::Create("Canvas");
        root.Add<Canvas>();
        Object& object = Object::Create("Label", &root);
        object.Add<Rect>().Size = {400, 100};
        _text = &object.Add<Text>();
    }
    // The world outlasts a single test, so the label's objects must go before the next one builds
    // its own. _text points to nothing after this.
    ~TextTest() override { World::Instance().Clear(); }
    // Asking for the characters brings the layout up to date. Tests call this when they need what
    // a layout changes, such as Value and Term, and not the characters themselves.
    void LayOut() { _text->Characters(); }

    Text* _text;
};

// The base size of 20 turns sizes into easy factors: "+10" gives 30 / 20 = 1.5.
static RichText Read(std::string_view text) {
    RichText result;
    ReadTags(text, /*fontSize=*/20, /*bold=*/false, result);
    return result;
}

TEST(RichText, OnlyLargeBoldWordsAreTitles) {
    // The second and third rows each change one thing about the first, the size or the weight. The
    // others show that a large bold text also needs a letter at its start, which may lie outside
    // ASCII, and that a figure in the word rules a title out.
    const std::tuple<const char*, float, bool, bool> cases[] = {
        {"Race!", 40, true, true},       {"Race!", 20, true, false}, {"Race!", 40, false, false},
        {"\u00dcber", 40, true, true},   {"1,235", 40, true, false}, {"x20", 40, true, false},
        {"9<sprite=2>", 40, true, false}};
    for (const auto& [words, size, bold, isTitle] : cases) {
        RichText text;
        ReadTags(words, size, bold, text);
        EXPECT_EQ(text.Spans.front().Title, isTitle) << words << size;
    }
}

TEST(RichText, TagsStyleWhatStandsBetweenThem) {
    const RichText text = Read("a<size=+10>b<color=#FF0000>c</size>d</color><b>e</b><sprite=2>");
    // The last three bytes are U+FFFC, the character that stands for an object. A sprite thus
    // takes up one character of the plain text.
    EXPECT_EQ(text.Plain, "abcde\xEF\xBF\xBC");
    // A new span begins wherever the style changes: a, b (larger), c (larger and red), d (red), e
    // (bold) and the sprite.
    ASSERT_EQ(text.Spans.size(), 6u);
    EXPECT_FLOAT_EQ(text.Spans[1].Size, 1.5f);
    EXPECT_FLOAT_EQ(text.Spans[2].Size, 1.5f);
    EXPECT_TRUE(text.Spans[2].Color);
    EXPECT_FLOAT_EQ(text.Spans[3].Size, 1);
    EXPECT_TRUE(text.Spans[3].Color) << "the colour outlives the size that was opened before it";
    EXPECT_TRUE(text.Spans[4].Bold);
    EXPECT_FALSE(text.Spans[4].Color);
    EXPECT_EQ(text.Spans[5].Sprite, 2);
}

TEST(RichText, WhatIsNoTagStaysText) {
    // Each of these looks a little like a tag or an entity. The last would even be well formed,
    // but 20 - 90 leaves no usable size.
    for (const std::string text : {"1 < 2 > 0", "<3", "<nothing>", "<size=x>", "a & b", "<color=#12>", "<size=-90>"})
        EXPECT_EQ(Read(text).Plain, text);
    // This holds real tags and also text that is already escaped. "&lt;" must come back as those
    // four characters and not as "<", so Escape has to treat the "&" too.
    const std::string nasty = "<size=500>&lt;<sprite=1>&amp;";
    EXPECT_EQ(Read("<b>" + Text::Escape(nasty) + "</b>").Plain, nasty);
}

TEST_F(TextTest, TheTimesSignIsAsWideAfterAFigureAsAfterALetter) {
    const auto widthOfSign = [this](const char* text) {
        _text->Value = text;
        // Character 3 is the "x" in both texts. They differ only in the character before the
        // space.
        return _text->Characters()[3].Box.Width;
    };
    EXPECT_FLOAT_EQ(widthOfSign("G5 x50"), widthOfSign("GT x50"));
}

TEST_F(TextTest, CharactersHaveTheirPlace) {
    _text->Value = "A b";
    const std::vector<TextCharacter>& all = _text->Characters();
    ASSERT_EQ(_text->CharacterCount(), 3);
    EXPECT_TRUE(all[0].IsVisible);
    EXPECT_FALSE(all[1].IsVisible);
    EXPECT_LT(all[0].Box.X + all[0].Box.Width, all[2].Box.X + 0.01f);
    EXPECT_LT(all[0].Descender, all[0].Baseline);
    // Y grows upwards, so the descender has the smallest value.
    EXPECT_LT(all[0].Baseline, all[0].Ascender);
    EXPECT_NEAR(all[0].Box.X, -(all[2].Box.X + all[2].Box.Width), 0.1f) << "centred about the pivot";

    std::vector<TextQuad>& quads = _text->EditQuads();
    // The space has a quad as well, so quads and characters share their indices.
    ASSERT_EQ(quads.size(), 3u);
    for (Vector2& corner : quads[0].Corners) corner.Y += 10;
    // A second call to EditQuads returns the quads as the first caller left them. Only ResetQuads
    // brings back the places of the layout.
    EXPECT_FLOAT_EQ(_text->EditQuads()[0].Corners[0].Y, all[0].Box.Y + 10) << "effects build on each other";
    _text->ResetQuads();
    EXPECT_FLOAT_EQ(_text->EditQuads()[0].Corners[0].Y, all[0].Box.Y);
}

TEST_F(TextTest, LinesBreakAndShrinkToFit) {
    _text->Value = "Several words that need more than one line of this width";
    LayOut();
    const float oneLine = _text->PreferredSize().Y;
    EXPECT_GT(_text->PreferredHeight(200), oneLine * 2);
    EXPECT_GT(_text->Characters().back().Line, 0);
    _text->Wrap = false;
    EXPECT_EQ(_text->Characters().back().Line, 0);
    constexpr float rightEdge = 400 / 2;  // counted from the label's middle
    EXPECT_GT(_text->Characters().back().Box.X, rightEdge);
    _text->AutoSize = true;
    EXPECT_LE(_text->Characters().back().Box.X, rightEdge);
}

TEST_F(TextTest, MeasuringATextFirstDoesntMoveItsLetters) {
    const auto places = [this](const char* words, bool measuresFirst) {
        // Emptying the text and laying it out first makes both runs start alike. Otherwise the
        // second run could find the layout of the first, and the comparison would prove nothing.
        _text->Value.clear();
        LayOut();
        _text->Value = words;
        if (measuresFirst) _text->PreferredSize();
        std::vector<std::tuple<float, float, float, int, bool>> found;
        for (const TextCharacter& character : _text->Characters())
            found.emplace_back(character.Box.X, character.Box.Width, character.Baseline, character.Line,
                               character.IsVisible);
        return found;
    };
    // The texts cover a space before a line break, a change of size within a line, letters that
    // run from right to left, and a text too long for one line. With two overflows, two wraps and
    // two heights, each is compared in eight settings.
    for (const char* words : {"Short", "Two lines \nof <size=+9>words</size>", "\u05d3\u05d5\u05d3 \nab",
                              "Several words that need more than one line of this width"})
        for (const TextOverflow overflow : {TextOverflow::Show, TextOverflow::Ellipsis})
            for (const bool wraps : {false, true})
                for (const float height : {20.0f, 100.0f}) {
                    _text->Wrap = wraps;
                    _text->Overflow = overflow;
                    _text->GetRect().Size = {400, height};
                    EXPECT_EQ(places(words, /*measuresFirst=*/true), places(words, /*measuresFirst=*/false))
                        << words << wraps << height;
                }
}

TEST_F(TextTest, NoWordStandsAloneUnderCentredLines) {
    _text->Wrap = true;
    _text->Value = "From here on objectives and league cards pay more";
    // Gives the index of the first character whose baseline differs from that of the first one. If
    // there is just one line, this is the number of characters.
    const auto startOfSecondLine = [this] {
        const std::vector<TextCharacter>& all = _text->Characters();
        int i = 1;
        while (i < static_cast<int>(all.size()) && all[static_cast<std::size_t>(i)].Baseline == all[0].Baseline) ++i;
        return i;
    };
    _text->Align = TextAlign::Center;
    const int centred = startOfSecondLine();
    _text->Align = TextAlign::Left;
    const int filled = startOfSecondLine();
    // Centred lines break earlier than the width demands, which leaves more words for the second
    // line. The next check keeps the first line from becoming too short in turn.
    EXPECT_LT(centred, filled);
    EXPECT_GT(centred, _text->CharacterCount() / 3);
}

TEST_F(TextTest, NamesInAllScriptsStartAtTheLeftEdge) {
    _text->Align = TextAlign::Left;
    _text->Wrap = false;
    _text->Overflow = TextOverflow::Ellipsis;
    for (const char* name : {"Ada", "\u3055\u304f\u3089", "\uac00\ub09f", "\u0e19\u0e31\u0e01", "\u05d3\u05d5\u05d3"}) {
        _text->Value = name;
        float left = 1000;
        for (const TextCharacter& character : _text->Characters()) {
            EXPECT_TRUE(character.IsVisible) << name << ": no font of tools/packages has this letter";
            // In a Hebrew name the first letter stands furthest to the right, so the left edge has
            // to be searched for among all characters.
            left = std::min(left, character.Box.X);
        }
        EXPECT_NEAR(left, -400 / 2, 2) << name;
    }
    // Twenty wide letters without a space offer no place for a break, so only a smaller size can
    // keep them all.
    _text->Value = std::string(20, 'W');
    _text->AutoSize = true;
    LayOut();
    EXPECT_EQ(_text->CharacterCount(), 20);
    EXPECT_TRUE(_text->Characters().back().IsVisible) << "a long name shrinks before it is cut off";
}

TEST_F(TextTest, LinesShrinkBeforeTheLastOnesAreLeftOut) {
    _text->Value = "My wonderful track by the sea";
    // The label is 100 high, less than twice this size, so a text on several lines has to shrink.
    // The last check makes sure that it still wraps and doesn't shrink down to a single line.
    _text->FontSize = 60;
    _text->Overflow = TextOverflow::Ellipsis;
    _text->AutoSize = true;
    LayOut();
    EXPECT_TRUE(_text->Characters().back().IsVisible);
    EXPECT_GT(_text->Characters().back().Line, 0);
}

TEST_F(TextTest, ATermFollowsTheLanguageUntilAValueIsSet) {
    _text->Term = "General/No/Such/Term";
    LayOut();
    EXPECT_EQ(_text->Value, "General/No/Such/Term") << "a term without a text shows itself";
    // A value set by hand wins over the term. Once the next layout has run, the term is empty and
    // can't overwrite the value again.
    _text->Value = "42";
    LayOut();
    EXPECT_EQ(_text->Value, "42");
    EXPECT_TRUE(_text->Term.empty());
}

TEST_F(TextTest, DamagedUtf8IsShownSomehow) {
    // The bytes FF and FE never occur in UTF-8, and E6 begins a sequence of three bytes that "z"
    // can't continue. At least the two sound letters must remain; what stands for the damage is
    // left open.
    _text->Value = "a\xff\xfe\xe6z";
    EXPECT_GE(_text->CharacterCount(), 2);
}

TEST(OneLine, AccentsDontPileUp) {
    // The line break becomes a space, the zero-width space vanishes, and the spaces at both ends
    // are cut off.
    EXPECT_EQ(OneLine("  Ze\u0301\n\u200Bno "), "Ze\u0301 no");
    // A letter keeps at most three accents; the fourth is dropped.
    EXPECT_EQ(OneLine("a\u0301\u0301\u0301\u0301b"), "a\u0301\u0301\u0301b");
    EXPECT_EQ(OneLine("a\u0301\u0301\u200B\u0301\xff\u0301b"), "a\u0301\u0301\u0301b")
        << "invisible characters between accents don't count";
}
