#pragma once

#include <cstddef>
#include <string_view>

// Characters of texts in UTF-8.
namespace engine {

// How many bytes the character at the beginning takes; 0 when none begins there. The text isn't empty.
std::size_t ReadCharacter(std::string_view text, char32_t& character);

// The byte belongs to a character that begins before it.
inline bool ContinuesCharacter(char byte) { return (byte & 0xC0) == 0x80; }

std::size_t CountCharacters(std::string_view text);
// The beginning of a text, without cutting through a character.
std::string_view FirstCharacters(std::string_view text, std::size_t count);

}  // namespace engine
