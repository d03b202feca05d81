#include "engine/base/text/Utf8.h"

#include <algorithm>
#include <cstdint>

namespace engine {

std::size_t ReadCharacter(std::string_view text, char32_t& character) {
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(text[i]); };
    // The first byte tells how many bytes the character has: 0 when none begins with it.
    const std::size_t length = byte(0) < 0x80 ? 1 : byte(0) < 0xC2 ? 0 : byte(0) < 0xE0 ? 2 : byte(0) < 0xF0 ? 3 : 4;
    if (length == 0 || length > text.size() || byte(0) > 0xF4) return 0;
    character = length == 1 ? byte(0) : byte(0) & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        if (!ContinuesCharacter(text[i])) return 0;
        character = character << 6 | (byte(i) & 0x3F);
    }
    // The least character of each length. A smaller one has to be written with fewer bytes.
    static constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    // UTF-16 writes some characters as two halves, which mean nothing in UTF-8.
    const bool isHalf = character >= 0xD800 && character <= 0xDFFF;
    return character < least[length] || character > 0x10FFFF || isHalf ? 0 : length;
}

// A byte with which no character begins counts as one character: a text is always read to its end.
static std::size_t LengthOfFirst(std::string_view text) {
    char32_t character = 0;
    return std::max<std::size_t>(ReadCharacter(text, character), 1);
}

std::size_t CountCharacters(std::string_view text) {
    std::size_t count = 0;
    for (; !text.empty(); ++count) text.remove_prefix(LengthOfFirst(text));
    return count;
}

std::string_view FirstCharacters(std::string_view text, std::size_t count) {
    std::size_t end = 0;
    for (; count > 0 && end < text.size(); --count) end += LengthOfFirst(text.substr(end));
    return text.substr(0, end);
}

}  // namespace engine
