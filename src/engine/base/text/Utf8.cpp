#include "engine/base/text/Utf8.h"

#include <algorithm>
#include <cstdint>

namespace engine {

std::size_t ReadCharacter(std::string_view text, char32_t& character) {
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(text[i]); };
    const std::size_t length = byte(0) < 0x80 ? 1 : byte(0) < 0xC2 ? 0 : byte(0) < 0xE0 ? 2 : byte(0) < 0xF0 ? 3 : 4;
    if (length == 0 || length > text.size() || byte(0) > 0xF4) return 0;
    character = length == 1 ? byte(0) : byte(0) & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        if (!ContinuesCharacter(text[i])) return 0;
        character = character << 6 | (byte(i) & 0x3F);
    }
    static constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool isHalf = character >= 0xD800 && character <= 0xDFFF;  // of a character in another writing of Unicode
    return character < least[length] || character > 0x10FFFF || isHalf ? 0 : length;
}

std::size_t CountCharacters(std::string_view text) {
    return static_cast<std::size_t>(std::ranges::count_if(text, [](char byte) { return !ContinuesCharacter(byte); }));
}

std::string_view FirstCharacters(std::string_view text, std::size_t count) {
    std::size_t end = 0;
    for (; end < text.size(); ++end)
        if (!ContinuesCharacter(text[end]) && count-- == 0) break;
    return text.substr(0, end);
}

}  // namespace engine
