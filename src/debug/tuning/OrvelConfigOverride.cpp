#include "debug/tuning/OrvelConfigOverride.h"

#include "debug/tuning/ConfigEditor.h"
#include "engine/scene/Call.h"

namespace vexa {

static RegisterComponent<OrvelConfigOverride> registered("OrvelConfigOverride");
static RegisterCall<&OrvelConfigOverride::ProcessOverrides> processes("OrvelConfigOverride.ProcessOverrides");

// The values come from the server into `Override`.
void OrvelConfigOverride::ProcessOverrides() { ConfigEditor::PullConfigs(*this); }

}  // namespace vexa
