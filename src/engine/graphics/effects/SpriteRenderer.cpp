/*
 * Registers the component under its name during the program's static initialization.
 */
#include "engine/graphics/effects/SpriteRenderer.h"

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<SpriteRenderer> registered("SpriteRenderer");

}  // namespace engine
