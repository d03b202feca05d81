#include "protocol/CompactText.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace vexa {

std::vector<std::string> CompactText::Split(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    while (true) {
        const std::size_t end = text.find(separator);
        pieces.emplace_back(text.substr(0, end));
        if (end == std::string_view::npos) return pieces;
        text.remove_prefix(end + 1);
    }
}

std::string CompactText::Join(const std::vector<std::string>& pieces, char separator) {
    std::string text;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (i > 0) text += separator;
        text += pieces[i];
    }
    return text;
}

template <class Whole>
static std::optional<Whole> ToWhole(std::string_view text) {
    Whole number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

std::optional<int> CompactText::ToInt(std::string_view text) { return ToWhole<int>(text); }
std::optional<std::int64_t> CompactText::ToTime(std::string_view text) { return ToWhole<std::int64_t>(text); }

int CompactText::Int(std::string_view text) {
    if (const auto number = ToInt(text)) return *number;
    throw std::invalid_argument("'" + std::string(text) + "' is no whole number");
}

std::optional<double> CompactText::ToNumber(std::string_view text) {
    // Earlier versions wrote numbers as the device's language does.
    std::string withPoint(text);
    std::ranges::replace(withPoint, ',', '.');
    double number = 0;
    const auto [end, error] = std::from_chars(withPoint.data(), withPoint.data() + withPoint.size(), number);
    if (error != std::errc() || end != withPoint.data() + withPoint.size()) return std::nullopt;
    return number;
}

double CompactText::Number(std::string_view text) {
    if (const auto number = ToNumber(text)) return *number;
    throw std::invalid_argument("'" + std::string(text) + "' is no number");
}

std::string CompactText::Text(double number) {
    char text[400];  // without an exponent, some numbers have more than 300 digits
    return {text, std::to_chars(text, text + sizeof text, number, std::chars_format::fixed).ptr};
}

}  // namespace vexa
