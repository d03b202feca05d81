#include "trackeditor/show/BoardPlants.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/graphics/MeshRenderer.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/TrackBuilder.h"
#include "track/scenery/RoadSideObjectGenerator.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {

static RegisterComponent<BoardPlants> registered("BoardPlants");

// Plants of the theme that grow between `nearest` and `furthest` metres from its roads. Things that face the road
// (advertisements, posts, people) are left out.
static std::vector<std::string> ModelsOf(const TrackBuilder& theme, float nearest, float furthest) {
    std::vector<std::string> models;
    for (const auto* row : theme.Owner().GetAllInChildren<RoadSideObjectGenerator>(InactiveToo))
        if (!row->FacesRoad && row->Clearance >= nearest && row->Clearance < furthest)
            models.insert(models.end(), row->ObjectSources.begin(), row->ObjectSources.end());
    return models;
}

void BoardPlants::Grow(const GridGraph& grid, const TrackBuilder& theme) {
    for (Plant& plant : _plants)
        if (plant.Shown) plant.Shown->Destroy();
    _plants.clear();
    // In every theme, small plants grow near the road and large ones farther away.
    const std::vector<std::string> small = ModelsOf(theme, 14, 20), large = ModelsOf(theme, 20, 40);
    if (small.empty() || large.empty()) return;
    Random random(5);  // always the same seed, and so the same plants
    const float half = grid.Step() / 2;
    // The middles of the cells belong to the road and its signs. So plants stand around the corners: often a large one,
    // and up to two small ones.
    for (const GridNode& node : grid.Nodes) {
        const Vector3 corner = node.Position + Vector3{half, 0, half};
        const auto near = [&](float stray) {
            return corner + Vector3{random.Range(-stray, stray), 0, random.Range(-stray, stray)};
        };
        if (random.Value() < 0.6f) Add(random.Pick(large), near(6), random.Range(11.0f, 17.0f), theme, random);
        for (int i = random.Range(0, 3); i > 0; --i)
            Add(random.Pick(small), near(14), random.Range(5.0f, 9.0f), theme, random);
    }
}

// Enlarges the plant: from far above it would be a dot in its true size.
void BoardPlants::Add(const std::string& name, Vector3 at, float width, const TrackBuilder& theme, Random& random) {
    constexpr float LargestScale = 3;  // times its true size
    constexpr float Highest = 18;      // metres
    const SceneryModel& model = SceneryModel::Get(name, theme);
    const Vector3 size = model.Shape->GetBounds().Size();
    const float widest = std::max({size.X, size.Z, 0.1f});
    const float scale = std::min({width / widest, Highest / std::max(size.Y, 0.1f), LargestScale});
    Object& plant = Object::Create(name, &Owner());
    plant.SetPlace(at, Quaternion::Euler(0, random.Range(0.0f, 360.0f), 0));
    plant.SetLocalScale({scale, scale, scale});
    plant.Add<MeshRenderer>().SetMesh(model.FarShape);
    _plants.push_back({&plant, (widest / 2 + size.Y / 2) * scale});  // a tall plant also hides land behind it
}

void BoardPlants::MakeRoomFor(const Track& track) {
    struct Taken {
        Vector3 At;
        float Reach;
    };
    constexpr float Step = 8, RoadReach = 14;  // metres
    std::vector<Taken> taken;
    if (const Spline* road = track.CenterLine())
        for (float at = 0; at < road->Length(); at += Step)
            taken.push_back({road->FrameAt(at / road->Length()).Position, RoadReach});
    for (const ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) taken.push_back({object->Owner().Position(), object->Size});
    for (const Plant& plant : _plants) {
        if (!plant.Shown) continue;
        const Vector3 at = plant.Shown->Position();
        plant.Shown->SetActive(std::ranges::none_of(taken, [&](const Taken& other) {
            const float x = other.At.X - at.X, z = other.At.Z - at.Z, apart = other.Reach + plant.Reach;
            return x * x + z * z < apart * apart;
        }));
    }
}

}  // namespace vexa
