#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// The same seed gives the same numbers on every machine.
class Random {
public:
    explicit Random(std::uint64_t seed = 1);

    std::uint64_t Next();
    int Range(int from, int below);  // never `below` itself; an empty range gives `from`
    float Range(float from, float to);
    float Value() { return Range(0.0f, 1.0f); }
    template <class T>
    const T& Pick(const std::vector<T>& items) {
        return items[static_cast<std::size_t>(Range(0, static_cast<int>(items.size())))];
    }
    template <class T>
    void Shuffle(std::vector<T>& items) {
        for (std::size_t i = items.size(); i > 1; --i)
            std::swap(items[i - 1], items[static_cast<std::size_t>(Range(0, static_cast<int>(i)))]);
    }

    // The generator that the whole game shares. It has another seed at each start of the game. To get the same numbers
    // each time, give it a seed of your own: `Random::Shared() = Random(7)`.
    static Random& Shared();

private:
    std::uint64_t _state[4];
};

// A random id in the usual 8-4-4-4-12 form.
std::string NewGuid();
// Whether the text has the form that NewGuid gives.
bool IsGuid(std::string_view id);

}  // namespace engine
