#include "core/values/EnvironmentSettings.h"

namespace vexa {

static RegisterComponent<EnvironmentSetting> settingRegistered("EnvironmentSetting");
static RegisterComponent<EnvironmentSettings> settingsRegistered("EnvironmentSettings");

std::string EnvironmentSetting::BackendBaseUrl() const {
    return (BackendIsHttps ? "https://" : "http://") + BackendHost + ":" + std::to_string(BackendPort);
}

EnvironmentSetting& EnvironmentSettings::Active() {
    if (EnvironmentSettings* loaded = Instance(); loaded && loaded->Environment) return *loaded->Environment.Get();
    // Never destroyed: code may ask for the settings until the program ends.
    static EnvironmentSetting& initial = *new EnvironmentSetting;
    return initial;
}

}  // namespace vexa
