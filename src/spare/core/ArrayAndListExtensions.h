#pragma once

#include <algorithm>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "engine/base/Random.h"

namespace vexa {

template <class T>
void Shuffle(std::vector<T>& list, Random& random) {
    random.Shuffle(list);
}

// Returns a copy of a row of the table.
template <class T>
std::vector<T> GetRow(const std::vector<std::vector<T>>& table, int row) {
    return table.at(static_cast<std::size_t>(row));
}

// Populate gives each element of `array` a new value. The array's length stays as it is, so `values` must be at least
// as long.
template <class T, class Provider>
std::vector<T>& Populate(std::vector<T>& array, Provider provider)
    requires std::is_invocable_r_v<T, Provider>
{
    std::ranges::generate(array, provider);
    return array;
}
template <class T>
std::vector<T>& Populate(std::vector<T>& array, const T& value = {}) {
    std::ranges::fill(array, value);
    return array;
}
template <class T>
std::vector<T>& Populate(std::vector<T>& array, const std::vector<T>& values) {
    std::copy_n(values.begin(), array.size(), array.begin());
    return array;
}

// Moves each element `count` places towards the end. Elements that pass the end come in again at the beginning.
template <class T>
std::vector<T> RotateArrayRight(std::vector<T> array, int count) {
    if (count < 0) throw std::out_of_range("count");
    if (array.empty()) return array;
    const std::size_t places = static_cast<std::size_t>(count) % array.size();  // without whole turns
    std::ranges::rotate(array, array.end() - static_cast<std::ptrdiff_t>(places));
    return array;
}

// Steps through a list and goes round at its ends. The two directions don't match. A step up never returns `max`: it
// returns 0 instead. But a step down from 0 does return `max`.
constexpr int IndexRollOver(int currentIndex, int indexChange, int max) {
    const int next = currentIndex + indexChange;
    if (indexChange > 0) return next >= max ? 0 : next;
    return next < 0 ? max : next;
}

// Writes the entries one below the other: the key, " : ", and the value as JSON, which may take several lines.
template <class T>
std::string DumpToString(const std::map<std::string, T>& dictionary) {
    constexpr bool Indented = true;
    std::string text;
    for (const auto& [key, value] : dictionary) text += key + " : " + ToJson(value).Text(Indented) + "\n";
    return text;
}

// Lists the values of an enumeration. They must count from 0, and NamesOf must return a name for each.
template <class T>
struct Enum {
    static_assert(std::is_enum_v<T>, "T must be an enumerated type");
    static std::vector<std::string> GetNames() {
        const auto names = NamesOf(T{});
        return {names.begin(), names.end()};
    }
    static int Count() { return static_cast<int>(NamesOf(T{}).size()); }
    static std::vector<T> GetAllValues() {
        std::vector<T> values;
        for (int i = 0; i < Count(); ++i) values.push_back(static_cast<T>(i));
        return values;
    }
};

template <class T>
T GetRandomEnum(Random& random = Random::Shared()) {
    return static_cast<T>(random.Range(0, Enum<T>::Count()));
}

// Cuts the text wherever one of the characters in `splitters` stands. Empty pieces are kept.
std::vector<std::string> StringSplitter(std::string_view textToSplit, std::string_view splitters);

template <class T>
std::vector<T> GetArrayFromCommaSeparatedString(std::string_view text, char separator = ',') {
    std::vector<T> values;
    for (const std::string& piece : StringSplitter(text, {&separator, 1})) {
        std::istringstream stream(piece);
        stream.imbue(std::locale::classic());
        T value{};
        if (!(stream >> value)) throw std::invalid_argument("\"" + piece + "\" is not a value of that kind");
        values.push_back(value);
    }
    return values;
}

template <class T>
std::vector<T> GetPreFilledArray(const T& fillItem, int count) {
    return std::vector<T>(static_cast<std::size_t>(count), fillItem);
}

}  // namespace vexa
