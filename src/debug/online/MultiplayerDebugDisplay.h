#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Shows in a race how long messages to the relay take. It only appears when EnableNetworkDebugOverlay is set in the
// EnvironmentSettings, and never in production.
class MultiplayerDebugDisplay : public Component {
public:
    Ref<Text> Latency;
    Ref<Text> MinMax;  // the shortest and the longest latency so far

    void OnCreated() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("Latency", &MultiplayerDebugDisplay::Latency);
        type.Field("MinMax", &MultiplayerDebugDisplay::MinMax);
    }
};

}  // namespace vexa
