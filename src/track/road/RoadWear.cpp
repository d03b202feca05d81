#include "track/road/RoadWear.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "engine/base/Random.h"
#include "engine/graphics/Texture.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"

namespace vexa {

namespace {

// Points of the picture. They are coarser along the road: seen from a car, everything there is foreshortened.
constexpr int Across = 256, Along = 512;
constexpr float Width = 17, Length = 128;    // metres, as the road's shader spreads it
constexpr float Lane = 3.3f, Wheel = 0.85f;  // metres from the road's middle to a lane's, and from there to a wheel
constexpr float GridFrom = 8, GridTo = 56;   // metres along the road, where cars wait for the start

float Metres(int x) { return (static_cast<float>(x) / Across - 0.5f) * Width; }
int PixelAt(float metres) { return static_cast<int>((metres / Width + 0.5f) * Across); }

// Noise that goes on without a seam where the picture repeats.
float Patches(float x, float y, float size) {
    constexpr float Seam = 24;  // metres over which it finds back to its start
    const float here = Noise(x / size + 40, y / size);
    if (y < Length - Seam) return here;
    return Lerp(here, Noise(x / size + 40, (y - Length) / size), (y - Length + Seam) / Seam);
}

// How the road looks at each place. Red is how pale it is, with the usual tone at one half; green is how much sand,
// snow or leaves cover it; blue is water.
class Picture {
public:
    explicit Picture(const RoadWear& wear) : _wear(wear), _tones(Points), _covers(Points), _water(Points) {}

    std::shared_ptr<Texture> Make() {
        AddGrain();
        for (const float lane : {-Lane, Lane})
            for (const float wheel : {-Wheel, Wheel}) AddRubber(lane + wheel);
        for (float at = 6; at < Length - 20; at += _random.Range(13.0f, 24.0f))
            if (_random.Range(0.0f, 1.0f) < _wear.Repairs) AddRepair(at);
        if (_wear.Slabs > 0) AddSlabs();
        for (int i = 0; i < static_cast<int>(_wear.Cracks * 26); ++i) AddCrack();
        AddCover();
        return Finish();
    }

private:
    std::size_t Index(int x, int y) const {
        return static_cast<std::size_t>((y + Along) % Along * Across + std::clamp(x, 0, Across - 1));
    }

    void AddGrain() {
        const float most = 0.08f * _wear.Grain;
        for (float& tone : _tones) tone += _random.Range(-most, most);
    }

    // Rubber along the road, which comes and goes.
    void AddRubber(float middle) {
        constexpr float Wide = 0.6f;  // metres from the middle of a rubber track to its edge
        const float phase = _random.Range(0.0f, 2 * Pi);
        for (int y = 0; y < Along; ++y) {
            const float turn = 2 * Pi * static_cast<float>(y) / Along;
            const float at = middle + 0.16f * std::sin(turn * 2 + phase);
            const float fullness = 0.75f + 0.25f * std::sin(turn * 3 + phase * 2);
            for (int x = PixelAt(at - Wide); x <= PixelAt(at + Wide); ++x) {
                const float off = std::abs(Metres(x) - at) / Wide;
                if (off < 1) _tones[Index(x, y)] -= 0.3f * _wear.Rubber * fullness * SmoothStep(0, 1, 1 - off);
            }
        }
    }

    // One lane was laid anew from one saw cut to the next: evenly dark or pale, and never with an outline.
    void AddRepair(float from) {
        const float left = _random.Range(0, 2) ? 0.35f : -6.3f, right = left + 5.95f;  // metres: one lane or the other
        const float length = _random.Range(8.0f, 17.0f);
        const float tone = _random.Range(0, 3) ? -0.07f : 0.05f;
        for (int y = 0; y < Along; ++y) {
            const float along = static_cast<float>(y) / Along * Length;
            const float ends = std::min(along - from, from + length - along) / 0.5f;
            if (ends <= 0) continue;
            for (int x = PixelAt(left); x <= PixelAt(right); ++x) {
                const float sides = std::min(Metres(x) - left, right - Metres(x)) / 0.12f;
                if (sides > 0) _tones[Index(x, y)] += tone * std::min({1.0f, ends, sides});
            }
        }
    }

    // Each half of the road was poured by itself, one slab a little paler or darker than the next, as far as the tarmac
    // goes. The joints between slabs aren't drawn: they are narrower than a point of this picture.
    void AddSlabs() {
        constexpr float Edge = 7.1f;  // metres from the middle
        const int count = std::max(1, static_cast<int>(std::lround(Length / _wear.Slabs)));
        for (int slab = 0; slab < count; ++slab) {
            const int from = slab * Along / count, to = (slab + 1) * Along / count;
            const float tones[2] = {_random.Range(-0.05f, 0.05f), _random.Range(-0.05f, 0.05f)};
            for (int y = from; y < to; ++y)
                for (int x = PixelAt(-Edge); x < PixelAt(Edge); ++x) _tones[Index(x, y)] += tones[x < Across / 2];
        }
    }

    void AddCrack() {
        float x = _random.Range(0.1f, 0.9f) * Across;
        const int from = _random.Range(0, Along), length = _random.Range(16, 60);
        for (int y = from; y < from + length; ++y) {
            const float next = x + _random.Range(-4.0f, 4.0f);
            for (int i = static_cast<int>(std::min(x, next)); i <= static_cast<int>(std::max(x, next)); ++i)
                _tones[Index(i, y)] -= 0.13f;
            x = next;
        }
    }

    // Sand, snow or leaves gather most at the road's edges, where no wheels sweep them away. Puddles stand in the
    // hollows.
    void AddCover() {
        constexpr int Coarse = 8;  // points for which the noise is worked out once: its patches are wide
        float winds[Across / Coarse + 1] = {}, hollows[Across / Coarse + 1] = {};
        for (int y = 0; y < Along; ++y) {
            const float along = static_cast<float>(y) / Along * Length;
            for (int i = 0; i <= Across / Coarse; ++i) {
                if (_wear.Cover > 0) winds[i] = Patches(Metres(i * Coarse), along, 6.5f);
                if (_wear.Puddles > 0) hollows[i] = Patches(Metres(i * Coarse) * 1.4f + 90, along, 5.5f);
            }
            for (int x = 0; x < Across; ++x) {
                const auto at = [&](const float* row) {
                    return Lerp(row[x / Coarse], row[x / Coarse + 1], static_cast<float>(x % Coarse) / Coarse);
                };
                const float edge = SmoothStep(0, 1, InverseLerp(4.2f, 8.2f, std::abs(Metres(x))));
                const float amount = _wear.Cover * 1.1f + edge * 1.1f + at(winds) * 0.75f - 1.1f;
                // Leaves lie where they fell, while sand and snow drift.
                if (_wear.Cover > 0)
                    _covers[Index(x, y)] =
                        _wear.Flakes > 0 ? Clamp01(amount + 0.35f) : DriftAt(Metres(x), along, amount);
                if (_wear.Puddles > 0) _water[Index(x, y)] = WaterAt(Metres(x), along, at(hollows));
            }
        }
    }

    // How deep the hollow is there: from half on, water stands on the tarmac, with a wet rim around it. It gathers in
    // the ruts that wheels have pressed into the lanes; the lines and the grid stay dry.
    float WaterAt(float x, float along, float hollow) const {
        const float fromLane = std::abs(std::abs(x) - Lane), side = Clamp01((fromLane - 1) / 1.6f);
        const float rut = 1 - Clamp01(std::abs(fromLane - Wheel) / Wheel);
        const float grid = Clamp01(std::min(along - GridFrom, GridTo - along) / 4);
        const float depth = hollow + _wear.Puddles - 1.28f - side * side * 0.7f + rut * 0.16f - grid;
        if (depth < -0.5f) return 0;
        const float rough = 0.13f * Patches(x * 1.5f + 200, along, 2) + 0.05f * Patches(x * 1.5f + 250, along, 0.8f);
        return 0.5f + 1.5f * (depth + rough);
    }

    // Traffic drags the cover along in thin tongues. Wheels leave only a veil of it on the lanes and on the line beside
    // them.
    static float DriftAt(float x, float along, float amount) {
        if (amount < -0.3f) return 0;
        const float uneven =
            amount + (0.22f * Patches(x * 5 + 300, along, 3) + 0.06f * Patches(x * 4 + 350, along, 0.8f));
        const float most = Lerp(0.5f, 1.0f, InverseLerp(6.9f, 8.0f, std::abs(x)));
        return most * SmoothStep(0, 1, InverseLerp(-0.02f, 0.5f, uneven));
    }

    std::shared_ptr<Texture> Finish() const {
        std::shared_ptr<Texture> picture = Texture::Create(Across, Along);
        const auto byte = [](float share) { return static_cast<std::uint32_t>(Clamp01(share) * 255); };
        for (std::size_t i = 0; i < Points; ++i)
            picture->GetPixels()[i] =
                byte(0.5f + _tones[i]) | byte(_covers[i]) << 8 | byte(_water[i]) << 16 | 0xff000000;
        picture->Apply();
        return picture;
    }

    const RoadWear& _wear;
    static constexpr std::size_t Points = static_cast<std::size_t>(Across) * Along;
    std::vector<float> _tones, _covers, _water;
    Random _random{5};
};

// Leaves or petals as they fell, on a square of road that repeats. Red, green and blue are three layers, each shown
// only where more leaves have gathered than for the one before; opacity is their light, which makes them look folded.
class Litter {
public:
    explicit Litter(float length) : _length(length) {}

    std::shared_ptr<Texture> Make() {
        constexpr float Shares[] = {0.05f, 0.1f, 0.18f};  // of the ground
        const float pieceArea = _length * _length * 0.3f;
        _picture->Fill({0, 0, 0, 1});
        for (int layer = 0; layer < 3; ++layer)
            for (float bare = Shares[layer] * Size * Size; bare > 0; bare -= pieceArea) AddPiece(layer);
        _picture->Apply();
        return _picture;
    }

private:
    static constexpr int Points = 512;
    static constexpr float Size = 8.5f;  // metres

    void AddPiece(int layer) {
        const Vector2 middle{_random.Range(0.0f, Size), _random.Range(0.0f, Size)};
        const float turn = _random.Range(0.0f, 2 * Pi), half = _length * _random.Range(0.35f, 0.6f);
        const Vector2 along{std::cos(turn), std::sin(turn)};
        constexpr float Step = Size / Points;  // metres from one point of the picture to the next
        const int reach = static_cast<int>(half / Step) + 1;
        for (int y = -reach; y <= reach; ++y)
            for (int x = -reach; x <= reach; ++x) {
                const Vector2 off{static_cast<float>(x) * Step, static_cast<float>(y) * Step};
                const float length = Dot(off, along) / half, side = (off.X * along.Y - off.Y * along.X) / half;
                // Round at the stem, and pointed at its other end.
                const float width = 0.62f * std::sqrt(std::max(1 + length, 0.0f)) * (1 - length);
                if (std::abs(side) >= width) continue;
                const auto at = [](float metres, int steps) {
                    return (static_cast<int>(metres / Step) + steps + Points) % Points;
                };
                std::uint32_t& pixel =
                    _picture->GetPixels()[static_cast<std::size_t>(at(middle.Y, y) * Points + at(middle.X, x))];
                pixel = 0xffu << layer * 8 | (side > 0 ? 0xff000000 : 0xb0000000);
            }
    }

    float _length;
    std::shared_ptr<Texture> _picture = Texture::Create(Points, Points);
    Random _random{11};
};

}  // namespace

float WearStep(float roadLength) {
    constexpr float UnitsInPicture = 12.8f;  // of the texture's height, as in content/shaders/road.glsl
    const float pictures = std::max(1.0f, std::round(roadLength / Length));
    const float metresOfPicture = roadLength / pictures;
    return metresOfPicture / UnitsInPicture;
}

std::shared_ptr<Material> WornRoad(const RoadWear& wear, const TrackBuilder& theme) {
    static std::map<std::string, std::shared_ptr<Material>> roads;
    std::shared_ptr<Material>& road = roads[theme.ThemeId + "/" + theme.Look];
    if (road) return road;
    road = Material::Named("track-road")->Clone();
    if (wear.Puddles > 0) road->SetShader("road-wet");
    if (wear.Flakes > 0) {
        road->SetShader("road-littered");
        road->SetTexture("Litter", Litter(wear.Flakes).Make());
    }
    road->SetTexture("Wear", Picture(wear).Make());
    road->SetColor("Cover", theme.PaletteColor(wear.CoverColor));
    return road;
}

std::shared_ptr<Material> WornPaint(const RoadWear& wear, const TrackBuilder& theme) {
    static std::map<std::shared_ptr<Material>, std::shared_ptr<Material>> paints;
    const std::shared_ptr<Material> road = WornRoad(wear, theme);
    std::shared_ptr<Material>& paint = paints[road];
    if (paint) return paint;
    paint = road->Clone();
    paint->SetFloat("Lift", Material::Named("road-paint")->GetFloat("Lift"));
    return paint;
}

}  // namespace vexa
