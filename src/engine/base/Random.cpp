/*
 * Makes repeatable random numbers from four words of state. Each draw through Next changes that
 * state, so the order of calls decides what a caller gets. NewGuid takes its bytes from
 * SecretBytes instead and leaves the state alone.
 */
#include "engine/base/Random.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <random>

#include "engine/base/text/Codec.h"

namespace engine {

// xoshiro256** seeded by splitmix64.
Random::Random(std::uint64_t seed) {
    // Different inputs give different words here, so at most one is 0. A state of four zeros would
    // yield 0 forever.
    for (std::uint64_t& word : _state) {
        seed += 0x9e3779b97f4a7c15u;
        std::uint64_t z = seed;
        z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9u;
        z = (z ^ z >> 27) * 0x94d049bb133111ebu;
        word = z ^ z >> 31;
    }
}

std::uint64_t Random::Next() {
    const auto turn = [](std::uint64_t x, int by) { return x << by | x >> (64 - by); };
    const std::uint64_t result = turn(_state[1] * 5, 7) * 9;
    const std::uint64_t shifted = _state[1] << 17;
    _state[2] ^= _state[0];
    _state[3] ^= _state[1];
    _state[1] ^= _state[2];
    _state[0] ^= _state[3];
    _state[2] ^= shifted;
    _state[3] = turn(_state[3], 45);
    return result;
}

int Random::Range(int from, int below) {
    if (below <= from) return from;
    // Widened first, as below - from can overflow an int.
    const auto width = static_cast<std::uint64_t>(static_cast<std::int64_t>(below) - from);
    // Scales the upper 32 bits to 0..width-1 without a division: for Range(0, 6), 0x80000000 * 6
    // >> 32 is 3.
    return static_cast<int>(from + static_cast<std::int64_t>((Next() >> 32) * width >> 32));
}

float Random::Range(float from, float to) {
    constexpr float most = (1 << 24) - 1;  // a float holds 24 bits exactly
    // Dividing by the largest 24-bit value gives 0..1 with both ends, so the upper limit itself
    // can come out.
    return from + (to - from) * (static_cast<float>(Next() >> 40) / most);
}

Random& Random::Shared() {
    static Random shared(std::random_device{}());
    return shared;
}

std::string NewGuid() {
    // Ids must differ between players even when the game's own numbers are seeded.
    std::uint32_t words[4];
    std::memcpy(words, SecretBytes(sizeof words).data(), sizeof words);
    // These bits tell that the id is a random one.
    words[1] = (words[1] & 0xffff0fffu) | 0x4000u;
    words[2] = (words[2] & 0x3fffffffu) | 0x80000000u;
    char text[37];
    std::snprintf(text, sizeof text, "%08x-%04x-%04x-%04x-%04x%08x", words[0], words[1] >> 16, words[1] & 0xffff,
                  words[2] >> 16, words[2] & 0xffff, words[3]);
    return text;
}

bool IsGuid(std::string_view id) {
    constexpr std::string_view form = "........-....-....-....-............";
    const auto fits = [](char sign, char c) {
        return sign == '-' ? c == '-' : (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
    };
    // The size check comes first because std::equal reads as many characters of id as form has.
    return id.size() == form.size() && std::equal(form.begin(), form.end(), id.begin(), fits);
}

}  // namespace engine
