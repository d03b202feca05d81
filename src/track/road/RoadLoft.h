#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"
#include "engine/shapes/Spline.h"
#include "track/land/RoadMap.h"
#include "track/road/RoadWear.h"

namespace vexa {

class RoadSweep;
class TrackBuilder;

// The stretches of a road on which a RoadLayer stands.
enum class LayerPlace {
    Everywhere,
    Ground,  // not on bridges
    Bridge,
    Corner,
    Outside,  // on the outer side of corners
};
inline std::span<const std::string_view> NamesOf(LayerPlace) {
    static constexpr std::string_view names[] = {"Everywhere", "Ground", "Bridge", "Corner", "Outside"};
    return names;
}

// A point of a RoadLayer's cross-section. Between each point and the next, a strip runs along the road.
struct SectionPoint {
    float X = 0;          // metres to the right of the road's centre
    float Y = 0;          // metres above the road's centre
    std::string Color;    // of the strip between this point and the next
    bool Blends = false;  // across the strip, its colour turns into the next point's colour

    static void Describe(auto& type) {
        type.Field("X", &SectionPoint::X);
        type.Field("Y", &SectionPoint::Y);
        type.Field("Color", &SectionPoint::Color);
        type.Field("Blends", &SectionPoint::Blends);
    }
};

// Something that runs along a road, such as its surface, a kerb or a fence.
struct RoadLayer {
    std::string Material = "scenery";  // empty: not seen, only felt by cars
    std::vector<SectionPoint> Section;
    LayerPlace Place = LayerPlace::Everywhere;
    float Radius = 130;       // metres: the radius of the widest bend that counts as a corner
    bool Mirror = false;      // the layer stands on the left side, too
    float Stripe = 0;         // the length of a stripe in metres; 0 for no stripes
    std::string StripeColor;  // of every second stripe
    bool Level = false;       // upright on a banked road, too
    bool Caps = false;        // closed at both ends
    // With a value above 0, the layer doesn't run along the road. Instead, a post stands at each end of the stretch
    // that the layer would cover. The value is the length of a post along the road, in metres.
    float Post = 0;
    float PostsEvery = 0;  // metres between further posts from one end to the other; 0 for posts only at the ends
    bool CastsShadow = true;
    // The Surface that cars feel here; "Ground" stands for the theme's own. When empty, cars pass through the layer.
    std::string Surface;
    // The layer stops cars like a fence. Under a bridge it is lower than elsewhere, or it would reach into the bridge.
    bool IsWall = false;

    static void Describe(auto& type) {
        type.Field("Material", &RoadLayer::Material);
        type.Field("Section", &RoadLayer::Section);
        type.Field("Place", &RoadLayer::Place);
        type.Field("Radius", &RoadLayer::Radius);
        type.Field("Mirror", &RoadLayer::Mirror);
        type.Field("Stripe", &RoadLayer::Stripe);
        type.Field("StripeColor", &RoadLayer::StripeColor);
        type.Field("Level", &RoadLayer::Level);
        type.Field("Caps", &RoadLayer::Caps);
        type.Field("Post", &RoadLayer::Post);
        type.Field("PostsEvery", &RoadLayer::PostsEvery);
        type.Field("CastsShadow", &RoadLayer::CastsShadow);
        type.Field("Surface", &RoadLayer::Surface);
        type.Field("IsWall", &RoadLayer::IsWall);
    }
};

// Says which layers of the RoadLoft on the same object are the road itself: those whose Surface is `PhysicsMaterial`.
class ElementLoft : public Component {
public:
    std::string TypeId;  // unused: some templates set it
    std::string PhysicsMaterial = "Tarmac";

    static void Describe(auto& type) {
        type.Field("TypeId", &ElementLoft::TypeId);
        type.Field("PhysicsMaterial", &ElementLoft::PhysicsMaterial);
    }
};

// Sweeps a road along a path: its surface, kerbs, verges and barriers, for the eye and for the wheels.
class RoadLoft : public Component {
public:
    std::vector<RoadLayer> Layers;
    // The track editor shows the road on a board, from high above. There these layers take the place of `Layers`, as
    // they are broad enough to be seen from that height.
    std::vector<RoadLayer> BoardLayers;
    RoadWear Wear;
    Ref<SplineShape> Path;         // when not set, the SplineShape on the same object
    float Start = 0, Length = 1;   // the span of the path, as fractions of it
    std::vector<Vector2> Bridges;  // where each bridge starts and ends, as fractions of the path
    float Inset = 0;               // metres by which the road's sides lie nearer to its middle than the layers say
    std::vector<Mouth> Mouths;     // where other roads join this one

    void Build(const TrackBuilder& theme);
    // The mesh that wheels roll on; null before it is built.
    const std::shared_ptr<const Mesh>& GroundMesh() const { return _ground; }

    static void Describe(auto& type) {
        type.Field("Layers", &RoadLoft::Layers);
        type.Field("BoardLayers", &RoadLoft::BoardLayers);
        type.Field("Wear", &RoadLoft::Wear);
        type.Field("Path", &RoadLoft::Path);
        type.Field("Start", &RoadLoft::Start);
        type.Field("Length", &RoadLoft::Length);
        type.Field("Bridges", &RoadLoft::Bridges);
        type.Field("Inset", &RoadLoft::Inset);
        type.Field("Mouths", &RoadLoft::Mouths);
    }

private:
    void Show(const RoadSweep& sweep, const TrackBuilder& theme, bool usesBoardLayers);
    void MakeSolid(const RoadSweep& sweep);

    std::shared_ptr<const Mesh> _ground;
};

}  // namespace vexa
