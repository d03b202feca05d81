/*
 * Rounds, converts and parses numbers, evaluates cubic curves, draws normally distributed values
 * and looks up car names. The functions don't call one another, and the two that may have no
 * result return an empty optional.
 */
#include "spare/core/ExtensionMethods.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "core/values/Constants.h"
#include "engine/base/Localization.h"

namespace vexa {

int RoundOff(int i, int closestValue) {
    const double quotient = std::nearbyint(static_cast<double>(i) / closestValue);  // halves to even
    return static_cast<int>(quotient) * closestValue;
}

int Round(double d) { return static_cast<int>(d < 0 ? d - 0.5 : d + 0.5); }

float ToFloat(double d) {
    constexpr double largest = std::numeric_limits<float>::max();
    // Clamping comes first, because casting a double beyond the range of float is undefined.
    return static_cast<float>(std::clamp(d, -largest, largest));
}

std::optional<int> ToNullableInt(std::string_view text) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be a number: "12a", "+5", " 7" and "" all give nothing, as does a number
    // too large for int.
    if (error != std::errc{} || end != text.data() + text.size()) return std::nullopt;
    return value;
}

float bezierPoint(float t, float a, float b, float c, float d) {
    return (((-a + 3 * b - 3 * c + d) * t + (3 * a - 6 * b + 3 * c)) * t + (-3 * a + 3 * b)) * t + a;
}

float bezierTangent(float t, float a, float b, float c, float d) {
    // This is the derivative of the polynomial in bezierPoint, so the two must change together.
    return (3 * (-a + 3 * b - 3 * c + d) * t + 2 * (3 * a - 6 * b + 3 * c)) * t + (-3 * a + 3 * b);
}

// By the polar method.
double NextGaussian(double mean, double stdDev, Random& random) {
    double u = 0, s = 0;
    // Draws again until the point lies inside the unit circle. The centre is refused too, since
    // the formula below divides by s.
    do {
        u = 2.0 * static_cast<double>(random.Value()) - 1;
        const double v = 2.0 * static_cast<double>(random.Value()) - 1;
        s = u * u + v * v;
    } while (s >= 1 || s == 0);
    return mean + stdDev * u * std::sqrt(-2 * std::log(s) / s);
}

std::optional<std::string> GetCarNameFromId(std::string_view id) {
    std::string term(Constants::CAR_NAME_PATH);
    term += id;
    std::ranges::replace(term, '#', ' ');  // the translations write a blank there
    return Localization::Find(term);
}

}  // namespace vexa
