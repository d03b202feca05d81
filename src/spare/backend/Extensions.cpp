/*
 * Converts between times, bytes, numbers and texts, and joins and splits lists. The number readers
 * all end in Parse, which accepts a text only if it is a number from start to end; ParseReal and
 * ParseWhole clean the text before that, each in its own way. ParseValue picks one of these
 * readers by a type known at run time. Nothing is stored between calls.
 */
#include "spare/backend/Extensions.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <stdexcept>

#include "engine/base/Time.h"
#include "engine/base/text/Codec.h"
#include "engine/base/text/Utf8.h"
#include "protocol/IsoDate.h"

namespace vexa {

double Extensions::Since(double unixSeconds) { return engine::Time::UnixNow() - unixSeconds; }

std::string Extensions::ToZuluTimeString(double unixSeconds) {
    // Rounding down, not towards zero, keeps the fraction positive for times before 1970: -0.25
    // becomes -1 and 0.75, which prints as ".7500000Z".
    const double whole = std::floor(unixSeconds);
    char part[16];
    // The width of 7 keeps leading zeros: 0.0625 gives 625000 and prints as ".0625000Z". Digits
    // beyond the seventh are cut off, not rounded.
    std::snprintf(part, sizeof part, ".%07dZ", static_cast<int>((unixSeconds - whole) * 1e7));
    std::string text = IsoDate::Of(static_cast<std::int64_t>(whole));
    text.pop_back();  // the "Z", which belongs behind the fraction
    return text + part;
}

std::string Extensions::ToHexString(std::string_view bytes) { return engine::HexText(bytes); }

static constexpr const char* NullText = "null bytes";

std::string Extensions::ToString(std::string_view bytes) {
    // A null pointer differs from an empty text here: "" gives an empty result.
    if (!bytes.data()) return NullText;
    std::string text;
    while (!bytes.empty()) {
        char32_t character = 0;
        const std::size_t length = engine::ReadCharacter(bytes, character);
        text += length ? bytes.substr(0, length) : "\xEF\xBF\xBD";  // the sign for an unreadable character
        // A length of 0 means that no character could be read. Skipping one byte then keeps the
        // loop moving, and reading resumes at the next byte: "A", the byte FF and "B" give "A",
        // U+FFFD and "B".
        bytes.remove_prefix(length ? length : 1);
    }
    return text;
}

std::string Extensions::ToString(std::string_view bytes, int offset, int count) {
    if (!bytes.data()) return NullText;
    // An offset behind the end throws std::out_of_range, and so does a negative one, which turns
    // into a huge number. A count that is too large, or -1, reads to the end. If the cut falls
    // inside a character, its separated bytes become U+FFFD.
    return ToString(bytes.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(count)));
}

std::vector<std::byte> Extensions::ToBytes(std::string_view text) {
    const auto* first = reinterpret_cast<const std::byte*>(text.data());
    return {first, first + text.size()};
}

template <class T>
static T Parse(std::string text) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // An empty text or a number too large for T sets the error. "12a" sets none, but reading stops
    // at the "a", so the end must be compared as well. Spaces and a leading plus aren't skipped
    // either.
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("This is no number: " + text);
    return value;
}

// Skips single and double quotes, and reads a comma as a point.
template <class T>
static T ParseReal(std::string_view text) {
    std::string clean(text);
    std::erase_if(clean, [](char letter) { return letter == '"' || letter == '\''; });
    // "1,5" is read as 1.5, and "1,234" as 1.234, not as a thousand. "1,234.5" throws, because it
    // now has two points.
    std::ranges::replace(clean, ',', '.');
    return Parse<T>(std::move(clean));
}

// Skips only double quotes.
template <class T>
static T ParseWhole(std::string_view text) {
    std::string clean(text);
    // A comma stays in the text, so "1,5" throws here instead of losing its fraction.
    std::erase(clean, '"');
    return Parse<T>(std::move(clean));
}

float Extensions::ParseFloat(std::string_view text) { return ParseReal<float>(text); }
double Extensions::ParseDouble(std::string_view text) { return ParseReal<double>(text); }
long double Extensions::ParseDecimal(std::string_view text) { return ParseReal<long double>(text); }
int Extensions::ParseInt(std::string_view text) { return ParseWhole<int>(text); }
long long Extensions::ParseLong(std::string_view text) { return ParseWhole<long long>(text); }

// The result holds exactly the type that was asked for, so std::any_cast must name that same type:
// a float can't be taken out as a double.
std::any Extensions::ParseValue(std::string_view text, const std::type_info& type) {
    if (type == typeid(long double)) return ParseDecimal(text);
    if (type == typeid(double)) return ParseDouble(text);
    if (type == typeid(float)) return ParseFloat(text);
    if (type == typeid(long long)) return ParseLong(text);
    if (type == typeid(int)) return ParseInt(text);
    if (type == typeid(std::string)) return std::string(text);
    throw std::invalid_argument(std::string("parse not implemented for type: ") + type.name());
}

std::string Extensions::Join(const std::vector<std::string>& items, std::string_view delimiter) {
    std::string joined;
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (i > 0) joined += delimiter;
        joined += items[i];
    }
    return joined;
}

// "a,,b" gives "a", "" and "b", or just "a" and "b" without `keepEmpty`. A delimiter at the end
// leaves an empty last part. An empty text gives one empty part, or none without `keepEmpty`.
std::vector<std::string> Extensions::Split(std::string_view text, std::string_view delimiter, bool keepEmpty) {
    std::vector<std::string> parts;
    while (true) {
        // An empty delimiter splits nothing: the whole text is one part.
        const std::size_t end = delimiter.empty() ? std::string_view::npos : text.find(delimiter);
        const std::string_view part = text.substr(0, end);
        if (keepEmpty || !part.empty()) parts.emplace_back(part);
        const bool isLast = end == std::string_view::npos;
        if (isLast) return parts;
        text.remove_prefix(end + delimiter.size());
    }
}

}  // namespace vexa
