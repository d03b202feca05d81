#pragma once

#include <span>
#include <vector>

#include "engine/physics/Physics.h"

namespace engine {

// Where a ray of a bundle met the ground.
struct GroundHit {
    float Distance = 0;
    int Face = -1;  // for GroundPatch::NormalOf and OwnerOf; -1: nothing was met
};

// A bundle of parallel rays, which all point along Direction. Each ray starts beside Origin, at its own offsets along
// Right and Forward. These two axes are perpendicular to Direction.
struct RayBundle {
    Vector3 Origin, Right, Forward, Direction;                  // all but Origin are unit vectors
    std::span<const float> OffsetRight, OffsetForward, Length;  // one entry for each ray, in metres
    // Limits that no ray exceeds: two for its offsets, to either side, and one for its length.
    float MostRight = 0, MostForward = 0, Longest = 0;
    // How squarely the rays must meet a face for it to count as ground. The value is a cosine: 1 is straight on, and 0
    // is along the face.
    float LeastFacing = 0.1f;
};

// The solid ground near something that moves over it, for many short rays in each step. The faces of bodies are
// gathered anew in each step. Those of the fixed world are gathered with a margin round the region. They are kept until
// the region leaves the margin or the world changes.
class GroundPatch {
public:
    // Gathers the solid faces in the region. Call it in each step before casting. Colliders of `own` are left out.
    void Update(const Bounds& region, LayerMask layers, const Body* own);
    static constexpr std::size_t MostRays = 64;  // in one bundle
    // Finds the nearest face that each ray meets. Faces seen from behind don't count. The rays must lie inside the
    // region.
    void Cast(const RayBundle& rays, std::span<GroundHit> hits) const;

    Vector3 NormalOf(int face) const { return _faces[static_cast<std::size_t>(face)].Normal; }
    Collider* OwnerOf(int face) const { return _faces[static_cast<std::size_t>(face)].Owner; }

private:
    struct Face {
        Vector3 A, B, C, Normal;
        Bounds Box;
        Collider* Owner;
    };
    void GatherFixed(const Bounds& region, LayerMask layers);
    void AddFaces(Collider& collider, const Bounds& box);

    std::vector<Face> _faces;
    std::size_t _fixedFaces = 0;  // faces of the fixed world: they come first in _faces and stay
    Bounds _covered;              // where the fixed faces were gathered, with the margin
    LayerMask _layers = 0;
    std::uint32_t _worldVersion = 0;
};

}  // namespace engine
