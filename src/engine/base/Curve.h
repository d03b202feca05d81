#pragma once

#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

// A value that changes over time. Each key says what the value is at one time. Between two keys the curve is a straight
// line, unless Smooth is set. Before the first key and after the last one the value stays the same.
class Curve {
public:
    struct Key {
        float Time = 0, Value = 0;
        float InTangent = 0, OutTangent = 0;
        static void Describe(auto& type) {
            type.Field("Time", "T", &Key::Time);
            type.Field("Value", "V", &Key::Value);
            type.Field("InTangent", "I", &Key::InTangent);
            type.Field("OutTangent", "O", &Key::OutTangent);
        }
    };
    std::vector<Key> Keys;
    bool Smooth = false;  // cubic through the tangents instead of straight lines

    Curve() = default;
    // Straight lines through {time, value} pairs, in order of time.
    Curve(std::initializer_list<std::pair<float, float>> points);

    float At(float time) const;
    void Add(float time, float value);

    static void Describe(auto& type) {
        type.Field("Keys", &Curve::Keys);
        type.Field("Smooth", &Curve::Smooth);
    }
};

}  // namespace engine
