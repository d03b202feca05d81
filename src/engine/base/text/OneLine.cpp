/*
 * Flattens a text into one line: runs of blanks and line breaks become one space, while unseen
 * characters, broken bytes and too many accents are dropped. OneLine reads character by character
 * and asks Has about each table. Blanks must be asked before Unseen, because tabs and line breaks
 * stand in both.
 */
#include "engine/base/text/OneLine.h"

#include <algorithm>
#include <iterator>

#include "engine/base/text/Utf8.h"

namespace engine {

// Both ends belong to the range.
struct Span {
    char32_t First, Last;
};

// Ranges of characters, in ascending order.
static constexpr Span Blanks[] = {{0x09, 0x0D},     {0x20, 0x20},     {0x85, 0x85},     {0xA0, 0xA0},
                                  {0x115F, 0x1160}, {0x1680, 0x1680}, {0x2000, 0x200A}, {0x2028, 0x2029},
                                  {0x202F, 0x202F}, {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000},
                                  {0x3164, 0x3164}, {0xFFA0, 0xFFA0}};
static constexpr Span Unseen[] = {
    {0x00, 0x1F},     {0x7F, 0x9F},     {0xAD, 0xAD},     {0x034F, 0x034F},   {0x061C, 0x061C},   {0x17B4, 0x17B5},
    {0x180B, 0x180F}, {0x200B, 0x200F}, {0x202A, 0x202E}, {0x2060, 0x206F},   {0xE000, 0xF8FF},   {0xFE00, 0xFE0F},
    {0xFEFF, 0xFEFF}, {0xFFF0, 0xFFFB}, {0xFFFE, 0xFFFF}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}, {0xF0000, 0x10FFFF}};
static constexpr Span Accents[] = {{0x0300, 0x036F}, {0x0483, 0x0489}, {0x1AB0, 0x1AFF},
                                   {0x1DC0, 0x1DFF}, {0x20D0, 0x20FF}, {0xFE20, 0xFE2F}};
static constexpr int MostAccents = 3;  // on one letter

template <std::size_t Count>
static bool Has(const Span (&spans)[Count], char32_t c) {
    // Finds the first range that ends at or after c, so only its start is left to check. In
    // Blanks, 0x2010 finds 0x2028 to 0x2029 and is refused. This needs sorted ranges.
    const Span* found = std::ranges::lower_bound(spans, c, {}, &Span::Last);
    return found != std::end(spans) && found->First <= c;
}

std::string OneLine(std::string_view text) {
    std::string line;
    int accents = 0;
    bool hasBlank = false;
    while (!text.empty()) {
        char32_t c = 0;
        const std::size_t length = ReadCharacter(text, c);  // 0 at a byte that is no UTF-8
        const std::string_view written = text.substr(0, length);
        // A broken byte has length 0, and without the minimum of 1 the loop would never end.
        text.remove_prefix(std::max<std::size_t>(length, 1));
        if (length > 0 && Has(Blanks, c)) {
            hasBlank = true;
            continue;
        }
        if (length == 0 || Has(Unseen, c)) continue;
        // Skipped blanks and unseen characters don't reset the count.
        accents = Has(Accents, c) ? accents + 1 : 0;
        if (accents > MostAccents) continue;
        // The space waits for the next visible character, so none is left at either end.
        if (hasBlank && !line.empty()) line += ' ';
        hasBlank = false;
        line += written;
    }
    return line;
}

}  // namespace engine
