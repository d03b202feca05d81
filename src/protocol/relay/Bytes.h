#pragma once

#include <bit>
#include <cmath>
#include <concepts>
#include <cstring>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace vexa {

static_assert(std::endian::native == std::endian::little, "numbers go over the net with their low byte first");

// Adds a number in the form in which it goes over the net.
template <class T>
    requires std::integral<T> || std::floating_point<T>
void AddBytes(std::string& bytes, T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// Reads what came over the net. Take and Read throw std::out_of_range when too few bytes are left. Read also throws it
// for a number that isn't finite.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes, std::size_t offset = 0) : _bytes(bytes), _at(offset) {}

    std::size_t Left() const { return _at < _bytes.size() ? _bytes.size() - _at : 0; }
    std::size_t Offset() const { return _at; }

    std::string_view Take(std::size_t count) {
        if (count > Left()) throw std::out_of_range("the packet is too short");
        _at += count;
        return _bytes.substr(_at - count, count);
    }
    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof value).data(), sizeof value);
        if constexpr (std::floating_point<T>)
            if (!std::isfinite(value)) throw std::out_of_range("the packet holds a number that isn't finite");
        return value;
    }

private:
    std::string_view _bytes;
    std::size_t _at;
};

}  // namespace vexa
