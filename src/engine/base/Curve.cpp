#include "engine/base/Curve.h"

#include <algorithm>

namespace engine {

Curve::Curve(std::initializer_list<std::pair<float, float>> points) {
    for (const auto& [time, value] : points) Keys.push_back({time, value, 0, 0});
}

void Curve::Add(float time, float value) {
    const auto at =
        std::upper_bound(Keys.begin(), Keys.end(), time, [](float t, const Key& key) { return t < key.Time; });
    Keys.insert(at, {time, value, 0, 0});
}

float Curve::At(float time) const {
    if (Keys.empty()) return 0;
    if (!(time > Keys.front().Time)) return Keys.front().Value;  // also for a time that is no number
    if (time >= Keys.back().Time) return Keys.back().Value;
    std::size_t i = 1;
    while (Keys[i].Time <= time) ++i;
    const Key &a = Keys[i - 1], &b = Keys[i];
    const float length = b.Time - a.Time, t = (time - a.Time) / length;
    if (!Smooth) return a.Value + (b.Value - a.Value) * t;
    // The cubic that has the value and the tangent of each key.
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * length * a.OutTangent + (3 * t2 - 2 * t3) * b.Value +
           (t3 - t2) * length * b.InTangent;
}

}  // namespace engine
