#pragma once

#include <cstddef>
#include <string_view>

// Characters of texts in UTF-8.
namespace engine {

// Reads the first character of a text that isn't empty. Returns its length in bytes; 0 when the text begins with no
// whole character.
std::size_t ReadCharacter(std::string_view text, char32_t& character);

// The byte belongs to a character that begins before it.
inline bool ContinuesCharacter(char byte) { return (byte & 0xC0) == 0x80; }

std::size_t CountCharacters(std::string_view text);
// The first `count` characters, not bytes; all of a shorter text.
std::string_view FirstCharacters(std::string_view text, std::size_t count);

}  // namespace engine
