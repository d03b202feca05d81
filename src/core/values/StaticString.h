#pragma once

#include <string>

namespace vexa {

// Text that is written anew in each frame without allocating: race timers and the like.
class StaticString {
public:
    // `size` is the width in characters that Set fills.
    explicit StaticString(int size) : _capacity(size), _text(static_cast<std::size_t>(size), ' ') {}

    // Writes the number at the right end of the width, and fills the rest with blanks. Zero is an exception: it fills
    // the whole width, as "000". When the number is too long, its last digits are cut off.
    void Set(int value);
    // Writes a time, given in seconds: 83.456 with ':', '.', 2, 2, 3 becomes "01:23.456 ". The blank at the end makes a
    // lap time ten characters long, as its displays expect.
    void SetTime(float value, char minuteChar, char secondsChar, int minuteDigits, int secondsDigits,
                 int millisecondDigits);
    const std::string& Value() const { return _text; }

private:
    void Append(int value, int width, char filling);

    int _capacity;
    std::string _text;
};

}  // namespace vexa
