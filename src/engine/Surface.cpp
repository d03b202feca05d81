/*
 * Keeps one Surface for each name in a map that is never freed, so pointers to them stay good even
 * while the program ends.
 */
#include "engine/Surface.h"

#include <map>
#include <memory>

namespace engine {

Surface& Surface::Named(std::string_view name) {
    static auto& surfaces = *new std::map<std::string, std::unique_ptr<Surface>, std::less<>>;
    const auto found = surfaces.find(name);
    if (found != surfaces.end()) return *found->second;
    auto made = std::make_unique<Surface>();
    made->Name = name;
    return *surfaces.emplace(made->Name, std::move(made)).first->second;
}

}  // namespace engine
