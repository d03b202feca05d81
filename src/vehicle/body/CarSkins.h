#pragma once

#include <memory>
#include <string>

#include "engine/graphics/Texture.h"
#include "gamedata/CarValues.h"

namespace engine {
class Sprite;
}

namespace vexa {

// A skin is a picture that says where each of a car's three paints lies on the body: the first paint where the picture
// is red, the second where it is green, the third where it is blue. Skins are sprites, and each is drawn only once.
class CarSkins {
public:
    // Null for an unknown sprite, and always without a screen.
    static std::shared_ptr<engine::Texture> Load(const std::string& sprite);
    // The skin as that car model wears it. Some skins have a print for the front doors, which is added at the place
    // where this model has its doors.
    static std::shared_ptr<engine::Texture> Load(const std::string& sprite, const CarValues& values);
    // The print that a skin has for the front doors. Null when it has none: then the car keeps its own decals.
    static const engine::Sprite* FindDoorPrint(const std::string& sprite);
    // A sprite's pixels as a texture of that width.
    static std::shared_ptr<engine::Texture> Draw(const engine::Sprite& sprite, int width);
};

}  // namespace vexa
