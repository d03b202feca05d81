#include "engine/ui/Mask.h"

#include "engine/scene/Template.h"
#include "engine/ui/CanvasGroup.h"

namespace engine {

static RegisterComponent<Mask> registeredMask("Mask");
static RegisterComponent<CanvasGroup> registeredGroup("CanvasGroup");  // CanvasGroup has no .cpp file

}  // namespace engine
