#pragma once

#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

// Small parts that all of the synthesiser is made from. A frame is one value of the sound, from -1 to 1, for each ear.
namespace engine::synth {

inline constexpr int Rate = 44100;  // frames a second

struct Stereo {
    std::vector<float> Left, Right;

    Stereo() = default;
    explicit Stereo(std::size_t frames) : Left(frames), Right(frames) {}
    std::size_t Size() const { return Left.size(); }
    void Add(const Stereo& other) {
        for (std::size_t i = 0; i < Size(); ++i) {
            Left[i] += other.Left[i];
            Right[i] += other.Right[i];
        }
    }
};

// The stretch of sound that is being made. A loop is made with a run-up before it, which plays the same notes and is
// cut off afterwards. So the loop begins with the echoes of its own end, and nobody hears where it starts again.
struct Span {
    std::int64_t RunUp = 0;   // frames that are cut off; 0 unless this is a loop
    std::int64_t Length = 0;  // frames after the run-up, which are kept
    bool Loop = false;

    std::size_t Frames() const { return static_cast<std::size_t>(RunUp + Length); }
    // The nearest frequency of which a whole number of waves fits into the loop.
    double Fit(double hertz) const {
        if (!Loop) return hertz;
        const double seconds = static_cast<double>(Length) / Rate;
        return std::round(hertz * seconds) / seconds;
    }
};

// Turns decibels into the factor by which a wave is multiplied.
inline float Decibels(float decibels) { return std::pow(10.0f, decibels / 20.0f); }

// A value of noise, from -1 to 1. It is made by mixing the bits of `seed` and `index`, so the same two numbers always
// give the same value.
inline float NoiseAt(std::uint32_t seed, std::uint32_t index) {
    std::uint32_t x = index * 0x9E3779B9u + seed * 0x85EBCA6Bu;
    x ^= x >> 16;
    x *= 0x7FEB352Du;
    x ^= x >> 15;
    x *= 0x846CA68Bu;
    x ^= x >> 16;
    return static_cast<float>(static_cast<std::int32_t>(x)) * (1.0f / 2147483648.0f);
}

// Nearly sin(2 pi x), for any x, and quicker than std::sin.
inline float SineOfTurns(float x) {
    x -= std::floor(x + 0.5f);                            // the same place in the wave, from -0.5 to 0.5
    const float parabolas = x * (8 - 16 * std::fabs(x));  // one for each half of the wave: already close to a sine
    return parabolas * (0.775f + 0.225f * std::fabs(parabolas));
}

// The factors with which a Filter works, made from its cutoff and resonance. K says how quickly it stops ringing.
struct FilterShape {
    float A1 = 0, A2 = 0, A3 = 0, K = 1;

    FilterShape() = default;
    // `cutoff` is in hertz. `resonance` goes from 0 to 1: the higher it is, the more the filter rings at the cutoff.
    FilterShape(float cutoff, float resonance) {
        const float g = std::tan(3.14159265f * std::fmin(std::fmax(cutoff, 10.0f), Rate * 0.45f) / Rate);
        K = 2 - 1.96f * std::fmin(std::fmax(resonance, 0.0f), 1.0f);
        A1 = 1 / (1 + g * (g + K));
        A2 = g * A1;
        A3 = g * A2;
    }
};

// Splits a sound at a cutoff frequency. The cutoff may change while the sound runs: the filter stays stable.
struct Filter {
    float S1 = 0, S2 = 0;  // what the filter remembers from one frame to the next
    struct Out {
        float Low, Band, High;  // what lies below the cutoff, around it and above it
    };
    Out Run(const FilterShape& shape, float in) {
        const float change = in - S2;
        const float band = shape.A1 * S1 + shape.A2 * change;
        const float low = S2 + shape.A2 * S1 + shape.A3 * change;
        S1 = 2 * band - S1;
        S2 = 2 * low - S2;
        const float high = in - shape.K * band - low;
        return {low, band, high};
    }
};

// A soft limit: quiet values stay nearly as they are, and loud ones come no farther than 1 or -1.
inline float Saturate(float x) {
    x = std::fmin(std::fmax(x, -3.0f), 3.0f);
    return x * (27 + x * x) / (27 + 9 * x * x);
}

// Gives back what was written to it some frames ago.
class DelayLine {
public:
    explicit DelayLine(float longestDelay) : _samples(static_cast<std::size_t>(longestDelay) + Spare) {}
    void Write(float value) {
        _samples[_at] = value;
        _at = _at + 1 == _samples.size() ? 0 : _at + 1;
    }
    // The value that was written `frames` ago; 1 is the last one. For a fraction, the two nearest values are mixed.
    float Read(float frames) const {
        const auto whole = static_cast<std::size_t>(frames);
        const float part = frames - static_cast<float>(whole);
        return At(whole) * (1 - part) + At(whole + 1) * part;
    }

private:
    // Frames that are kept beyond the longest delay. At that delay, Read mixes in the value one frame farther back. The
    // other frames are there to be on the safe side.
    static constexpr std::size_t Spare = 4;

    // The value that was written `back` frames ago.
    float At(std::size_t back) const { return _samples[_at >= back ? _at - back : _at + _samples.size() - back]; }
    std::vector<float> _samples;
    std::size_t _at = 0;  // where the next value is written
};

}  // namespace engine::synth
