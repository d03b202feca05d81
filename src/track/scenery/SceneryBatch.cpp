#include "track/scenery/SceneryBatch.h"

#include <ranges>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Grid.h"
#include "track/land/Ground.h"
#include "track/scenery/FootShades.h"
#include "track/scenery/Footprints.h"
#include "track/scenery/SceneryModel.h"
#include "track/scenery/SceneryPiece.h"

namespace vexa {

namespace {

constexpr float SquareSize = 96;     // metres
constexpr int SquaresAtOnce = 6;     // in one frame
constexpr float FarFrom = 95;        // metres from which the plain shapes are good enough
constexpr float SmallUntil = 110;    // metres from which small things are hidden
constexpr float SmallFadeOver = 22;  // metres before SmallUntil over which small things fade
constexpr float AtAGlance = 250;     // metres of road that a driver sees at once
constexpr float SolidHeight = 5;     // metres that the collider of a solid thing rises above the ground

// Five upright faces round a thing that stops cars.
void AddSolid(Mesh& mesh, const Matrix4& place, float radius) {
    const auto corner = [&](int k, float y) {
        const float angle = 2 * Pi * static_cast<float>(k) / 5;
        return place.Point({std::sin(angle) * radius, y, std::cos(angle) * radius});
    };
    for (int i = 0; i < 5; ++i)
        mesh.Quad(corner(i + 1, -1), corner(i + 1, SolidHeight), corner(i, SolidHeight), corner(i, -1));
}

}  // namespace

SceneryBatch& SceneryBatch::Of(Track& track) {
    Object* object = track.RootObject->Find("Scenery");
    if (!object) object = &Object::Create("Scenery", track.RootObject);
    auto& batch = object->GetOrAdd<SceneryBatch>();
    batch._isSeen = track.TrackBuilder->IsSeen;
    return batch;
}

// A board is a thing whose model has variants, such as an advertisement. Returns how far the nearest copy of this board
// stands from `at`, but never more than AtAGlance.
float SceneryBatch::DistanceToCopy(const SceneryModel& board, Vector3 at) const {
    float nearest = AtAGlance;
    for (const Board& other : _boards)
        if (other.Model == &board) nearest = std::min(nearest, Distance(other.At, at));
    return nearest;
}

// Of a board and its variants (`Kin`), takes the one whose nearest copy stands farthest away: nobody wants to read the
// same board on both sides of the road.
const SceneryModel& SceneryBatch::Choose(const std::string& name, Vector3 at, const TrackBuilder& theme) {
    const SceneryModel& wanted = SceneryModel::Get(name, theme);
    if (wanted.Kin.empty()) return wanted;
    const SceneryModel* best = &wanted;
    float furthest = DistanceToCopy(*best, at);
    for (const std::string& kin : wanted.Kin) {
        const SceneryModel& other = SceneryModel::Get(kin, theme);
        const float away = DistanceToCopy(other, at);
        if (away <= furthest) continue;
        best = &other;
        furthest = away;
    }
    _boards.push_back({best, at});
    return *best;
}

void SceneryBatch::Add(const std::string& name, const Matrix4& place, const TrackBuilder& theme, bool isInReach) {
    const SceneryModel& model = Choose(name, place.Position(), theme);
    const bool stopsCars = isInReach && model.Solid > 0;
    _added.push_back({&model, place, stopsCars});
}

// Puts each thing into its square, and leaves out things for which there is no room. Things that stop cars always stay.
// When two other things need the same space, the one that was added later stays: themes add grass first and boards
// last.
void SceneryBatch::SortIntoSquares() {
    // In metres. A thing that is placed larger than its model also takes more room.
    const auto roomOf = [](const Thing& thing) {
        return Distance(thing.Place.Point({thing.Model->Room, 0, 0}), thing.Place.Position());
    };
    Footprints footprints;
    for (const Thing& thing : _added)
        if (thing.IsSolid) footprints.Take(thing.Place.Position(), roomOf(thing));
    for (const Thing& thing : _added | std::views::reverse) {
        const Vector3 at = thing.Place.Position();
        if (!thing.IsSolid && thing.Model->Room > 0) {
            if (!footprints.IsFree(at, roomOf(thing))) continue;
            footprints.Take(at, roomOf(thing));
        }
        _squares[{CellAt(at.X, SquareSize), CellAt(at.Z, SquareSize)}].push_back(thing);
    }
    _added.clear();
}

void SceneryBatch::ShowSquare(const Square& square) {
    if (!_isSeen) return;
    enum Group {
        Same,     // things with one shape for all distances
        Near,     // the fine shapes of things that also have a plain shape
        Far,      // the plain shapes of the things in Near; at any distance, these shapes cast the shadows
        Small,    // things that are left out from afar, and cast no shadow
        Upright,  // things that are left out from afar, but high enough to cast a shadow
    };
    const auto groupOf = [](const SceneryModel& model) {
        if (model.IsSmall) return model.IsUpright ? Upright : Small;
        return model.Shape == model.FarShape ? Same : Near;
    };
    // The shape that a thing adds to the mesh of a group; null when it adds nothing there.
    const auto shapeOf = [&](const Thing& thing, Group group) -> const Mesh* {
        const SceneryModel& model = *thing.Model;
        const Group own = groupOf(model);
        if (group == own) return model.Shape.get();
        if (group == Far && own == Near) return model.FarShape.get();
        return nullptr;
    };
    const auto merge = [&](Group group) {
        auto mesh = std::make_shared<Mesh>();
        std::size_t vertices = 0, indices = 0;
        for (const Thing& thing : square)
            if (const Mesh* shape = shapeOf(thing, group))
                vertices += shape->Vertices.size(), indices += shape->Indices.size();
        mesh->Vertices.reserve(vertices);
        mesh->Indices.reserve(indices);
        for (const Thing& thing : square)
            if (const Mesh* shape = shapeOf(thing, group)) mesh->Append(*shape, thing.Place);
        mesh->MergeParts();
        return mesh;
    };
    const auto show = [&](std::shared_ptr<const Mesh> mesh) -> MeshRenderer& {
        auto& renderer = Object::Create("Scenery square", &Owner()).Add<MeshRenderer>();
        renderer.SetMesh(std::move(mesh));
        return renderer;
    };
    if (const auto same = merge(Same); !same->Indices.empty()) show(same);
    if (const auto near = merge(Near); !near->Indices.empty()) show(near).AddLevel(FarFrom, merge(Far));
    for (const Group group : {Small, Upright}) {
        const auto mesh = merge(group);
        if (mesh->Indices.empty()) continue;
        MeshRenderer& renderer = show(mesh);
        renderer.CastsShadow = group == Upright;
        renderer.AddLevel(SmallUntil, nullptr);
        renderer.FadesOver = SmallFadeOver;
    }
}

void SceneryBatch::MakeSolid() {
    auto mesh = std::make_shared<Mesh>();
    for (const Thing& thing : _shown)
        if (thing.IsSolid) AddSolid(*mesh, thing.Place, thing.Model->Solid);
    if (mesh->Indices.empty()) return;
    Object& solid = Object::Create("Solid scenery", &Owner());
    solid.SetLayer(Physics::Layer("LevelObjectCollider"));
    auto& collider = solid.Add<MeshCollider>();
    collider.SetSurface(&Surface::Named("Barrier"));
    collider.SetMesh(mesh);
}

void SceneryBatch::ShadeFeet(Track& track) {
    if (!_isSeen) return;
    FootShades shades(Ground::Of(track));
    for (const Thing& thing : _shown) shades.Add(*thing.Model, thing.Place);
    for (const ObjectOnTrack* object : track.ObjectsOnTrack) {
        const SceneryPiece* piece = object ? object->Owner().Get<SceneryPiece>() : nullptr;
        if (piece && piece->StandsOnGround)
            shades.Add(SceneryModel::Get(piece->Model, *track.TrackBuilder), object->Owner().World());
    }
    shades.Show(Owner());
}

bool SceneryBatch::ShowNext() {
    SortIntoSquares();  // only the things that were added since the last call
    for (int i = 0; i < SquaresAtOnce && !_squares.empty(); ++i) {
        const auto first = _squares.begin();
        ShowSquare(first->second);
        _shown.insert(_shown.end(), first->second.begin(), first->second.end());
        _squares.erase(first);
    }
    return !_squares.empty();
}

void SceneryBatch::Finish(Track& track) {
    while (ShowNext()) {
    }
    MakeSolid();
    ShadeFeet(track);
    _shown.clear();
}

}  // namespace vexa
