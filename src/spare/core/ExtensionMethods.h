#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/UseEngine.h"
#include "engine/base/Random.h"

// Small arithmetic that features share; MapTo, MapToClamped and Lerp stand in engine/base/Math.h.
namespace vexa {

template <class T>
T Sum(std::span<const T> values) {
    T sum{};
    for (const T value : values) sum += value;
    return sum;
}

// Rounds `i` to the nearest multiple of `closestValue`. With 10 as `closestValue`, 24 becomes 20. Half-way, the even
// multiple is taken: 15 and 25 both become 20, and 35 becomes 40.
int RoundOff(int i, int closestValue);
// Rounds to the nearest whole number: 2.5 becomes 3, and -2.5 becomes -3.
int Round(double d);
// Infinity becomes the largest float.
float ToFloat(double d);
template <class T>
constexpr T Squared(T i) {
    return i * i;
}
std::optional<int> ToNullableInt(std::string_view text);

// One coordinate of a Bézier curve at `t`, and its slope. The curve leads from a (t = 0) to d (t = 1); b and c bend it.
float bezierPoint(float t, float a, float b, float c, float d);
float bezierTangent(float t, float a, float b, float c, float d);

double NextGaussian(double mean, double stdDev, Random& random = Random::Shared());
// A stand-in for a draw between `min` and `max`: it always returns the mean.
inline double NextGaussian2(double mean, double stdDev, double min, double max) { return mean; }

template <class T>
constexpr T Clamp(T val, T min) {
    return val < min ? min : val;
}
template <class T>
constexpr T Clamp(T val, T min, T max) {
    return val < min ? min : max < val ? max : val;
}

// Carries a value from one range to another, without clamping. Unlike MapTo, it divides by zero when `from1` is `to1`.
constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
    return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}

// The car's name in the player's language; missing when the game has no text for it.
std::optional<std::string> GetCarNameFromId(std::string_view id);

}  // namespace vexa
