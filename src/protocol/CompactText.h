#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vexa {

// Splits compact texts into their fields and joins them again.
struct CompactText {
    static constexpr char Separator = '|';
    // Two separators in a row have an empty piece between them.
    static std::vector<std::string> Split(std::string_view text, char separator = Separator);
    static std::string Join(const std::vector<std::string>& pieces, char separator = Separator);
    // Nothing for a text that is no number.
    static std::optional<int> ToInt(std::string_view text);
    static std::optional<std::int64_t> ToTime(std::string_view text);  // unix seconds
    static std::optional<double> ToNumber(std::string_view text);
    // The same, but they throw std::invalid_argument for a text that is no number.
    static int Int(std::string_view text);
    static double Number(std::string_view text);
    static std::string Text(double number);
};

}  // namespace vexa
