#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/text/RichText.h"

struct _cairo_font_face;

namespace engine {

// A drawn letter or inline sprite, placed from the block's upper left corner, y down, in units.
struct TextLetter {
    int Character = 0;  // its place in TextBlock::Characters
    int Line = 0;
    _cairo_font_face* Face = nullptr;
    unsigned Index = 0;  // the letter's number in its face
    int Sprite = -1;     // number of an inline sprite; -1 for a letter
    Vector2 Origin;      // on the baseline
    float Size = 0;
    std::optional<engine::Color> Color;  // empty: the text's own
};

// A character in a block, drawn or not, in the same units.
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
    float LineSpacing = 1;
    float Width = -1;   // units at which lines break; negative: never
    float Height = -1;  // with an ellipsis, the text ends where it no longer fits in
    bool Wraps = true;  // without, Width only tells the ellipsis where to end the line
    bool Ellipsis = false;
    bool KeepsWords = false;  // a word that is too wide isn't broken
};

// Damaged UTF-8, as it may come from other players, becomes visible replacement characters. Returns the text itself
// when it is whole; otherwise `repaired`, which holds the new one.
std::string_view RepairText(std::string_view text, std::string& repaired);
// Fills `block`, whose memory is used again.
void ShapeText(const RichText& text, const TextStyle& style, TextBlock& block);

}  // namespace engine
