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

// The marks of a road are one picture, which lies on it again and again from start to finish. In the picture, x runs
// across the road from left to right, and y along it.
constexpr int Across = 256, Along = 512;   // pixels; coarser along the road, which a driver sees at a flat angle
constexpr float Width = 17, Length = 128;  // metres of road that the picture covers

constexpr float Lane = 3.3f;                // metres from the middle of the road to the middle of a lane
constexpr float Wheel = 0.85f;              // metres from the middle of a lane to the track of a wheel
constexpr float GridFrom = 8, GridTo = 56;  // metres along the road, where cars wait for the start

// From a pixel's x to metres from the middle of the road, and back.
float Metres(int x) { return (static_cast<float>(x) / Across - 0.5f) * Width; }
int PixelAt(float metres) { return static_cast<int>((metres / Width + 0.5f) * Across); }

// Soft random patches: a value from -1 to 1 for each place of the road. Places and the size of the patches are told in
// metres. The patches go on without a seam where the picture repeats. Callers add something to `x` to get patches of
// their own, and multiply it to get narrower ones.
float Patches(float x, float y, float size) {
    constexpr float Seam = 24;  // the last metres of the picture, where the patches turn into those before its start
    constexpr float NoiseStart = 40;  // the noise has no end; this chooses the part of it that the road gets
    const float here = Noise(x / size + NoiseStart, y / size);
    if (y < Length - Seam) return here;
    const float beforeStart = Noise(x / size + NoiseStart, (y - Length) / size);
    return Lerp(here, beforeStart, (y - Length + Seam) / Seam);
}

// Paints the picture. Red is how pale the road is, with the usual tone at one half; green is how much sand, snow or
// leaves cover it; blue is water.
class Picture {
public:
    explicit Picture(const RoadWear& wear) : _wear(wear), _tones(Pixels), _covers(Pixels), _water(Pixels) {}

    std::shared_ptr<Texture> Make() {
        AddGrain();
        for (const float lane : {-Lane, Lane})
            for (const float wheel : {-Wheel, Wheel}) AddRubber(lane + wheel);
        // The longest repair is 17 metres long, and must end before the picture does.
        for (float at = 6; at < Length - 20; at += _random.Range(13.0f, 24.0f))
            if (_random.Range(0.0f, 1.0f) < _wear.Repairs) AddRepair(at);
        if (_wear.Slabs > 0) AddSlabs();
        for (int i = 0; i < static_cast<int>(_wear.Cracks * 26); ++i) AddCrack();
        AddCoverAndWater();
        return Finish();
    }

private:
    // The picture repeats along the road, but not across it.
    std::size_t Index(int x, int y) const {
        return static_cast<std::size_t>((y + Along) % Along * Across + std::clamp(x, 0, Across - 1));
    }

    void AddGrain() {
        const float most = 0.08f * _wear.Grain;
        for (float& tone : _tones) tone += _random.Range(-most, most);
    }

    // The dark track of one wheel. It sways a little about `middle`, which is told in metres from the middle of the
    // road. In some places the track is darker than in others.
    void AddRubber(float middle) {
        constexpr float HalfWidth = 0.6f;  // metres
        const float phase = _random.Range(0.0f, 2 * Pi);
        for (int y = 0; y < Along; ++y) {
            const float turn = 2 * Pi * static_cast<float>(y) / Along;  // whole waves: the track's end meets its start
            const float at = middle + 0.16f * std::sin(turn * 2 + phase);
            const float fullness = 0.75f + 0.25f * std::sin(turn * 3 + phase * 2);
            for (int x = PixelAt(at - HalfWidth); x <= PixelAt(at + HalfWidth); ++x) {
                const float off = std::abs(Metres(x) - at) / HalfWidth;
                if (off < 1) _tones[Index(x, y)] -= 0.3f * _wear.Rubber * fullness * SmoothStep(0, 1, 1 - off);
            }
        }
    }

    // A piece of one lane that was laid anew, a little darker or paler than the rest.
    void AddRepair(float from) {
        const bool isRightLane = _random.Range(0, 2) != 0;
        const float left = isRightLane ? 0.35f : -6.3f, right = left + 5.95f;  // metres from the middle of the road
        const float to = from + _random.Range(8.0f, 17.0f);
        const bool isDark = _random.Range(0, 3) != 0;
        const float tone = isDark ? -0.07f : 0.05f;
        constexpr float SoftEnd = 0.5f, SoftSide = 0.12f;  // metres over which the tone begins
        for (int y = 0; y < Along; ++y) {
            const float along = static_cast<float>(y) / Along * Length;
            const float fromEnd = std::min(along - from, to - along) / SoftEnd;
            if (fromEnd <= 0) continue;
            for (int x = PixelAt(left); x <= PixelAt(right); ++x) {
                const float fromSide = std::min(Metres(x) - left, right - Metres(x)) / SoftSide;
                if (fromSide > 0) _tones[Index(x, y)] += tone * std::min({1.0f, fromEnd, fromSide});
            }
        }
    }

    // Slabs of concrete, two side by side, each a little paler or darker than the next. The joints between them aren't
    // drawn: they are narrower than a pixel.
    void AddSlabs() {
        constexpr float Edge = 7.1f;  // metres from the middle of the road, where the concrete ends
        const int count = std::max(1, static_cast<int>(std::lround(Length / _wear.Slabs)));
        for (int slab = 0; slab < count; ++slab) {
            const int from = slab * Along / count, to = (slab + 1) * Along / count;
            const float rightTone = _random.Range(-0.05f, 0.05f);
            const float leftTone = _random.Range(-0.05f, 0.05f);
            for (int y = from; y < to; ++y)
                for (int x = PixelAt(-Edge); x < PixelAt(Edge); ++x)
                    _tones[Index(x, y)] += x < Across / 2 ? leftTone : rightTone;
        }
    }

    // A thin dark line that zigzags along the road.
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

    // Cover gathers in heaps, and water in hollows. These are so wide that Patches is called only for every eighth
    // pixel of a row. The pixels between take the values between.
    void AddCoverAndWater() {
        constexpr int Coarse = 8;
        const bool hasCover = _wear.Cover > 0, hasWater = _wear.Puddles > 0;
        float heaps[Across / Coarse + 1] = {}, hollows[Across / Coarse + 1] = {};
        for (int y = 0; y < Along; ++y) {
            const float along = static_cast<float>(y) / Along * Length;
            for (int i = 0; i <= Across / Coarse; ++i) {
                if (hasCover) heaps[i] = Patches(Metres(i * Coarse), along, 6.5f);
                if (hasWater) hollows[i] = Patches(Metres(i * Coarse) * 1.4f + 90, along, 5.5f);
            }
            for (int x = 0; x < Across; ++x) {
                const auto at = [&](const float* row) {
                    return Lerp(row[x / Coarse], row[x / Coarse + 1], static_cast<float>(x % Coarse) / Coarse);
                };
                if (hasCover) _covers[Index(x, y)] = CoverAt(Metres(x), along, at(heaps));
                if (hasWater) _water[Index(x, y)] = WaterAt(Metres(x), along, at(hollows));
            }
        }
    }

    // Sand, snow or leaves gather in heaps, and most at the road's edges, where no wheels sweep them away. Sand and
    // snow are also dragged along the road, but leaves aren't.
    float CoverAt(float x, float along, float heap) const {
        const float edge = SmoothStep(0, 1, InverseLerp(4.2f, 8.2f, std::abs(x)));
        const float amount = _wear.Cover * 1.1f + edge * 1.1f + heap * 0.75f - 1.1f;
        const bool areLeaves = _wear.Flakes > 0;
        return areLeaves ? Clamp01(amount + 0.35f) : DriftedAt(x, along, amount);
    }

    // Traffic drags sand and snow along in thin tongues. Wheels leave only a veil of them on the lanes and on the line
    // beside them.
    static float DriftedAt(float x, float along, float amount) {
        if (amount < -0.3f) return 0;  // too little even where a tongue adds to it
        const float tongues = 0.22f * Patches(x * 5 + 300, along, 3) + 0.06f * Patches(x * 4 + 350, along, 0.8f);
        const float most = Lerp(0.5f, 1.0f, InverseLerp(6.9f, 8.0f, std::abs(x)));
        return most * SmoothStep(0, 1, InverseLerp(-0.02f, 0.5f, amount + tongues));
    }

    // Returns how blue the picture is at this place. Above one half there is water, and below it the wet rim of a
    // puddle. Puddles stand in hollows, and in the ruts that wheels have pressed into the lanes. The lines stay dry,
    // and so does the grid. As the picture repeats, the road is also dry at the same place of each further picture.
    float WaterAt(float x, float along, float hollow) const {
        const float fromLane = std::abs(std::abs(x) - Lane);
        const float besideLane = Clamp01((fromLane - 1) / 1.6f);
        const float rut = 1 - Clamp01(std::abs(fromLane - Wheel) / Wheel);
        const float grid = Clamp01(std::min(along - GridFrom, GridTo - along) / 4);
        const float depth = hollow + _wear.Puddles - 1.28f - besideLane * besideLane * 0.7f + rut * 0.16f - grid;
        if (depth < -0.5f) return 0;
        const float rough = 0.13f * Patches(x * 1.5f + 200, along, 2) + 0.05f * Patches(x * 1.5f + 250, along, 0.8f);
        return 0.5f + 1.5f * (depth + rough);
    }

    std::shared_ptr<Texture> Finish() const {
        std::shared_ptr<Texture> picture = Texture::Create(Across, Along);
        const auto byte = [](float share) { return static_cast<std::uint32_t>(Clamp01(share) * 255); };
        for (std::size_t i = 0; i < Pixels; ++i)
            picture->GetPixels()[i] =
                byte(0.5f + _tones[i]) | byte(_covers[i]) << 8 | byte(_water[i]) << 16 | 0xff000000;
        picture->Apply();
        return picture;
    }

    const RoadWear& _wear;
    static constexpr std::size_t Pixels = static_cast<std::size_t>(Across) * Along;
    std::vector<float> _tones, _covers, _water;
    Random _random{5};
};

// Paints leaves or petals as they fell, on a square of road that repeats. Red, green and blue are three layers of them:
// where few have gathered, the road shows only the first one. The picture's opacity says how bright a leaf is.
class Litter {
public:
    explicit Litter(float length) : _length(length) {}

    std::shared_ptr<Texture> Make() {
        constexpr float Shares[] = {0.05f, 0.1f, 0.18f};  // how much of the ground each layer covers
        const float leafArea = _length * _length * 0.3f;
        _picture->Fill({0, 0, 0, 1});
        for (int layer = 0; layer < 3; ++layer)
            for (float toCover = Shares[layer] * Size * Size; toCover > 0; toCover -= leafArea) AddLeaf(layer);
        _picture->Apply();
        return _picture;
    }

private:
    static constexpr int Pixels = 512;   // in a row, and in a column
    static constexpr float Size = 8.5f;  // metres
    static constexpr float PixelSize = Size / Pixels;

    void AddLeaf(int layer) {
        const Vector2 middle{_random.Range(0.0f, Size), _random.Range(0.0f, Size)};
        const float turn = _random.Range(0.0f, 2 * Pi), half = _length * _random.Range(0.35f, 0.6f);
        const Vector2 toTip{std::cos(turn), std::sin(turn)};
        const int reach = static_cast<int>(half / PixelSize) + 1;
        for (int y = -reach; y <= reach; ++y)
            for (int x = -reach; x <= reach; ++x) {
                const Vector2 off{static_cast<float>(x) * PixelSize, static_cast<float>(y) * PixelSize};
                const float along = Dot(off, toTip) / half;  // -1 at the stem, 1 at the tip
                const float aside = (off.X * toTip.Y - off.Y * toTip.X) / half;
                const float halfWidth = 0.62f * std::sqrt(std::max(1 + along, 0.0f)) * (1 - along);
                if (std::abs(aside) >= halfWidth) continue;
                // One side of the leaf is darker, which makes it look folded.
                const std::uint32_t light = aside > 0 ? 0xff000000 : 0xb0000000;
                Pixel(middle, x, y) = 0xffu << layer * 8 | light;
            }
    }

    // Returns the pixel that lies `right` pixels to the right of `place`, and `above` pixels above it. Beyond an edge,
    // the picture goes on at the opposite edge.
    std::uint32_t& Pixel(Vector2 place, int right, int above) {
        const auto at = [](float metres, int steps) {
            return (static_cast<int>(metres / PixelSize) + steps + Pixels) % Pixels;
        };
        return _picture->GetPixels()[static_cast<std::size_t>(at(place.Y, above) * Pixels + at(place.X, right))];
    }

    float _length;  // of a leaf, in metres
    std::shared_ptr<Texture> _picture = Texture::Create(Pixels, Pixels);
    Random _random{11};
};

}  // namespace

float WearStep(float roadLength) {
    // Each picture is stretched or shortened a little, so that a whole number of pictures fills the road.
    const float pictures = std::max(1.0f, std::round(roadLength / Length));
    const float metresOfPicture = roadLength / pictures;
    // Along one picture, the road's texture coordinate grows by this much: see content/shaders/road.glsl.
    constexpr float GrowthInPicture = 12.8f;
    return metresOfPicture / GrowthInPicture;  // the metres in which the coordinate grows by 1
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
    paint = road->Clone();  // it wears like the road, but lies a little nearer to the eye, or the road would hide it
    paint->SetFloat("Lift", Material::Named("road-paint")->GetFloat("Lift"));
    return paint;
}

}  // namespace vexa
