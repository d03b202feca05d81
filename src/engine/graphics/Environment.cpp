/*
 * Picks the atmosphere that counts: that of the last active Environment, or one shared default
 * without any.
 */
#include "engine/graphics/Environment.h"

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Environment> registered("Environment");

const Atmosphere& Environment::Current() {
    static const Atmosphere defaultEvening;
    return Active().empty() ? defaultEvening : Active().back()->Air;
}

}  // namespace engine
