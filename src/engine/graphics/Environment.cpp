#include "engine/graphics/Environment.h"

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Environment> registered("Environment");

const Atmosphere& Environment::Current() {
    static const Atmosphere evening;
    return Active().empty() ? evening : Active().back()->Air;
}

}  // namespace engine
