/*
 * Registers the container of car photographs as a component by name.
 */
#include "spare/garage/VehiclePreviewContainer.h"

namespace vexa {

static const RegisterComponent<VehiclePreviewContainer> registered("VehiclePreviewContainer");

}  // namespace vexa
