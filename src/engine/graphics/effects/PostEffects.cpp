#include "engine/graphics/effects/PostEffects.h"

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<PostEffects> registered("PostEffects");

bool PostEffects::AreWanted = true;

}  // namespace engine
