#include "track/land/Ground.h"

#include "track/build/Track.h"

namespace vexa {

namespace {

constexpr float BelowRoad = 0.45f;                    // metres by which the ground passes under the road
constexpr float SeedStepX = 13.7f, SeedStepZ = 7.3f;  // metres by which each further seed moves hills and mountains

// One of eight directions, the same each time for that corner of the grid.
Vector2 Gradient(int x, int z) {
    auto hash = static_cast<std::uint32_t>(x) * 374761393u + static_cast<std::uint32_t>(z) * 668265263u;
    hash = (hash ^ hash >> 13) * 1274126177u;
    constexpr float d = 0.70710678f;
    constexpr Vector2 ways[8] = {{1, 0}, {d, d}, {0, 1}, {-d, d}, {-1, 0}, {-d, -d}, {0, -1}, {d, -d}};
    return ways[hash >> 20 & 7];
}

}  // namespace

float Noise(float x, float z) {
    const float cellX = std::floor(x), cellZ = std::floor(z);
    const int ix = static_cast<int>(cellX), iz = static_cast<int>(cellZ);
    const Vector2 in{x - cellX, z - cellZ};
    const auto slopeOf = [&](int dx, int dz) {
        return Dot(Gradient(ix + dx, iz + dz), in - Vector2{static_cast<float>(dx), static_cast<float>(dz)});
    };
    // Each corner of the cell has a slope of its own. Between the corners, the four slopes pass into each other.
    const float nearEdge = SmoothStep(slopeOf(0, 0), slopeOf(1, 0), in.X);
    const float farEdge = SmoothStep(slopeOf(0, 1), slopeOf(1, 1), in.X);
    constexpr float Stretch = 1.4f;  // to the range from -1 to 1
    return Stretch * SmoothStep(nearEdge, farEdge, in.Y);
}

Ground& Ground::Of(Track& track) {
    Object* object = track.RootObject->Find("Ground");
    if (!object) object = &Object::Create("Ground", track.RootObject);
    if (Ground* known = object->Get<Ground>()) return *known;
    auto& ground = object->Add<Ground>();
    ground._road = RoadMap(track);
    ground._area = ground._road.Area();
    // The land lies at the middle height of all roads: so low ones run through valleys and high ones over ridges.
    for (const RoadMap::Cut& cut : ground._road.Cuts())
        ground._level += cut.Frame.Position.Y / static_cast<float>(ground._road.Cuts().size());
    return ground;
}

void Ground::SetShape(const Relief& relief, std::vector<Bump> bumps, float seed) {
    _relief = relief;
    _bumps = std::move(bumps);
    _seed = seed;
}

bool Ground::IsHollow(float x, float z) const {
    return std::ranges::any_of(_bumps, [&](const Bump& bump) {
        return bump.Height < 0 && std::hypot(x - bump.Center.X, z - bump.Center.Z) < bump.Radius;
    });
}

float Ground::OutsideOf(float x, float z) const {
    return Length(Vector2{std::max({_area.Min.X - x, x - _area.Max.X, 0.0f}),
                          std::max({_area.Min.Z - z, z - _area.Max.Z, 0.0f})});
}

float Ground::BuiltHeight(float x, float z) const {
    const std::optional<float> built = _faces.HeightAt(x, z);
    return built ? *built : SmoothHeight(x, z);
}

bool Ground::IsSteep(float x, float z) const {
    constexpr float Beside = 2, Steepest = 0.75f;  // metres to each side; metres of rise per metre
    const float here = BuiltHeight(x, z);
    // Looks to both sides: a slope may begin or end right here.
    const float along =
        std::max(std::abs(BuiltHeight(x + Beside, z) - here), std::abs(BuiltHeight(x - Beside, z) - here));
    const float across =
        std::max(std::abs(BuiltHeight(x, z + Beside) - here), std::abs(BuiltHeight(x, z - Beside) - here));
    return std::hypot(along, across) > Steepest * Beside;
}

float Ground::BumpAt(float x, float z) const {
    float hill = 0, hollow = 0;
    for (const Bump& bump : _bumps) {
        if (std::abs(x - bump.Center.X) >= bump.Radius || std::abs(z - bump.Center.Z) >= bump.Radius) continue;
        const float away = std::hypot(x - bump.Center.X, z - bump.Center.Z) / bump.Radius;
        if (away >= 1) continue;
        // Level in the middle, then falling to 0 at the edge.
        const float height = bump.Height * SmoothStep(0, 1, std::min(1.0f, (1 - away) * 1.6f));
        hill = std::max(hill, height);
        hollow = std::min(hollow, height);
    }
    return hill + hollow;
}

float Ground::MountainAt(float x, float z) const {
    const float share = InverseLerp(_relief.MountainsFrom, _relief.MountainsTo, OutsideOf(x, z));
    if (share <= 0) return 0;
    const float alongX = (x + _seed * SeedStepX) / _relief.MountainSize;
    const float alongZ = (z + _seed * SeedStepZ) / _relief.MountainSize;
    // The noise passes 0 along winding lines: these become ridges.
    const float shape = 1 - std::abs(Noise(alongX, alongZ)) * 1.6f + 0.35f * Noise(alongX * 2.7f, alongZ * 2.7f);
    const float height = std::max(0.0f, shape * _relief.MountainHeight * SmoothStep(0, 1, share));
    if (_relief.Steps <= 0) return height;
    // Each terrace is level in its first half, then rises steeply to the next one.
    const float terrace = std::floor(height / _relief.Steps);
    const float shareOfTerrace = height / _relief.Steps - terrace;
    return _relief.Steps * (terrace + SmoothStep(0, 1, InverseLerp(0.5f, 1, shareOfTerrace)));
}

float Ground::SmoothHeight(float x, float z) const {
    const float seededX = x + _seed * SeedStepX, seededZ = z + _seed * SeedStepZ;
    float natural = _level;
    for (const Relief::Wave& wave : _relief.Waves)
        natural += wave.Height * Noise(seededX / wave.Size, seededZ / wave.Size);
    natural += BumpAt(x, z);
    natural += MountainAt(x, z);

    const RoadMap::Place road = _road.At(x, z);
    if (road.Distance >= RoadMap::Reach) return natural;
    // Beside a road on the ground (Hold is 1), the land has the `wanted` height. Below a long bridge (Hold is 0), the
    // land may lie lower than that, but not higher.
    const float wanted = road.Height - BelowRoad;
    const float besideRoad = Lerp(std::min(natural, wanted), wanted, road.Hold);
    // The further from the road, the more the land follows its natural shape.
    const float awayFromRoad = InverseLerp(_relief.Shoulder, _relief.Shoulder + _relief.Blend, road.Distance);
    return Lerp(besideRoad, natural, SmoothStep(0, 1, awayFromRoad));
}

}  // namespace vexa
