#pragma once

#include <cstdint>
#include <string>

#include "core/UseEngine.h"

namespace vexa::Ostrel {

// What this device remembers of the game's installation, for the game's own analytics.
struct OstrelData {
    std::string PlayerId;  // of the installation, not of an account
    std::string AdId;
    std::string GameId;
    std::int64_t InstallTimeStamp = 0;  // milliseconds since 1970
    std::string Referrer;               // what brought the player here: an advertisement, for example
    int Sessions = 0;                   // starts of the game that were reported

    // The data of an earlier start, or new ones.
    static OstrelData Load(const std::string& gameId, std::int64_t now);
    void Save() const;

    static void Describe(auto& type) {
        type.Field("PlayerId", &OstrelData::PlayerId);
        type.Field("AdId", &OstrelData::AdId);
        type.Field("GameId", &OstrelData::GameId);
        type.Field("InstallTimeStamp", &OstrelData::InstallTimeStamp);
        type.Field("Referrer", &OstrelData::Referrer);
        type.Field("Sessions", &OstrelData::Sessions);
    }
};

}  // namespace vexa::Ostrel
