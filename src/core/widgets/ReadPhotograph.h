#pragma once

#include <memory>
#include <string>

#include "core/UseEngine.h"

namespace engine {
class Texture;
}

namespace vexa {

// A picture that the build took with the game's own camera; null where there was no graphics for it.
std::shared_ptr<engine::Texture> ReadPhotograph(const std::string& name);

// Begins to read the picture on a thread of its own, so that ReadPhotograph needn't wait later.
void ExpectPhotograph(const std::string& name);

}  // namespace vexa
