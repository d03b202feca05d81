/*
 * Stores strings and numbers as text in a record's list, each under a key. The int and float
 * versions only convert, then go through the string versions, so the search and the missing-key
 * case are handled in one place. Reading and setting both use the first match from the front; a
 * later duplicate keeps its old value.
 */
#include "core/values/DataProperty.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace vexa {

template <class T>
static T Parse(std::string_view text) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be one number: read as an int, "1.5" stops at the point and throws, as
    // do an empty text and a value out of range.
    if (error != std::errc{} || end != text.data() + text.size())
        throw std::invalid_argument("\"" + std::string(text) + "\" is not a number");
    return value;
}

static std::string Write(float value) {
    char text[64];
    constexpr int digits = 7;  // so that rounding errors vanish: 1.0000001 is written as 1
    // to_chars writes no closing zero, so its end pointer bounds the string. 12345678 becomes
    // "1.234568e+07", which Parse<float> reads as 12345680.
    return {text, std::to_chars(text, text + sizeof text, value, std::chars_format::general, digits).ptr};
}

std::string GetProperty(const IHasDataProperties& dataObject, std::string_view key, std::string_view defaultVal) {
    // Data() isn't const, though reading the list changes nothing.
    const auto& data = const_cast<IHasDataProperties&>(dataObject).Data();
    const auto found = std::ranges::find(data, key, &DataProperty::Key);
    return found == data.end() ? std::string(defaultVal) : found->Val;
}

int GetProperty(const IHasDataProperties& dataObject, std::string_view key, int defaultVal) {
    return Parse<int>(GetProperty(dataObject, key, std::to_string(defaultVal)));
}

float GetProperty(const IHasDataProperties& dataObject, std::string_view key, float defaultVal) {
    // The default takes the same trip through text, so it also comes back rounded to seven digits.
    return Parse<float>(GetProperty(dataObject, key, Write(defaultVal)));
}

void SetProperty(IHasDataProperties& dataObject, std::string_view key, std::string_view newVal) {
    auto& data = dataObject.Data();
    const auto found = std::ranges::find(data, key, &DataProperty::Key);
    if (found == data.end())
        data.push_back({std::string(key), std::string(newVal)});
    else
        found->Val = newVal;
}

void SetProperty(IHasDataProperties& dataObject, std::string_view key, int newVal) {
    SetProperty(dataObject, key, std::to_string(newVal));
}

void SetProperty(IHasDataProperties& dataObject, std::string_view key, float newVal) {
    SetProperty(dataObject, key, Write(newVal));
}

int RemoveProperty(IHasDataProperties& dataObject, std::string_view key) {
    return static_cast<int>(std::erase_if(dataObject.Data(), [&](const DataProperty& p) { return p.Key == key; }));
}

}  // namespace vexa
