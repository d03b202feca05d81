#include "debug/DeveloperArea.h"

#include "core/flow/MainController.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/scene/Call.h"

namespace vexa {

static RegisterComponent<DeveloperArea> registered("DeveloperArea");
static RegisterCall<&DeveloperArea::OpenTracks> tracks("DeveloperArea.OpenTracks");
static RegisterCall<&DeveloperArea::ToggleCheats> cheats("DeveloperArea.ToggleCheats");
static RegisterCall<&DeveloperArea::OpenSandbox> sandbox("DeveloperArea.OpenSandbox");
static RegisterCall<&DeveloperArea::OpenRelayLobby> lobby("DeveloperArea.OpenRelayLobby");

void DeveloperArea::OnEnabled() {
    if (!EnvironmentSettings::Active().CheatsActive) Owner().SetActive(false);
}

void DeveloperArea::OpenSandbox() { MainController::Instance()->SwitchToSandboxScene(); }
// The lobby's scene has no BaseController, which the main controller would need. So the scene is loaded directly.
void DeveloperArea::OpenRelayLobby() { World::Instance().LoadScene("RelayLobby"); }

}  // namespace vexa
