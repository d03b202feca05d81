#pragma once

#include <any>
#include <map>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace vexa {

// Small conversions of times, bytes, texts and lists.
struct Extensions {
    static double Since(double unixSeconds);                  // seconds that have gone by since that moment
    static std::string ToZuluTimeString(double unixSeconds);  // 2020-01-02T03:04:05.0000000Z

    static std::string ToHexString(std::string_view bytes);
    // Reads UTF-8; a byte that belongs to no character becomes U+FFFD. Returns "null bytes" if `bytes.data()` is null.
    static std::string ToString(std::string_view bytes);
    static std::string ToString(std::string_view bytes, int offset, int count);
    static std::vector<std::byte> ToBytes(std::string_view text);

    // These skip single and double quotes, and read a comma as a point. They throw for anything that is no number.
    static float ParseFloat(std::string_view text);
    static double ParseDouble(std::string_view text);
    static long double ParseDecimal(std::string_view text);
    // These read whole numbers. They skip only double quotes, and throw for anything that is no number.
    static int ParseInt(std::string_view text);
    static long long ParseLong(std::string_view text);
    // Reads the text as a value of `type`: one of the number types above, or std::string. Throws std::invalid_argument
    // for any other type.
    static std::any ParseValue(std::string_view text, const std::type_info& type);

    static std::string Join(const std::vector<std::string>& items, std::string_view delimiter);
    static std::vector<std::string> Split(std::string_view text, std::string_view delimiter, bool keepEmpty = true);
    template <class Items>
    static bool IsNullOrEmpty(const Items* items) {
        return !items || items->empty();
    }
    template <class T>
    static std::map<std::string, T> CreateDictionary(T value, std::string key) {
        return {{std::move(key), std::move(value)}};
    }
};

}  // namespace vexa
