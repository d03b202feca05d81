/*
 * Registers Mask and CanvasGroup under their names by means of two static objects.
 */
#include "engine/Mask.h"

#include "engine/CanvasGroup.h"
#include "engine/Template.h"

namespace engine {

static RegisterComponent<Mask> registeredMask("Mask");
static RegisterComponent<CanvasGroup> registeredGroup("CanvasGroup");

}  // namespace engine
