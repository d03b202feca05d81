/*
 * Loads a picture from PICTURES_FOLDER by its bare name; null for an unread file lets Photograph
 * fall back to its drawing.
 */
#include "core/widgets/Photographs.h"

#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"

namespace vexa {

std::shared_ptr<Texture> ReadPhotograph(const std::string& name) {
    const auto bytes = Files::Read(std::filesystem::path(PICTURES_FOLDER) / (name + ".png"));
    return bytes ? Texture::FromPng(*bytes) : nullptr;
}

}  // namespace vexa
