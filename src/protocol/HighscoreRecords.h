#pragma once

#include <string>
#include <vector>

#include "engine/base/text/Describe.h"
#include "protocol/RaceType.h"

// The best races on a track, and "unfinished ghosts": recorded drives against which nobody races. In spite of the name,
// these drives were finished. The game server takes all these records, but keeps none yet, and answers empty lists.
// Times are in seconds.
namespace vexa {

struct HighscorePlayerDTO {
    std::string PlayerId;
    std::string PlayerName;
    int PlayerTrophies = 0;
    int PlayerTrueTier = 0;  // unused
    std::string PlayerAvatar;
    std::string TeamName;

    static void Describe(auto& type) {
        type.Field("PlayerId", "PI", &HighscorePlayerDTO::PlayerId);
        type.Field("PlayerName", "PN", &HighscorePlayerDTO::PlayerName);
        type.Field("PlayerTrophies", "PT", &HighscorePlayerDTO::PlayerTrophies);
        type.Field("PlayerTrueTier", "GTT", &HighscorePlayerDTO::PlayerTrueTier);
        type.Field("PlayerAvatar", "PA", &HighscorePlayerDTO::PlayerAvatar);
        type.Field("TeamName", "TN", &HighscorePlayerDTO::TeamName);
    }
};

// The car that was driven. Nothing fills it yet.
struct HighscoreVehicleDTO {
    int CarPower = 0;
    std::string Vehicle;
    int CarCode = 0;
    std::vector<std::string> CarData;

    static void Describe(auto& type) {
        type.Field("CarPower", "CP", &HighscoreVehicleDTO::CarPower);
        type.Field("Vehicle", "V", &HighscoreVehicleDTO::Vehicle);
        type.Field("CarCode", "CC", &HighscoreVehicleDTO::CarCode);
        type.Field("CarData", "CD", &HighscoreVehicleDTO::CarData);
    }
};

// A player's best race on a track.
struct HighscoreDTO {
    std::string _id;
    std::string TrackId;
    vexa::RaceType RaceType{};
    float BestLap = 0;
    std::vector<float> LapTimes;
    float TotalTime = 0;
    std::string GhostData;  // the recorded drive, compressed
    HighscorePlayerDTO PlayerData;
    HighscoreVehicleDTO VehicleData;

    static void Describe(auto& type) {
        type.Field("_id", &HighscoreDTO::_id);
        type.Field("TrackId", "TI", &HighscoreDTO::TrackId);
        type.Field("RaceType", "RT", &HighscoreDTO::RaceType);
        type.Field("BestLap", "BL", &HighscoreDTO::BestLap);
        type.Field("LapTimes", "LT", &HighscoreDTO::LapTimes);
        type.Field("TotalTime", "TT", &HighscoreDTO::TotalTime);
        type.Field("GhostData", "GD", &HighscoreDTO::GhostData);
        type.Field("PlayerData", "PD", &HighscoreDTO::PlayerData);
        type.Field("VehicleData", "VD", &HighscoreDTO::VehicleData);
    }
};

// The driver of an UnfinishedGhostDTO.
struct UnfinishedGhostPlayerDTO {
    std::string PlayerId;
    std::string PlayerName;
    int PlayerTrophies = 0;
    int PlayerTrueTier = 0;  // unused
    std::string PlayerAvatar;

    static void Describe(auto& type) {
        type.Field("PlayerId", "PI", &UnfinishedGhostPlayerDTO::PlayerId);
        type.Field("PlayerName", "PN", &UnfinishedGhostPlayerDTO::PlayerName);
        type.Field("PlayerTrophies", "PT", &UnfinishedGhostPlayerDTO::PlayerTrophies);
        type.Field("PlayerTrueTier", "GTT", &UnfinishedGhostPlayerDTO::PlayerTrueTier);
        type.Field("PlayerAvatar", "PA", &UnfinishedGhostPlayerDTO::PlayerAvatar);
    }
};

// The car of an UnfinishedGhostDTO. Nothing fills it yet.
struct UnfinishedGhostVehicleDTO {
    int CarPower = 0;
    std::string Vehicle;
    int CarCode = 0;
    std::vector<std::string> CarData;

    static void Describe(auto& type) {
        type.Field("CarPower", "CP", &UnfinishedGhostVehicleDTO::CarPower);
        type.Field("Vehicle", "V", &UnfinishedGhostVehicleDTO::Vehicle);
        type.Field("CarCode", "CC", &UnfinishedGhostVehicleDTO::CarCode);
        type.Field("CarData", "CD", &UnfinishedGhostVehicleDTO::CarData);
    }
};

// The RaceType says why the drive was sent: with RaceType::Unfinished, tracks and rivals are to be tuned by it; with
// RaceType::AB, two versions of the game are to be compared.
struct UnfinishedGhostDTO {
    std::string _id;
    std::string TrackId;
    vexa::RaceType RaceType{};
    int TestGroup = 0;          // which version of the game the player has; 0 when none are compared
    float SpeedMultiplier = 0;  // unused
    float BestLap = 0;
    float TotalTime = 0;
    std::string GhostData;
    UnfinishedGhostPlayerDTO PlayerData;
    UnfinishedGhostVehicleDTO VehicleData;

    static void Describe(auto& type) {
        type.Field("_id", &UnfinishedGhostDTO::_id);
        type.Field("TrackId", "TI", &UnfinishedGhostDTO::TrackId);
        type.Field("RaceType", "RT", &UnfinishedGhostDTO::RaceType);
        type.Field("TestGroup", "TG", &UnfinishedGhostDTO::TestGroup);
        type.Field("SpeedMultiplier", "SM", &UnfinishedGhostDTO::SpeedMultiplier);
        type.Field("BestLap", "BL", &UnfinishedGhostDTO::BestLap);
        type.Field("TotalTime", "TT", &UnfinishedGhostDTO::TotalTime);
        type.Field("GhostData", "GD", &UnfinishedGhostDTO::GhostData);
        type.Field("PlayerData", "PD", &UnfinishedGhostDTO::PlayerData);
        type.Field("VehicleData", "VD", &UnfinishedGhostDTO::VehicleData);
    }
};

// "Ghos" stands for "Ghost".
struct UnfinishedGhosStatisticsDTO {
    std::string TrackId;
    int Amount = 0;  // ghosts stored for the track

    static void Describe(auto& type) {
        type.Field("TrackId", "TI", &UnfinishedGhosStatisticsDTO::TrackId);
        type.Field("Amount", "A", &UnfinishedGhosStatisticsDTO::Amount);
    }
};

}  // namespace vexa
