#pragma once

#include <memory>
#include <string>

#include "core/UseEngine.h"

namespace engine {
class Texture;
}

namespace vexa {

// A picture that the build took with the game's own camera. Null when there is no such picture, as after a build on a
// machine without graphics.
std::shared_ptr<engine::Texture> ReadPhotograph(const std::string& name);

// Begins to read the picture on a thread of its own, so that ReadPhotograph needn't wait later.
void ExpectPhotograph(const std::string& name);

}  // namespace vexa
