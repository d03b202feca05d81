#pragma once

#include <string>

#include "engine/base/Math.h"

namespace engine {
class Rect;
}

namespace vexa {

// Little pictures burst out of one place of the interface and stream to another.
void FlyIcons(const std::string& sprite, int count, const engine::Rect& from, const engine::Rect& to);
// `from` is a place on the screen.
void FlyIcons(const std::string& sprite, int count, engine::Vector2 from, const engine::Rect& to);
// For callers that work out `count` from an amount: fewer icons would look poor. FlyIcons itself takes any count.
inline constexpr int FewestIcons = 20;

}  // namespace vexa
