#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Characters of every script, in UTF-8 texts.
namespace engine {

// Bytes that are no UTF-8 are left out.
std::u32string Characters(std::string_view text);
std::string Utf8(std::u32string_view characters);

bool IsLetter(char32_t c);
bool IsDecimalDigit(char32_t c);
// An accent or a vowel that is written onto the letter before it.
bool IsMark(char32_t c);
// A letter, a digit, a combining mark or a connector such as '_'.
bool IsWordCharacter(char32_t c);
std::string LowerCase(std::string_view text);
// The length by which names and the like are limited: rare characters, such as emoji, count as two.
std::size_t Utf16Length(std::string_view text);

}  // namespace engine
