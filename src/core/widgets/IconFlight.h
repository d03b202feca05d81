#pragma once

#include <string>

namespace engine {
class Rect;
}

namespace vexa {

// Little pictures burst out of one place of the interface and stream to another. They arrive after `IconFlightSeconds`.
inline constexpr float IconFlightSeconds = 0.75f;
void FlyIcons(const std::string& sprite, int count, const engine::Rect& from, const engine::Rect& to);

}  // namespace vexa
