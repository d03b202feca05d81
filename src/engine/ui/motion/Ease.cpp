#include <cmath>

#include "engine/ui/motion/Tween.h"

namespace engine {

std::span<const std::string_view> NamesOf(Ease) {
    static constexpr std::string_view names[] = {
        "Linear",    "InSine",     "OutSine",    "InOutSine",    "InQuad",     "OutQuad",   "InOutQuad",  "InCubic",
        "OutCubic",  "InOutCubic", "InQuart",    "OutQuart",     "InOutQuart", "InQuint",   "OutQuint",   "InOutQuint",
        "InExpo",    "OutExpo",    "InOutExpo",  "InCirc",       "OutCirc",    "InOutCirc", "InBack",     "OutBack",
        "InOutBack", "InElastic",  "OutElastic", "InOutElastic", "InBounce",   "OutBounce", "InOutBounce"};
    return names;
}

namespace {

constexpr float Overshoot = 1.70158f;  // makes Back go a tenth beyond its end

// Each family of curves is written as the one that starts slowly; the others are its mirror images.
float Sine(float t) { return 1 - std::cos(t * Pi / 2); }
float Quad(float t) { return t * t; }
float Cubic(float t) { return t * t * t; }
float Quart(float t) { return t * t * t * t; }
float Quint(float t) { return t * t * t * t * t; }
float Expo(float t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
float Circ(float t) { return 1 - std::sqrt(std::max(0.0f, 1 - t * t)); }
float Back(float t) { return t * t * ((Overshoot + 1) * t - Overshoot); }
// Swings wider and wider.
float Elastic(float t) {
    if (t <= 0 || t >= 1) return t;
    constexpr float SwingTime = 0.3f;  // there and back
    // The curve must end at a peak. From there, it would come back to 0 after a quarter of a swing.
    constexpr float BackAtZero = 1 + SwingTime / 4;
    return -std::exp2(10 * (t - 1)) * std::sin((t - BackAtZero) * 2 * Pi / SwingTime);
}
// The height of a ball that falls from 1 to the ground and bounces three times, played backwards.
float Bounce(float t) {
    t = 1 - t;  // the time since the ball began to fall
    const int flight = t < 1 / 2.75f ? 0 : t < 2 / 2.75f ? 1 : t < 2.5f / 2.75f ? 2 : 3;
    // Each flight is a parabola. `tops` has the time of its highest point, in units of 1 / 2.75. `lost` has how far
    // this point lies below the height from which the ball fell.
    const float tops[] = {0, 1.5f, 2.25f, 2.625f}, lost[] = {0, 0.75f, 0.9375f, 0.984375f};
    const float sinceTop = t - tops[flight] / 2.75f;
    return 1 - (2.75f * 2.75f * sinceTop * sinceTop + lost[flight]);
}

// In the order of Ease, which has an In, an Out and an InOut of each.
constexpr float (*Families[])(float) = {Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce};

}  // namespace

float Apply(Ease ease, float t) {
    if (ease == Ease::Linear) return t;
    const int index = static_cast<int>(ease) - 1;
    const auto in = Families[index / 3];
    switch (index % 3) {
        case 0:
            return in(t);
        case 1:
            return 1 - in(1 - t);
        default:
            return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
    }
}

}  // namespace engine
