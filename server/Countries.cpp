#include "server/Countries.h"

#include "engine/base/Files.h"

namespace server {

// The name of a country's flag ends in its code, as in "UI_flag_DE".
static std::vector<std::string> Read() {
    std::vector<std::string> countries;
    const engine::Json sprites = engine::Files::ReadJson(engine::Files::Content() / "catalog/sprites.json");
    for (const engine::Json& flag : sprites["FlagSprites"].Items()) {
        const std::string name = flag.AsString(), code = name.substr(name.rfind('_') + 1);
        // Leaves out the flag of players whose country isn't known.
        if (code.size() == 2) countries.push_back(code);
    }
    return countries;
}

const std::vector<std::string>& Countries() {
    static const std::vector<std::string> countries = Read();
    return countries;
}

}  // namespace server
