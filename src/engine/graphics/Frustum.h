#pragma once

#include <array>
#include <cmath>

#include "engine/base/Math.h"

namespace engine {

// The six sides of what a view shows.
class Frustum {
public:
    // A frustum that everything touches.
    Frustum() = default;
    explicit Frustum(const Matrix4& viewProjection) {
        // The picture shows a point whose x, y and z lie between -w and w. Each of these six limits is a plane.
        const auto& m = viewProjection.M;
        const Vector4 x{m[0].X, m[1].X, m[2].X, m[3].X}, y{m[0].Y, m[1].Y, m[2].Y, m[3].Y};
        const Vector4 z{m[0].Z, m[1].Z, m[2].Z, m[3].Z}, w{m[0].W, m[1].W, m[2].W, m[3].W};
        int i = 0;
        for (const Vector4& axis : {x, y, z}) {
            _planes[i++] = {w.X + axis.X, w.Y + axis.Y, w.Z + axis.Z, w.W + axis.W};
            _planes[i++] = {w.X - axis.X, w.Y - axis.Y, w.Z - axis.Z, w.W - axis.W};
        }
    }

    // True when a box may reach into the frustum. `extent` is half the box's size.
    bool Touches(Vector3 center, Vector3 extent) const {
        for (const Vector4& plane : _planes) {
            const float reach =
                std::abs(plane.X) * extent.X + std::abs(plane.Y) * extent.Y + std::abs(plane.Z) * extent.Z;
            if (plane.X * center.X + plane.Y * center.Y + plane.Z * center.Z + plane.W < -reach) return false;
        }
        return true;
    }

private:
    std::array<Vector4, 6> _planes{};
};

}  // namespace engine
