#include "core/values/StaticString.h"

#include <charconv>
#include <cmath>

namespace vexa {

// Zeros stand behind the sign, blanks before it.
void StaticString::Append(int value, int width, char filling) {
    if (value == 0) {
        _text.append(static_cast<std::size_t>(width), '0');
        return;
    }
    char digits[16];
    const char* first = digits;
    const char* last = std::to_chars(digits, digits + sizeof digits, value).ptr;
    const int length = static_cast<int>(last - first);
    const auto missing = static_cast<std::size_t>(std::max(width - length, 0));
    if (filling == '0' && value < 0) {
        _text += '-';
        ++first;
    }
    _text.append(missing, filling);
    const auto room = static_cast<std::size_t>(std::min(length, width)) - static_cast<std::size_t>(first - digits);
    _text.append(first, std::min(room, static_cast<std::size_t>(last - first)));
}

void StaticString::Set(int value) {
    _text.clear();
    Append(value, _capacity, ' ');
}

void StaticString::SetTime(float value, char minuteChar, char secondsChar, int minuteDigits, int secondsDigits,
                           int millisecondDigits) {
    const auto seconds = static_cast<int>(std::floor(value));
    _text.clear();
    Append(static_cast<int>(std::floor(value / 60)), minuteDigits, '0');
    _text += minuteChar;
    Append(seconds % 60, secondsDigits, '0');
    _text += secondsChar;
    Append(static_cast<int>(std::fmod(static_cast<double>(value) * 1000, 1000)), millisecondDigits, '0');
    _text += ' ';
}

}  // namespace vexa
