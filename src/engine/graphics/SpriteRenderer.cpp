/*
 * Makes SpriteRenderer known under its name, through a static object's constructor.
 */
#include "engine/graphics/SpriteRenderer.h"

#include "engine/Template.h"

namespace engine {

static RegisterComponent<SpriteRenderer> registered("SpriteRenderer");

}  // namespace engine
