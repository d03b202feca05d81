/*
 * Registers PostEffects under its name and starts AreWanted as true.
 */
#include "engine/graphics/PostEffects.h"

#include "engine/Template.h"

namespace engine {

static RegisterComponent<PostEffects> registered("PostEffects");

bool PostEffects::AreWanted = true;

}  // namespace engine
