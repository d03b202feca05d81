#include "track/land/LandPaint.h"

#include "engine/shapes/Mesh.h"
#include "track/build/TrackBuilder.h"
#include "track/land/TerrainGenerator.h"

namespace vexa {

namespace {

constexpr float VergeTo = 17, LandFrom = 34;  // metres from the road's centre
constexpr float ShoreHeight = 0.8f;           // metres above the water

// The colour at a place between 0 and the number of colours; the last is followed by the first.
Color Between(const std::vector<Color>& colors, float place) {
    const auto index = static_cast<std::size_t>(place);
    return Lerp(colors[index % colors.size()], colors[(index + 1) % colors.size()], place - static_cast<float>(index));
}

}  // namespace

LandPaint::LandPaint(const TerrainGenerator& settings, const TrackBuilder& theme, float water, float trackTop)
    : _patchSize(settings.PatchSize),
      _rockLayer(settings.RockLayer),
      _highFrom(trackTop + settings.HighFrom),
      _water(water) {
    for (const std::string& name : settings.Colors) _level.push_back(theme.PaletteColor(name));
    for (const std::string& name : settings.RockColors) _rock.push_back(theme.PaletteColor(name));
    if (_rock.empty()) _rock = _level;
    _high = settings.HighColor.empty() ? _level.front() : theme.PaletteColor(settings.HighColor);
    if (!settings.VergeColor.empty()) _verge = theme.PaletteColor(settings.VergeColor);
    _shore = settings.ShoreColor.empty() ? _level.front() : theme.PaletteColor(settings.ShoreColor);
}

std::uint32_t LandPaint::At(Vector3 corner, Vector3 middleOfFace, Vector3 normal, float toRoad) const {
    const float slope = InverseLerp(0.9f, 0.78f, normal.Y);  // 0: level ground, 1: rock
    constexpr float Deepest = -500;                          // metres: the layers of rock are counted from here
    const Color rock = slope > 0 ? Between(_rock, std::max(0.0f, (corner.Y - Deepest) / _rockLayer)) : Color{};
    if (slope < 1 && corner.Y < _water + ShoreHeight) return PackColor(_shore);
    // By the middle of the face, so that all its corners are high or none.
    if (middleOfFace.Y > _highFrom) return PackColor(Lerp(_high, rock, slope));
    if (slope >= 1) return PackColor(rock);
    // Level ground passes softly from one colour to the next.
    const float patch = Clamp01(Noise(corner.X / _patchSize, corner.Z / _patchSize) * 0.7f + 0.5f);
    const float lastPlace = static_cast<float>(_level.size()) - 1.001f;  // just short of the way back to the first
    Color level = Between(_level, patch * lastPlace);
    if (_verge) level = Lerp(*_verge, level, InverseLerp(VergeTo, LandFrom, toRoad));
    return PackColor(Lerp(level, rock, slope));
}

}  // namespace vexa
