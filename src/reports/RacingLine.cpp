#include "reports/RacingLine.h"

#include <algorithm>
#include <cmath>

#include "core/UseEngine.h"

namespace vexa {

static constexpr float Step = 6;  // metres
static constexpr int Rounds = 6000;

// Each point in turn moves across the road to where the line bends least around it.
RacingLine::RacingLine(const Spline& center, float room) {
    const auto count = static_cast<std::size_t>(std::max(8.0f, center.Length() / Step));
    std::vector<Vector2> middle, right, line;
    for (std::size_t i = 0; i < count; ++i) {
        const SplineFrame frame = center.FrameAt(static_cast<float>(i) / static_cast<float>(count));
        middle.push_back({frame.Position.X, frame.Position.Z});
        const float flat = std::hypot(frame.Right.X, frame.Right.Z);
        right.push_back({frame.Right.X / flat, frame.Right.Z / flat});
    }
    line = middle;
    _aside.resize(count);
    const auto bend = [&](std::size_t i) {
        return line[(i + count - 1) % count] - line[i] * 2 + line[(i + 1) % count];
    };
    for (int round = 0; round < Rounds; ++round)
        for (std::size_t i = 0; i < count; ++i) {
            const Vector2 pull = bend((i + count - 1) % count) - bend(i) * 2 + bend((i + 1) % count);
            const float move = (pull.X * right[i].X + pull.Y * right[i].Y) / 6;
            _aside[i] = std::clamp(_aside[i] - move, -room, room);
            line[i] = middle[i] + right[i] * _aside[i];
        }
}

float RacingLine::AsideAt(float fraction) const {
    const float at = (fraction - std::floor(fraction)) * static_cast<float>(_aside.size());
    const auto i = static_cast<std::size_t>(at) % _aside.size();
    return Lerp(_aside[i], _aside[(i + 1) % _aside.size()], at - std::floor(at));
}

}  // namespace vexa
