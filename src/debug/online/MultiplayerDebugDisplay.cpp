#include "debug/online/MultiplayerDebugDisplay.h"

#include <fmt/format.h>

#include "core/values/EnvironmentSettings.h"
#include "relay/session/GameHelper.h"

namespace vexa {

static RegisterComponent<MultiplayerDebugDisplay> registered("MultiplayerDebugDisplay");

void MultiplayerDebugDisplay::OnCreated() {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (!settings.EnableNetworkDebugOverlay || settings.IsProduction) Owner().Destroy();
}

void MultiplayerDebugDisplay::OnFrame() {
    const relay::PingData* ping = relay::GameHelper::Session().netClient->GetPing();
    const auto shown = [ping](double seconds) {
        return ping ? fmt::format("{:.3f}", seconds * 1000) : std::string("N/A");
    };
    Latency->Value = "NetworkLatency: " + shown(ping ? ping->LatencySeconds() : 0) + "(" +
                     shown(ping ? ping->RealLatencySeconds() : 0) + ") ms";
    MinMax->Value = "NetLat Min/Max: " + shown(ping ? ping->RealLatencySecondsMin() : 0) + "/" +
                    shown(ping ? ping->RealLatencySecondsMax() : 0);
}

}  // namespace vexa
