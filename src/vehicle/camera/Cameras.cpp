#include "vehicle/camera/Cameras.h"

namespace vexa {

static RegisterComponent<Cameras> registered("Cameras");

}  // namespace vexa
