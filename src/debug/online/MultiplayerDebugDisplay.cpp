/*
 * Each frame rewrites two texts from the ping data of the session's link to the relay, and removes
 * its own object at creation where the overlay isn't wanted.
 */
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
    using relay::PingData;
    const PingData* ping = relay::GameHelper::Session().netClient->GetPing();
    // The getter comes in as a member pointer, so that all four figures share one conversion and
    // one null check. 0.0425 seconds gives "42.500"; without ping data, each figure reads "N/A".
    const auto milliseconds = [ping](double (PingData::*seconds)() const) {
        return ping ? fmt::format("{:.3f}", (ping->*seconds)() * 1000) : std::string("N/A");
    };
    // First the smoothed latency, then, in brackets, the latest one.
    Latency->Value = "NetworkLatency: " + milliseconds(&PingData::LatencySeconds) + "(" +
                     milliseconds(&PingData::RealLatencySeconds) + ") ms";
    MinMax->Value = "NetLat Min/Max: " + milliseconds(&PingData::RealLatencySecondsMin) + "/" +
                    milliseconds(&PingData::RealLatencySecondsMax);
}

}  // namespace vexa
