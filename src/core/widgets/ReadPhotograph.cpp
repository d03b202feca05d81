#include "core/widgets/ReadPhotograph.h"

#include <future>
#include <map>

#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"

namespace vexa {

// Pictures that other threads read ahead, by name.
static std::map<std::string, std::future<std::shared_ptr<Texture>>> expected;

// PICTURES_FOLDER is the folder into which the build has put the pictures. CMakeLists.txt defines it.
static std::shared_ptr<Texture> Read(const std::string& name) {
    const auto bytes = Files::Read(std::filesystem::path(PICTURES_FOLDER) / (name + ".png"));
    return bytes ? Texture::FromPng(*bytes) : nullptr;
}

std::shared_ptr<Texture> ReadPhotograph(const std::string& name) {
    auto begun = expected.extract(name);
    return begun ? begun.mapped().get() : Read(name);
}

void ExpectPhotograph(const std::string& name) { expected[name] = std::async(std::launch::async, Read, name); }

}  // namespace vexa
