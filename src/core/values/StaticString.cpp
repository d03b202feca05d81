#include "core/values/StaticString.h"

#include <charconv>
#include <cmath>
#include <string_view>

// Each number has a fixed width, so that a display doesn't move while it counts. A shorter number gets blanks or zeros
// in front. Zero itself is all zeros, as "000". A number that is too long loses its last digits.
namespace vexa {

void StaticString::Append(int value, int width, char filling) {
    auto room = static_cast<std::size_t>(width);
    if (value == 0) {
        _text.append(room, '0');
        return;
    }
    char written[16];
    std::string_view number(written, std::to_chars(written, written + sizeof written, value).ptr);
    // The sign stands before zeros, as in "-05", but behind blanks, as in " -5".
    if (value < 0 && filling == '0') {
        _text += '-';
        number.remove_prefix(1);
        --room;
    }
    number = number.substr(0, room);
    _text.append(room - number.size(), filling);
    _text.append(number);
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
    // `millisecondDigits` is 3, or 0 for none. With 2 digits, 62 milliseconds would look like 620.
    Append(static_cast<int>(std::fmod(static_cast<double>(value) * 1000, 1000)), millisecondDigits, '0');
    _text += ' ';  // makes a lap time ten characters long, as its displays expect
}

}  // namespace vexa
