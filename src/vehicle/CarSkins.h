#pragma once

#include <memory>
#include <string>

#include "engine/Texture.h"

namespace vexa {

// The pictures that say where a body's three paints lie: red, green and blue. They are sprites, drawn once.
class CarSkins {
public:
    // Null for an unknown one.
    static std::shared_ptr<engine::Texture> Load(const std::string& sprite);
};

}  // namespace vexa
