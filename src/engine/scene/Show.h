#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// What `--show KIND/NAME` can bring up beside templates and scenes: a car in the studio light, a track from
// above. Registered beside the code that makes it: `static RegisterShow cars("car", ShowCar);`
using ShowFunction = std::function<bool(std::string_view name)>;  // false for an unknown name
struct RegisterShow {
    RegisterShow(std::string kind, ShowFunction show);
};
// Tries the registered kinds, then a scene and then a template of that name.
bool Show(std::string_view kindAndName);

}  // namespace engine
