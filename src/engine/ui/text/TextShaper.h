#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/text/RichText.h"

struct _cairo_font_face;

namespace engine {

// A letter or an inline sprite that is to be drawn. All places and sizes here and in TextPlace are in units of the
// canvas. They count from the upper left corner of the TextBlock, with y pointing down.
struct TextLetter {
    int Character = 0;  // its place in TextBlock::Characters
    int Line = 0;
    _cairo_font_face* Face = nullptr;
    unsigned Index = 0;  // the letter's number in its face
    int Sprite = -1;     // the number with which Sprite::Inline finds an inline sprite; -1 for a letter
    Vector2 Origin;      // on the baseline
    float Size = 0;
    std::optional<engine::Color> Color;  // empty: the text's own
};

// The place of one character of the text. Spaces have one, too, although nothing is drawn there.
struct TextPlace {
    char32_t Code = 0;
    int Line = 0;
    float Left = 0, Width = 0;
    float Baseline = 0, Ascent = 0, Descent = 0;
    bool IsVisible = false;
};

// A text broken into lines.
struct TextBlock {
    std::vector<TextLetter> Letters;
    std::vector<TextPlace> Characters;
    std::vector<float> LineWidths;
    Vector2 Size;
};

struct TextStyle {
    float Size = 24;
    float LineSpacing = 1;  // a factor on the usual distance between two lines
    // The room for the text, in units of the canvas. When Width is negative, a line may have any length. Height only
    // counts when Wraps and Ellipsis are both true.
    float Width = -1;
    float Height = -1;
    // What becomes of a line that is longer than Width:
    // - With Wraps alone, the text goes on in the next line.
    // - With Ellipsis alone, the line is cut off and ends with "...".
    // - With both, the text goes on in new lines until Height is used up. The last line is cut off and ends with "...".
    // - With neither, the line stays as long as it is.
    bool Wraps = true;
    bool Ellipsis = false;
    bool KeepsWords = false;  // a single word that is wider than Width isn't broken
};

// Replaces damaged UTF-8, which may come from other players, by visible replacement characters. An undamaged `text` is
// returned as it is. For a damaged one, the repaired text is written into `repaired`, and that is returned.
std::string_view RepairText(std::string_view text, std::string& repaired);
// Lays out the text and writes the result into `block`, in place of what was there before.
void ShapeText(const RichText& text, const TextStyle& style, TextBlock& block);

}  // namespace engine
