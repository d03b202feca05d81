#pragma once

#include <memory>

#include "core/UseEngine.h"

namespace vexa {

namespace TextureUtils {
enum class TextureRotation { Up, Down, Left, Right };
inline constexpr std::string_view TextureRotationNames[] = {"Up", "Down", "Left", "Right"};
constexpr std::span<const std::string_view> NamesOf(TextureRotation) { return TextureRotationNames; }
}  // namespace TextureUtils

// The prints on a body: the first picture lies at the first position, and so on.
struct DecalData {
    // Where the upper right corner of each print lies, in pixels from the lower left corner of the body's picture.
    std::vector<Vector2> Position;
    std::vector<std::string> Texture;  // sprites
    std::vector<TextureUtils::TextureRotation> Rotation;

    // Prints that have a position, a texture and a rotation.
    std::size_t TextureCount() const { return std::min({Position.size(), Texture.size(), Rotation.size()}); }

    static void Describe(auto& type) {
        type.Field("Position", &DecalData::Position);
        type.Field("Texture", &DecalData::Texture);
        type.Field("Rotation", &DecalData::Rotation);
    }
};

}  // namespace vexa
