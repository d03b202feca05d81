#include "core/values/StaticString.h"

#include <charconv>
#include <cmath>
#include <string_view>

namespace vexa {

void StaticString::Append(int value, int width, char filling) {
    const auto columns = static_cast<std::size_t>(width);
    if (value == 0) {  // fills the whole width, also where blanks would
        _text.append(columns, '0');
        return;
    }
    char written[16];
    const std::string_view number(written, std::to_chars(written, written + sizeof written, value).ptr);
    // Zeros stand behind the sign, blanks before it. A number that is too long loses its last digits.
    const std::string_view sign = value < 0 && filling == '0' ? "-" : "";
    const std::string_view digits = number.substr(sign.size(), columns - sign.size());
    _text.append(sign);
    _text.append(columns - sign.size() - digits.size(), filling);
    _text.append(digits);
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
