#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "protocol/GhostData.h"

// Drives the same way in `seconds` instead of `before` seconds. Like the game, this notes a point ten times a second.
// No two drivers take exactly the same line, so the way is moved a little to the side, unless `isCopy` is true.
inline vexa::Data3D DriveAgain(const vexa::Data3D& path, float seconds, float before, bool isCopy = false) {
    constexpr float interval = 0.1f;
    const std::vector<vexa::DataPoint>& points = path.Points;
    const float pace = before / seconds, beside = isCopy ? 0 : 0.5f + std::fmod(seconds * 10, 2.0f);  // metres
    vexa::Data3D driven;
    for (int i = 0; static_cast<float>(i) * interval * pace <= points.back().TimeStamp; ++i) {
        const float now = static_cast<float>(i) * interval, then = now * pace;
        const auto next = std::ranges::upper_bound(points, then, {}, &vexa::DataPoint::TimeStamp);
        const vexa::DataPoint &to = next == points.end() ? points.back() : *next, &from = *(next - 1);
        const float part = next == points.end() ? 0 : (then - from.TimeStamp) / (to.TimeStamp - from.TimeStamp);
        vexa::DataPoint& point = driven.Points.emplace_back(from);
        point.X += (to.X - from.X) * part + beside;
        point.Y += (to.Y - from.Y) * part;
        point.Z += (to.Z - from.Z) * part;
        point.TimeStamp = now;
    }
    return driven;
}
