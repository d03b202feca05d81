#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/shapes/Loft.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Sweeps the layers of a road along its path, and holds the meshes that this makes.
class RoadSweep {
public:
    // What cars touch on a layer.
    struct Ground {
        std::string Surface;
        bool IsWall;
        auto operator<=>(const Ground&) const = default;
    };
    // What is seen: one mesh for each piece of road, in order. Layers that cast no shadow are in `Shadowless`.
    std::vector<std::shared_ptr<Mesh>> Shown, Shadowless;
    std::map<Ground, std::shared_ptr<Mesh>> Felt;  // by cars

    // Start and length are fractions of the path, and so are bridges and mouths (where other roads join). `inset`: how
    // many metres each half of the road is narrower than its layers are drawn.
    RoadSweep(const Spline& path, float start, float length, const std::vector<Vector2>& bridges,
              const std::vector<Mouth>& mouths, float inset);
    void Add(const RoadLayer& layer, const TrackBuilder& theme);

private:
    // Finds the cuts: the places along the path between which the road runs straight.
    void Cut(const Spline& path, float start, float length, const std::vector<Mouth>& mouths);
    std::size_t PieceAt(std::size_t cut) const;
    // Whether a bridge passes low over the cut.
    bool IsCovered(std::size_t cut, const Spline& path) const;
    // Whether the cut is such a place as the layer's Place names.
    bool HasPlace(const RoadLayer& layer, std::size_t cut, bool left) const;
    // Whether the layer stands at each cut, on that side of the road.
    std::vector<char> Stands(const RoadLayer& layer, bool left) const;
    // For a cut at which the layer stands: the distances at which the layer begins and ends. Where it reaches an end of
    // the road, that distance lies far outside.
    Vector2 EndsOf(const std::vector<char>& stands, std::size_t cut) const;
    void AddSide(const RoadLayer& layer, const TrackBuilder& theme, bool left);
    void AddPosts(const RoadLayer& layer, const LoftLayer& loft, const std::vector<char>& stands);

    std::vector<SplineFrame> _cuts;
    std::vector<float> _distances;  // of the cuts, along the path
    std::vector<char> _bridges;     // whether a cut is on a bridge
    std::vector<char> _mouths[2];   // whether a road joins at a cut: from the right, from the left
    // The cuts for fences, lower under bridges. No fence ends there, since cars that scrape along it would catch on the
    // end.
    std::vector<SplineFrame> _fenceCuts;
    float _inset;
    float _wearStep;  // metres of road over which its texture coordinates grow by 1
};

}  // namespace vexa
