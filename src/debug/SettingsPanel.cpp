/*
 * Fills two text labels with the client's and the server's version constants whenever the
 * component is enabled; nothing here refreshes them later.
 */
#include "debug/SettingsPanel.h"

#include "core/values/Constants.h"
#include "protocol/Version.h"

namespace vexa {

static RegisterComponent<SettingsPanel> registered("SettingsPanel");

void SettingsPanel::OnEnabled() {
    inspClientVersion->Value = "Client version: " + std::string(ClientVersion);
    inspServerVersion->Value = "Server version: " + Constants::SERVER_VERSION;
}

}  // namespace vexa
