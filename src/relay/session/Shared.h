#pragma once

#include <optional>

#include "core/UseEngine.h"

namespace vexa::relay {

struct MatchmakingSettings {
    int PlayerCount = 6;  // members of a matched room before it may start

    static void Describe(auto& type) { type.Field("PlayerCount", &MatchmakingSettings::PlayerCount); }
};

struct SharedSettings {
    int FinishTimelimit = 10;  // seconds that the others have after the first car has come in
    MatchmakingSettings Matchmaking;

    static void Describe(auto& type) {
        type.Field("FinishTimelimit", &SharedSettings::FinishTimelimit);
        type.Field("Matchmaking", &SharedSettings::Matchmaking);
    }
};

struct SharedData {
    SharedSettings Settings;

    static void Describe(auto& type) { type.Field("Settings", &SharedData::Settings); }
};

// What everybody in an online race must agree on. The preference "shared" holds it, or else config/DefaultShared.json.
class Shared {
public:
    // Read at the first call.
    static const SharedData& Data();

private:
    static void Load();

    static inline std::optional<SharedData> _data;
};

}  // namespace vexa::relay
