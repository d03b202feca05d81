#include "track/land/LandPaint.h"

#include "engine/shapes/Mesh.h"
#include "track/build/TrackBuilder.h"
#include "track/land/TerrainGenerator.h"

namespace vexa {

namespace {

constexpr float VergeTo = 17, LandFrom = 34;  // metres from the road's centre; between them, verge passes into land
constexpr float ShoreHeight = 0.8f;           // metres above the water up to which the ground is shore

// Place 0 is the first colour, 1 the second, and 0.5 a blend of both. After the last one, the first comes again.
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

std::uint32_t LandPaint::At(Vector3 corner, Vector3 middle, Vector3 normal, float toRoad) const {
    const float steep = InverseLerp(0.9f, 0.78f, normal.Y);  // 0: level ground; 1: bare rock; between: some of both
    const bool isShore = corner.Y < _water + ShoreHeight;
    if (isShore && steep < 1) return PackColor(_shore);
    const Color rock = steep > 0 ? RockAt(corner.Y) : Color{};
    // The middle of a triangle decides for all its corners whether they are high land. So high land has a sharp edge.
    const bool isHigh = middle.Y > _highFrom;
    if (isHigh) return PackColor(Lerp(_high, rock, steep));
    if (steep >= 1) return PackColor(rock);
    return PackColor(Lerp(LevelAt(corner, toRoad), rock, steep));
}

Color LandPaint::RockAt(float height) const {
    constexpr float Deepest = -500;  // metres: the layers are counted from here
    return Between(_rock, std::max(0.0f, (height - Deepest) / _rockLayer));
}

// Level ground passes softly from one of its colours to the next. Towards a road it passes into the verge's colour.
Color LandPaint::LevelAt(Vector3 corner, float toRoad) const {
    const float patch = Clamp01(Noise(corner.X / _patchSize, corner.Z / _patchSize) * 0.7f + 0.5f);
    // This is a little less than the last colour's place. Beyond that place, Between would blend into the first colour.
    const float lastPlace = static_cast<float>(_level.size()) - 1.001f;
    const Color level = Between(_level, patch * lastPlace);
    return _verge ? Lerp(*_verge, level, InverseLerp(VergeTo, LandFrom, toRoad)) : level;
}

}  // namespace vexa
