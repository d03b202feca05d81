/*
 * Registers Light and Headlights under their names, and picks the sun from the Lights that are
 * active.
 */
#include "engine/graphics/Light.h"

#include "engine/graphics/Headlights.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Light> sun("Light");
static RegisterComponent<Headlights> headlights("Headlights");

Light* Light::Sun() { return Active().empty() ? nullptr : Active().back(); }  // enabled last

}  // namespace engine
