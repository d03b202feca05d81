#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/shapes/Loft.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Makes the meshes of a road. A road consists of layers, such as its surface, kerbs and fences. Each layer has a
// cross-section, which is swept along the road's path.
//
// The path is cut across every few metres, and the road runs straight from cut to cut. Many layers stand only on some
// stretches, as on bridges or in corners. So it is found out for each cut whether a layer stands there.
class RoadSweep {
public:
    // What cars feel of a layer. Layers that feel the same share a mesh.
    struct Ground {
        std::string Surface;
        bool IsWall;
        auto operator<=>(const Ground&) const = default;
    };
    // What is seen. The road is divided into pieces, each of which is drawn or left out as a whole: both lists hold a
    // mesh for each piece. Layers that cast no shadow are in `Shadowless`.
    std::vector<std::shared_ptr<Mesh>> Shown, Shadowless;
    // What cars touch.
    std::map<Ground, std::shared_ptr<Mesh>> Felt;

    // The road covers the path from `start` on, for `length`. It has bridges, and mouths, where other roads join. All
    // of these are given as fractions of the path. A narrow road has an `inset`: each of its sides lies that many
    // metres nearer to its middle than the layers say.
    RoadSweep(const Spline& path, float start, float length, const std::vector<Vector2>& bridges,
              const std::vector<Mouth>& mouths, float inset);
    // Adds the layer to the meshes. A layer with Mirror is also added on the left side of the road.
    void Add(const RoadLayer& layer, const TrackBuilder& theme);

private:
    // Finds the cuts, and marks those at which other roads join.
    void Cut(const Spline& path, float start, float length, const std::vector<Mouth>& mouths);
    // The number of the piece that the cut belongs to.
    std::size_t PieceAt(std::size_t cut) const;
    // Whether another stretch of this road passes over the cut, so low that a high fence would reach into it.
    bool IsCovered(std::size_t cut, const Spline& path) const;

    void AddSide(const RoadLayer& layer, const TrackBuilder& theme, bool left);
    // For each cut, whether the layer stands there.
    std::vector<char> Stands(const RoadLayer& layer, bool left) const;
    // Whether the layer's Place, such as Bridge or Corner, fits this cut.
    bool HasPlace(const RoadLayer& layer, std::size_t cut, bool left) const;
    // The layer stands at this cut, and on a stretch of road around it. Returns where that stretch begins and ends, in
    // metres along the path. A stretch that reaches the road's own end counts as going on far beyond it.
    Vector2 EndsOfStretch(const std::vector<char>& stands, std::size_t cut) const;
    // Adds a layer that consists of single posts.
    void AddPosts(const RoadLayer& layer, const LoftLayer& loft, const std::vector<char>& stands);

    std::vector<SplineFrame> _cuts;
    // The same cuts, but for fences. Under a bridge their Up is shorter, which makes the fence so low that it doesn't
    // reach into the bridge. A gap in the fence would be worse: cars that scrape along the fence would catch on its
    // end.
    std::vector<SplineFrame> _fenceCuts;
    // Of each cut:
    std::vector<float> _distances;  // metres along the path
    std::vector<char> _bridges;     // whether it is on a bridge
    std::vector<char> _mouths[2];   // whether another road joins there, from the right [0] and from the left [1]

    float _inset;
    float _uvLength;  // metres of road over which the texture coordinates grow by 1
};

}  // namespace vexa
