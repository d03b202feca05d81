/*
 * Looks surfaces up by name in one program-wide table and fills each new entry from the JSON
 * configuration.
 */
#include "engine/physics/Surface.h"

#include <map>
#include <memory>

#include "engine/base/Files.h"
#include "engine/base/text/Describe.h"

namespace engine {

Surface& Surface::Named(std::string_view name) {
    // Never destroyed: colliders point to surfaces until the program ends.
    static auto& surfaces = *new std::map<std::string, std::unique_ptr<Surface>, std::less<>>;
    const auto found = surfaces.find(name);
    if (found != surfaces.end()) return *found->second;
    // Read once, at the first name that isn't in the table yet; later edits to the file count only
    // after a restart.
    static const Json config = Files::ReadJson(Files::Content() / "config/surfaces.json");
    auto made = std::make_unique<Surface>();
    made->Name = name;
    FromJson(config[name], *made);
    return *surfaces.emplace(made->Name, std::move(made)).first->second;
}

}  // namespace engine
