#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "track/road/TrackPathGenerator2.h"

namespace vexa {

// The first of the generator's block templates with that type; null without one.
inline TrackBlockSource* GetBlockById(const TrackPathGenerator2& generator, std::string_view typeId) {
    for (TrackBlockSource* source : generator.TrackBlockSources)
        if (source && source->TypeId == typeId) return source;
    return nullptr;
}

// Appends a knot to the spline for each point, and returns the new knots. They have no handles and no bank. `place`
// is the matrix that takes the points into the spline's space.
inline std::vector<std::shared_ptr<Knot>> AddToSpline(const Matrix4& place, const std::vector<Vector3>& points,
                                                      Spline& spline) {
    const std::size_t before = spline.Knots.size();
    for (const Vector3 local : points) {
        const Vector3 point = place.Point(local);
        spline.Add(point, point, point);
    }
    return {spline.Knots.begin() + static_cast<std::ptrdiff_t>(before), spline.Knots.end()};
}

}  // namespace vexa
