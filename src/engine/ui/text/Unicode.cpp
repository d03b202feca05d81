/*
 * Turns UTF-8 into single code points and back with GLib, and sorts code points into kinds.
 * LowerCase and Utf16Length both read their text through Characters, so damaged bytes are missing
 * from the one's result and don't count in the other's.
 */
#include "engine/ui/text/Unicode.h"

#include <glib.h>

namespace engine {

std::u32string Characters(std::string_view text) {
    std::u32string characters;
    const char* at = text.data();
    const char* const end = at + text.size();
    while (at < end) {
        const gunichar c = g_utf8_get_char_validated(at, end - at);
        const bool isDamaged = c >= 0xFFFFFFFE;  // the library's two answers for bytes that are no whole character
        // Skips a single byte, so that a whole character right after a broken one is still found:
        // the bytes 61 FF 62 give "ab".
        if (isDamaged) {
            ++at;
            continue;
        }
        characters += static_cast<char32_t>(c);
        at = g_utf8_next_char(at);
    }
    return characters;
}

std::string Utf8(std::u32string_view characters) {
    std::string text;
    // GLib writes at most six bytes and no closing zero, so the length it returns is needed.
    char bytes[6];
    for (const char32_t c : characters) text.append(bytes, static_cast<std::size_t>(g_unichar_to_utf8(c, bytes)));
    return text;
}

bool IsLetter(char32_t c) { return g_unichar_isalpha(c); }
bool IsDecimalDigit(char32_t c) { return g_unichar_type(c) == G_UNICODE_DECIMAL_NUMBER; }
bool IsMark(char32_t c) { return g_unichar_ismark(c); }
bool IsWordCharacter(char32_t c) {
    return IsLetter(c) || IsDecimalDigit(c) || IsMark(c) || g_unichar_type(c) == G_UNICODE_CONNECT_PUNCTUATION;
}

std::string LowerCase(std::string_view text) {
    std::u32string characters = Characters(text);
    for (char32_t& c : characters) c = g_unichar_tolower(c);
    return Utf8(characters);
}

std::size_t Utf16Length(std::string_view text) {
    std::size_t length = 0;
    // An "a" and the emoji 0x1F600 give 1 + 2 = 3.
    for (const char32_t c : Characters(text)) length += c > 0xFFFF ? 2 : 1;
    return length;
}

}  // namespace engine
