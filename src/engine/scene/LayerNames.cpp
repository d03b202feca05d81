/*
 * Reads the layer names from the configuration once, into an array whose index is the layer's
 * number, and searches that array on each lookup.
 */
#include "engine/scene/LayerNames.h"

#include <algorithm>
#include <array>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

static constexpr int LayerCount = 32;
using Names = std::array<std::string, LayerCount>;

static Names ReadNames() {
    Names names;
    names[0] = "Default";
    const Json config = Files::ReadJson(Files::Content() / "config/layers.json");
    for (const auto& [name, number] : config["Layers"].Fields()) {
        const std::int64_t layer = number.AsInt(-1);
        // The number becomes an array index below, so 31 fills the last slot, while 32 is logged
        // and skipped.
        if (layer < 0 || layer >= LayerCount)
            LogError("config/layers.json: " + name + ": a layer lies between 0 and 31");
        else
            names[static_cast<std::size_t>(layer)] = name;
    }
    return names;
}

int LayerNamed(std::string_view name) {
    static const Names names = ReadNames();
    const auto found = std::ranges::find(names, name);
    // Layers without a name hold empty strings, so without the first test an empty name would
    // match the first of them.
    if (!name.empty() && found != names.end()) return static_cast<int>(found - names.begin());
    LogWarning("there is no layer " + std::string(name));
    return 0;
}

}  // namespace engine
