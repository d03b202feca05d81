#include "track/road/RoadWear.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/base/Random.h"

namespace vexa {

using namespace engine;

namespace {

// Coarse along the road: seen from a car, everything there is foreshortened.
constexpr int Across = 256, Along = 512;
constexpr float Width = 17, Length = 128;  // metres, as the road's shader spreads it

class Wear {
public:
    Wear() : _tones(static_cast<std::size_t>(Across * Along)) {}

    void AddGrain() {
        for (float& tone : _tones) tone += _random.Range(-0.035f, 0.035f);
    }

    // Rubber along the road, which comes and goes.
    void AddTrack(float middle, float width, float strength) {
        const float phase = _random.Range(0.0f, 2 * Pi);
        for (int y = 0; y < Along; ++y) {
            const float turn = 2 * Pi * static_cast<float>(y) / Along;
            const float at = middle + 0.16f * std::sin(turn * 2 + phase);
            const float fullness = 0.75f + 0.25f * std::sin(turn * 3 + phase * 2);
            for (int x = 0; x < Across; ++x) {
                const float off = std::abs(MetresAt(x) - at) / width;
                if (off < 1) Tone(x, y) -= strength * fullness * SmoothStep(0, 1, 1 - off);
            }
        }
    }

    // A piece that was laid anew, with tar around it.
    void AddPatch(float left, float from, float width, float length, float tone) {
        const int x0 = PixelAt(left), x1 = PixelAt(left + width);
        const int y0 = static_cast<int>(from / Length * Along), y1 = static_cast<int>((from + length) / Length * Along);
        for (int y = y0; y <= y1; ++y)
            for (int x = x0; x <= x1; ++x) Tone(x, y) += x == x0 || x == x1 || y == y0 || y == y1 ? -0.16f : tone;
    }

    void AddSeam(int y) {
        for (int x = 0; x < Across; ++x) Tone(x, y) -= 0.09f;
    }

    void AddCrack() {
        float x = _random.Range(0.15f, 0.85f) * Across;
        const int from = _random.Range(0, Along), length = _random.Range(20, 70);
        for (int y = from; y < from + length; ++y) {
            const float next = x + _random.Range(-3.0f, 3.0f);
            for (int i = static_cast<int>(std::min(x, next)); i <= static_cast<int>(std::max(x, next)); ++i)
                Tone(i, y) -= 0.09f;
            x = next;
        }
    }

    std::shared_ptr<Texture> Finish() const {
        std::shared_ptr<Texture> picture = Texture::Create(Across, Along);
        for (int y = 0; y < Along; ++y)
            for (int x = 0; x < Across; ++x) {
                const float tone = Clamp01(0.5f + _tones[static_cast<std::size_t>(y * Across + x)]);
                picture->SetPixel(x, y, {tone, tone, tone, 1});
            }
        picture->Apply();
        return picture;
    }

    Random& Chance() { return _random; }

private:
    static float MetresAt(int x) { return (static_cast<float>(x) / Across - 0.5f) * Width; }
    static int PixelAt(float metres) { return static_cast<int>((metres / Width + 0.5f) * Across); }
    float& Tone(int x, int y) {
        return _tones[static_cast<std::size_t>((y + Along) % Along * Across + std::clamp(x, 0, Across - 1))];
    }

    std::vector<float> _tones;
    Random _random{5};
};

}  // namespace

std::shared_ptr<Texture> MakeRoadWear() {
    Wear wear;
    wear.AddGrain();
    for (const float lane : {-3.3f, 3.3f})
        for (const float wheel : {-0.85f, 0.85f}) wear.AddTrack(lane + wheel, 0.55f, 0.19f);
    Random& random = wear.Chance();
    for (float at = 6; at < Length - 14; at += random.Range(11.0f, 19.0f))
        wear.AddPatch(random.Range(-6.0f, 3.0f), at, random.Range(1.6f, 3.2f), random.Range(3.0f, 9.0f),
                      random.Range(0, 2) ? 0.09f : -0.09f);
    for (int y = 0; y < Along; y += Along / 8) wear.AddSeam(y);
    for (int i = 0; i < 5; ++i) wear.AddCrack();
    return wear.Finish();
}

}  // namespace vexa
