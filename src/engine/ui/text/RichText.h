#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// A stretch of text in one style.
struct TextSpan {
    std::size_t Start = 0, End = 0;  // bytes of RichText::Plain
    float Size = 1;                  // relative to the text's own
    bool Bold = false;
    std::optional<engine::Color> Color;  // empty: the text's own
    int Sprite = -1;                     // number of the inline sprite that stands here; -1 when this is ordinary text
    bool Title = false;                  // drawn in the titles' font
};

// A text with its tags taken out.
struct RichText {
    std::string Plain;
    std::vector<TextSpan> Spans;  // cover Plain in order
    std::string Align;            // "left", "center" or "right" for the whole text, when a tag asks for it
};

// Fills `result`, whose memory is used again. `fontSize` and `bold` are how the text looks where no tag changes it.
void ReadTags(std::string_view text, float fontSize, bool bold, RichText& result);
// Makes `Title` true for large bold spans. A text without words, such as a counter, has no titles.
void MarkTitles(float fontSize, RichText& text);

}  // namespace engine
