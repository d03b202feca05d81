/*
 * Merges roadside models into a few meshes for each square of land, so that they don't need a
 * renderer each. Add sorts a model's shapes into its square and gathers walls for what stops a
 * car. Finish turns all of this into renderers and one collider and then empties the store, so
 * nothing shows before it is called.
 */
#include "track/SceneryBatch.h"

#include "engine/Collider.h"
#include "engine/Physics.h"
#include "track/SceneryModel.h"
#include "track/Track.h"

namespace vexa {

namespace {

constexpr float SquareSize = 96;
constexpr float FarFrom = 150;    // metres from which the plain shapes are good enough
constexpr float SolidHeight = 5;  // of what stops a car

}  // namespace

SceneryBatch& SceneryBatch::Of(Track& track) {
    Object* object = track.RootObject->Find("Scenery");
    if (!object) object = &Object::Create("Scenery", track.RootObject);
    return object->GetOrAdd<SceneryBatch>();
}

void SceneryBatch::Add(const std::string& name, const Matrix4& place, const TrackBuilder& theme) {
    const SceneryModel& model = SceneryModel::Get(name, theme);
    const Vector3 at = place.Position();
    // Rounded down, not towards zero: an X of -10 belongs to square -1, while 10 belongs to square
    // 0.
    Square& square =
        _squares[{static_cast<int>(std::floor(at.X / SquareSize)), static_cast<int>(std::floor(at.Z / SquareSize))}];
    const bool isSame = model.Shape == model.FarShape && model.Far <= 0;
    (isSame ? square.Same : square.Near)->Append(*model.Shape, place);
    // A model whose Far is 120 goes into Near alone, as it isn't wanted beyond 150 metres. With 0
    // or 200 it gets its plain shape too.
    if (!isSame && (model.Far <= 0 || model.Far > FarFrom)) square.Far->Append(*model.FarShape, place);
    if (model.Solid <= 0) return;
    // Five upright faces round it.
    for (int i = 0; i < 5; ++i) {
        const auto corner = [&](int k, float y) {
            const float angle = 2 * Pi * static_cast<float>(k) / 5;
            return place.Point({std::sin(angle) * model.Solid, y, std::cos(angle) * model.Solid});
        };
        // Solid is the radius. The walls start 1 below the model's origin, and corner 5 falls on
        // corner 0, which closes the ring.
        _solid.Quad(corner(i + 1, -1), corner(i + 1, SolidHeight), corner(i, SolidHeight), corner(i, -1));
    }
}

MeshRenderer& SceneryBatch::Show(std::shared_ptr<const Mesh> mesh) {
    auto& renderer = Object::Create("Scenery square", &Owner()).Add<MeshRenderer>();
    renderer.SetMesh(std::move(mesh));
    return renderer;
}

void SceneryBatch::Finish() {
    for (auto& [key, square] : _squares) {
        for (const auto& mesh : {square.Near, square.Far, square.Same}) mesh->MergeParts();
        if (!square.Same->Indices.empty()) Show(square.Same);
        if (square.Near->Indices.empty()) continue;
        Show(square.Near).AddLevel(FarFrom, square.Far->Indices.empty() ? nullptr : square.Far);
    }
    _squares.clear();
    if (_solid.Indices.empty()) return;
    Object& solid = Object::Create("Solid scenery", &Owner());
    solid.SetLayer(Physics::Layer("LevelObjectCollider"));
    auto& collider = solid.Add<MeshCollider>();
    collider.SetSurface(&Surface::Named("Barrier"));
    collider.SetMesh(std::make_shared<Mesh>(std::move(_solid)));
    // A mesh that was moved from has no dependable content, so the next batch gets a fresh one.
    _solid = {};
}

}  // namespace vexa
