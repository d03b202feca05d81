#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Graphic.h"

namespace engine {

enum class TextAlign : std::uint8_t { Left, Center, Right };
std::span<const std::string_view> NamesOf(TextAlign);
enum class TextVertical : std::uint8_t { Top, Middle, Bottom };
std::span<const std::string_view> NamesOf(TextVertical);
enum class TextOverflow : std::uint8_t { Show, Ellipsis, Clip };
std::span<const std::string_view> NamesOf(TextOverflow);

// A character as it was laid out. Places are canvas units from the pivot, y up.
struct TextCharacter {
    char32_t Code = 0;
    bool IsVisible = false;  // false for spaces, line breaks and what was cut off
    Rectangle Box;
    float Baseline = 0;   // y of the line on which the letters stand
    float Ascender = 0;   // y of the box's top
    float Descender = 0;  // y of the box's bottom
    int Line = 0;
};

// The four corners of a drawn character (lower left, upper left, upper right, lower right) and what its colour is
// multiplied by.
struct TextQuad {
    std::array<Vector2, 4> Corners;
    Color Tint;
};

struct PaintedQuad;
struct TextBlock;

// A piece of writing with tags:
//     <size=30> <size=+4> <size=80%>   </size>     <color=#RRGGBB> or #RRGGBBAA   </color>
//     <b>   </b>     <br>     <align=left>     <sprite=4>   (numbers from content/sprites/inline.json)
// Anything else in angle brackets is shown as it stands.
class Text : public Graphic {
public:
    std::string Value;
    // The name of a text in Localization. Value then becomes that text, in the player's language. When other code sets
    // Value after that, Term is cleared.
    std::string Term;
    float FontSize = 24;
    bool Bold = false;
    TextAlign Align = TextAlign::Center;
    TextVertical Vertical = TextVertical::Middle;
    bool Wrap = true;
    TextOverflow Overflow = TextOverflow::Show;
    // Shrinks the writing until it fits, but not below MinFontSize.
    bool AutoSize = false;
    float MinFontSize = 12;
    float LineSpacing = 1.0f;
    // When true, tags aren't read, but shown like any other text.
    bool Plain = false;
    // How many characters show, for text that types itself; all when negative.
    int VisibleCharacters = -1;
    // A line around the letters; none at 0.
    float OutlineWidth = 0;
    Color OutlineTint{0, 0, 0, 1};
    // A second, darker writing behind, moved by this much; none at 0, 0.
    Vector2 ShadowOffset;
    Color ShadowTint{0, 0, 0, 0.35f};

    Text();
    ~Text() override;

    // A player's text, made safe to stand between tags.
    static std::string Escape(std::string_view text);
    // As Escape, and turns line breaks into spaces: for names and other texts of one line.
    static std::string EscapeLine(std::string_view text);

    Vector2 PreferredSize() override;
    float PreferredHeight(float width) override;
    bool FollowsContent() const override { return true; }
    std::size_t ContentKey() override;

    // How many characters are laid out now. Spaces and inline sprites are counted, too.
    int CharacterCount() { return static_cast<int>(Characters().size()); }
    const std::vector<TextCharacter>& Characters();
    // The quads of the characters, one for each, for an effect that moves or tints them. Its changes show from the next
    // drawing on, until the text is laid out again or ResetQuads is called.
    std::vector<TextQuad>& EditQuads();
    void ResetQuads();

    void OnCreated() override;

    static void Describe(auto& type) {
        Graphic::Describe(type);
        type.Field("Value", &Text::Value);
        type.Field("Term", &Text::Term);
        type.Field("FontSize", &Text::FontSize);
        type.Field("Bold", &Text::Bold);
        type.Field("Align", &Text::Align);
        type.Field("Vertical", &Text::Vertical);
        type.Field("Wrap", &Text::Wrap);
        type.Field("Overflow", &Text::Overflow);
        type.Field("AutoSize", &Text::AutoSize);
        type.Field("MinFontSize", &Text::MinFontSize);
        type.Field("LineSpacing", &Text::LineSpacing);
        type.Field("Plain", &Text::Plain);
        type.Field("VisibleCharacters", &Text::VisibleCharacters);
        type.Field("OutlineWidth", &Text::OutlineWidth);
        type.Field("OutlineTint", &Text::OutlineTint);
        type.Field("ShadowOffset", &Text::ShadowOffset);
        type.Field("ShadowTint", &Text::ShadowTint);
    }

protected:
    void Paint(Painter& painter, Vector2 size) override;
    bool TakeChanged() override;

private:
    // Puts the translation of Term into Value. A Value that was set by hand stays, and clears Term.
    void FollowTerm();
    // Reads the tags, when Value or a setting has changed.
    void Read();
    // Breaks the text into lines that fit into `size`. Does nothing when neither `size` nor the text has changed.
    void LayOut(Vector2 size);
    // Fills `lines` with the text, in letters `shrink` times as large as FontSize says. A negative side of `room` sets
    // no limit.
    void BreakLines(Vector2 room, float shrink, TextBlock& lines) const;
    // Makes the letters smaller until the lines fit. Returns their size as a share of FontSize.
    float ShrinkToFit();
    // The point from which the letters of a line are placed, seen from the pivot. X is the left end of this line. Y is
    // the top of the whole text, because each letter is placed by its distance from there, whatever its line.
    Vector2 StartOfLine(int line) const;
    // Paints all letters once. With a `tint`, all letters get that colour: this paints the shadow or the outline, which
    // lies behind the text. Without a `tint`, the letters get their own colours.
    void PaintLetters(Painter& painter, Vector2 offset, float outline, const Color* tint);
    // Moves and tints a painted character as an effect has asked for it.
    void ApplyEdit(PaintedQuad& quad, int character) const;

    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace engine
