#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

struct OpponentData;
class PlayerData;
class PlayerLapTimes;

// A car's driver, as results and standings show him.
struct CompetitorData {
    static constexpr float NotFinished = 9999;  // the TotalTime of a driver who hasn't come in

    std::string Name;
    std::string UserID;
    std::string Clan;  // the name of his team
    std::string CarName;
    int PowerLevel = 0;  // the player's; 0 for everybody else
    std::string Avatar;
    std::string CountryCode;
    int Trophies = 0;
    int TrueTier = 0;     // an opponent's rank in the career
    float TotalTime = 0;  // seconds
    bool VIP = false;
    int SortingPriority = 0;  // of two with the same trophies, the higher one stands above

    CompetitorData() = default;
    explicit CompetitorData(const OpponentData& opponent);
    // The TotalTime is NotFinished when laps are missing.
    CompetitorData(const OpponentData& opponent, const PlayerLapTimes* lapTimes);
    explicit CompetitorData(const PlayerData& player, float totalTime = 0);
    virtual ~CompetitorData() = default;

    // Somebody who hasn't chosen a name yet is "You".
    static std::string NameOf(const PlayerData& player);

    static void Describe(auto& type) {
        type.Field("Name", &CompetitorData::Name);
        type.Field("UserID", &CompetitorData::UserID);
        type.Field("Clan", &CompetitorData::Clan);
        type.Field("CarName", &CompetitorData::CarName);
        type.Field("PowerLevel", &CompetitorData::PowerLevel);
        type.Field("Avatar", &CompetitorData::Avatar);
        type.Field("CountryCode", &CompetitorData::CountryCode);
        type.Field("Trophies", &CompetitorData::Trophies);
        type.Field("TrueTier", &CompetitorData::TrueTier);
        type.Field("TotalTime", &CompetitorData::TotalTime);
        type.Field("VIP", &CompetitorData::VIP);
        type.Field("SortingPriority", &CompetitorData::SortingPriority);
    }
};

}  // namespace vexa
