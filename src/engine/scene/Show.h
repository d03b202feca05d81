#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// Brings up the thing with this name. Returns false when there is no such thing.
using ShowFunction = std::function<bool(std::string_view name)>;
// Adds a kind of thing that `--show KIND/NAME` can bring up, such as a car in the studio light or a track from above.
// Templates and scenes can be shown without this. A kind is registered beside the code that makes its things:
// `static RegisterShow cars("car", ShowCar);`
struct RegisterShow {
    RegisterShow(std::string kind, ShowFunction show);
};
// Tries the registered kinds, then a scene and then a template of that name.
bool Show(std::string_view kindAndName);

}  // namespace engine
