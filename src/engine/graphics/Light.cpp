#include "engine/graphics/Light.h"

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Light> registered("Light");

Light* Light::Sun() { return Active().empty() ? nullptr : Active().back(); }

}  // namespace engine
