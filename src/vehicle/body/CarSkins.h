#pragma once

#include <memory>
#include <string>

#include "engine/graphics/Texture.h"
#include "gamedata/CarValues.h"

namespace engine {
class Sprite;
}

namespace vexa {

// The pictures that say where a body's three paints lie: red, green and blue. They are sprites, drawn once.
class CarSkins {
public:
    // Null for an unknown sprite, and always without a screen.
    static std::shared_ptr<engine::Texture> Load(const std::string& sprite);
    // The picture as that car wears it: with what the skin prints on its doors.
    static std::shared_ptr<engine::Texture> Load(const std::string& sprite, const CarValues& values);
    // Null where a skin leaves the doors to the car's own prints.
    static const engine::Sprite* FindDoorPrint(const std::string& sprite);
    // A sprite's pixels as a texture of that width.
    static std::shared_ptr<engine::Texture> Draw(const engine::Sprite& sprite, int width);
};

}  // namespace vexa
