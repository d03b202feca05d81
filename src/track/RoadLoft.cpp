/*
 * Sweeps the cross-sections of a road's layers along a spline, and makes meshes to draw and
 * colliders to drive on. Build cuts the spline into frames, then finds the distance of each cut
 * and whether it lies on a bridge. For each layer and side, Stands tells at which cuts the layer
 * exists, and MakeSection gives its profile. Each unbroken run of cuts is then lofted. Drawn
 * meshes are divided by distance, while colliders are gathered by surface over the whole length.
 */
#include "track/RoadLoft.h"

#include <map>

#include "engine/Collider.h"
#include "engine/Loft.h"
#include "engine/MeshRenderer.h"
#include "engine/Physics.h"
#include "track/TrackBuilder.h"

namespace vexa {

namespace {

constexpr float PieceLength = 120;  // metres of road that are drawn or left out together
constexpr float KerbEnds = 18;      // metres by which kerbs reach out of a corner
constexpr float BarrierEnds = 45;   // the same for barriers: cars are carried wide behind it

std::vector<LoftPoint> MakeSection(const RoadLayer& layer, const TrackBuilder& theme, bool left) {
    std::vector<LoftPoint> section;
    for (const SectionPoint& point : layer.Section)
        section.push_back({left ? -point.X : point.X, point.Y,
                           point.Color.empty() ? 0xffffffff : PackColor(theme.PaletteColor(point.Color))});
    // Negating X alone would turn the faces inside out, so the mirrored section also has to run
    // the other way.
    if (!left) return section;
    // Turned round, each strip starts at its other end and takes its colour along.
    std::ranges::reverse(section);
    // A point's colour belongs to the strip that starts there. Points A, B, C with strips AB and
    // BC become C, B, A: C must take B's colour, and B must take A's.
    for (std::size_t i = 0; i + 1 < section.size(); ++i) section[i].Color = section[i + 1].Color;
    return section;
}

// Whether the layer stands at each cut, on that side.
std::vector<char> Stands(const RoadLayer& layer, const std::vector<SplineFrame>& cuts, const std::vector<float>& at,
                         const std::vector<char>& bridges, bool left) {
    std::vector<char> stands(cuts.size(), layer.Place == LayerPlace::Everywhere);
    // A bridge lies on the land at both ends, or a gap would stay between them.
    const auto reachesBridge = [&](std::size_t i) {
        // A strip needs both of its cuts. If only cut 5 is on a bridge, ground layers stop at 4
        // and start again at 6, so the bridge layer has to stand at 4, 5 and 6.
        return bridges[i] || (i > 0 && bridges[i - 1]) || (i + 1 < cuts.size() && bridges[i + 1]);
    };
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        const float radius = cuts[i].Radius;
        // A radius of 0 means a straight road, not an infinitely tight corner.
        const bool isCorner = radius != 0 && std::abs(radius) < layer.Radius;
        // With a positive radius the left side is the outside, with a negative one the right side.
        const bool isOutside = left == (radius > 0);
        const bool here = (layer.Place == LayerPlace::Ground && !bridges[i]) ||
                          (layer.Place == LayerPlace::Bridge && reachesBridge(i)) ||
                          (layer.Place == LayerPlace::Corner && isCorner) ||
                          (layer.Place == LayerPlace::Outside && isCorner && isOutside && !bridges[i]);
        if (!here) continue;
        const float ends = layer.Place == LayerPlace::Corner    ? KerbEnds
                           : layer.Place == LayerPlace::Outside ? BarrierEnds
                                                                : 0;
        stands[i] = true;
        // The test comes before the decrement, so the unsigned index stops at 0. With cuts 5
        // metres apart, a kerb gets 3 more cuts on each side: 15 is below 18, but 20 isn't.
        for (std::size_t k = i; k-- > 0 && at[i] - at[k] < ends;) stands[k] = true;
        for (std::size_t k = i + 1; k < cuts.size() && at[k] - at[i] < ends; ++k) stands[k] = true;
    }
    // The lengthened ends may have run onto a bridge, so they are taken off again there.
    if (layer.Place == LayerPlace::Outside)
        for (std::size_t i = 0; i < cuts.size(); ++i) stands[i] = stands[i] && !bridges[i];
    return stands;
}

struct Ground {
    std::string Surface;
    bool IsWall;
    auto operator<=>(const Ground&) const = default;
};

}  // namespace

void RoadLoft::Build(const TrackBuilder& theme) {
    if (!Path) Path = Owner().Get<SplineShape>();
    if (!Path || Path->Splines.empty()) return;
    const Spline& path = Path->Splines.front();
    const std::vector<SplineFrame> cuts = CutSpline(path, Start, Length);
    if (cuts.size() < 2) return;

    const float first = Start * path.Length();
    std::vector<float> at{first};
    std::vector<char> bridges;
    // Measured in straight lines from cut to cut, starting at the stretch's own place on the
    // spline.
    for (std::size_t i = 1; i < cuts.size(); ++i)
        at.push_back(at.back() + Distance(cuts[i - 1].Position, cuts[i].Position));
    for (const float distance : at) {
        // A stretch may run past the spline's end: 1.05 lengths become 0.05, which is how bridges
        // are given.
        const float fraction = std::fmod(distance / path.Length(), 1.0f);
        bridges.push_back(std::ranges::any_of(
            Bridges, [&](Vector2 bridge) { return fraction >= bridge.X - 1e-3f && fraction <= bridge.Y + 1e-3f; }));
    }

    // One more than the full pieces, so that the last cut has a piece too: 300 metres give 3.
    const auto pieces = static_cast<std::size_t>((at.back() - first) / PieceLength) + 1;
    std::vector<std::shared_ptr<Mesh>> shown(pieces);
    for (auto& mesh : shown) mesh = std::make_shared<Mesh>();
    std::map<Ground, std::shared_ptr<Mesh>> felt;

    for (const RoadLayer& layer : Layers) {
        for (const bool left : {false, true}) {
            if (left && !layer.Mirror) continue;
            LoftLayer sweep;
            sweep.Material = layer.Material;
            sweep.Section = MakeSection(layer, theme, left);
            sweep.Stripe = layer.Stripe;
            sweep.OtherColor =
                layer.StripeColor.empty() ? 0xffffffff : PackColor(theme.PaletteColor(layer.StripeColor));
            sweep.Level = layer.Level;
            sweep.Caps = layer.Caps;
            const std::vector<char> stands = Stands(layer, cuts, at, bridges, left);
            for (std::size_t i = 0; i + 1 < cuts.size();) {
                if (!stands[i] || !stands[i + 1]) {
                    ++i;
                    continue;
                }
                // A run belongs to the piece in which its first cut lies.
                const auto piece = static_cast<std::size_t>((at[i] - first) / PieceLength);
                std::size_t end = i + 1;
                // The run takes in the first cut beyond the border. With cuts at 0, 50, 100, 150
                // and 200, the first run ends at 150 and the next starts there, so the pieces meet
                // without a gap.
                while (end + 1 < cuts.size() && stands[end + 1] &&
                       static_cast<std::size_t>((at[end] - first) / PieceLength) == piece)
                    ++end;
                const std::span span(cuts.data() + i, end - i + 1);
                if (!layer.Material.empty()) BuildLoft(span, sweep, at[i], *shown[piece]);
                if (!layer.Surface.empty()) {
                    // Layers with the same surface share one collider mesh, but walls are kept
                    // apart because they go on another physics layer.
                    auto& mesh = felt[{layer.Surface == "Ground" ? theme.Ground : layer.Surface, layer.IsWall}];
                    if (!mesh) mesh = std::make_shared<Mesh>();
                    BuildLoft(span, sweep, at[i], *mesh);
                }
                i = end;
            }
        }
    }

    for (const auto& mesh : shown) {
        if (mesh->Indices.empty()) continue;
        mesh->MergeParts();
        Object::Create("Road piece", &Owner()).Add<MeshRenderer>().SetMesh(mesh);
    }
    const ElementLoft* element = Owner().Get<ElementLoft>();
    for (const auto& [ground, mesh] : felt) {
        // Keys in the map are unique, so at most one mesh goes onto this object itself and is kept
        // in _ground. The others get child objects.
        const bool isRoad = element && ground.Surface == element->PhysicsMaterial && !ground.IsWall;
        Object& holder = isRoad ? Owner() : Object::Create(ground.Surface, &Owner());
        holder.SetLayer(Physics::Layer(ground.IsWall ? "LevelObjectCollider" : "Track"));
        auto& collider = holder.Add<MeshCollider>();
        collider.SetSurface(&Surface::Named(ground.Surface));
        collider.SetMesh(mesh);
        if (isRoad) _ground = mesh;
    }
}

static RegisterComponent<ElementLoft> registeredElement("ElementLoft");
static RegisterComponent<RoadLoft> registeredLoft("RoadLoft");

}  // namespace vexa
