#include "debug/tuning/OrvelConfigOverride.h"

#include "debug/tuning/ConfigEditor.h"
#include "engine/scene/Call.h"

namespace vexa {

static RegisterComponent<OrvelConfigOverride> registered("OrvelConfigOverride");
static RegisterCall<&OrvelConfigOverride::ProcessOverrides> processes("OrvelConfigOverride.ProcessOverrides");

// Asks a server for balance values that a developer tries out. They arrive in the field `Override`.
void OrvelConfigOverride::ProcessOverrides() { ConfigEditor::PullConfigs(*this); }

}  // namespace vexa
