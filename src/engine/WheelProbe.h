#pragma once

#include <vector>

#include "engine/Physics.h"

namespace engine {

// Many short rays into one small region, as a wheel needs them: what the region touches is gathered once,
// and each ray is tested against that alone.
class WheelProbe {
public:
    // Gathers every solid collider of these layers that the region touches.
    void Gather(const Bounds& region, LayerMask layers);
    bool IsEmpty() const { return _triangles.empty() && _others.empty(); }
    // The nearest hit; the ray must lie inside the gathered region.
    RayHit Ray(Vector3 origin, Vector3 direction, float length) const;

private:
    struct Triangle {
        Vector3 A, Ab, Ac, Normal;
        Collider* Owner;
    };
    std::vector<Triangle> _triangles;
    std::vector<Collider*> _others;
};

}  // namespace engine
