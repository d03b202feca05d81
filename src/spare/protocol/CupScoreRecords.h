#pragma once

#include <string>
#include <vector>

#include "protocol/HighscoreRecords.h"

// Scores of whole cups, recorded drives to race against (ghosts), and tracks that players publish and vote on. Nothing
// fills or sends these records yet.
namespace vexa {

// What a player has reached in a whole cup: `CupScores` has his races.
struct CupScoreDTO {
    std::string CupId;
    std::string PlayerId;
    int HighestCarPower = 0;
    int PlayerTrophies = 0;
    std::vector<HighscoreDTO> CupScores;

    static void Describe(auto& type) {
        type.Field("CupId", "CI", &CupScoreDTO::CupId);
        type.Field("PlayerId", "PI", &CupScoreDTO::PlayerId);
        type.Field("HighestCarPower", "HCP", &CupScoreDTO::HighestCarPower);
        type.Field("PlayerTrophies", "PT", &CupScoreDTO::PlayerTrophies);
        type.Field("CupScores", "G", &CupScoreDTO::CupScores);
    }
};

// The driver of a CupScoreGhostDTO.
struct CupScorePlayerDTO {
    std::string PlayerName;
    int PlayerTrophies = 0;
    std::string PlayerAvatar;
    int GhostTrueTier = 0;  // the league and the tier in one number

    static void Describe(auto& type) {
        type.Field("PlayerName", "PN", &CupScorePlayerDTO::PlayerName);
        type.Field("PlayerTrophies", "PT", &CupScorePlayerDTO::PlayerTrophies);
        type.Field("PlayerAvatar", "PA", &CupScorePlayerDTO::PlayerAvatar);
        type.Field("GhostTrueTier", "GTT", &CupScorePlayerDTO::GhostTrueTier);
    }
};

// The car of a CupScoreGhostDTO.
struct CupScoreVehicleDTO {
    int CarPower = 0;
    std::string Vehicle;
    int CarCode = 0;  // has no meaning yet

    static void Describe(auto& type) {
        type.Field("CarPower", "CP", &CupScoreVehicleDTO::CarPower);
        type.Field("Vehicle", "V", &CupScoreVehicleDTO::Vehicle);
        type.Field("CarCode", "CC", &CupScoreVehicleDTO::CarCode);
    }
};

// One recorded race of a cup.
struct CupScoreGhostDTO {
    std::string TrackId;
    float BestLap = 0;      // seconds
    float TotalTime = 0;    // seconds
    std::string GhostData;  // the recorded drive, compressed
    CupScorePlayerDTO PlayerData;
    CupScoreVehicleDTO VehicleData;

    static void Describe(auto& type) {
        type.Field("TrackId", "TI", &CupScoreGhostDTO::TrackId);
        type.Field("BestLap", "BL", &CupScoreGhostDTO::BestLap);
        type.Field("TotalTime", "TT", &CupScoreGhostDTO::TotalTime);
        type.Field("GhostData", "GD", &CupScoreGhostDTO::GhostData);
        type.Field("PlayerData", "PD", &CupScoreGhostDTO::PlayerData);
        type.Field("VehicleData", "VD", &CupScoreGhostDTO::VehicleData);
    }
};

// A ghost that challenges the player.
struct ChallengeWrapperDTO {
    HighscoreDTO ChallengeGhost;
    int TimeToNext = 0;  // until the next challenge

    static void Describe(auto& type) {
        type.Field("ChallengeGhost", "G", &ChallengeWrapperDTO::ChallengeGhost);
        type.Field("TimeToNext", "T", &ChallengeWrapperDTO::TimeToNext);
    }
};

// A track that a player has published.
struct TrackDTO {
    std::string _id;
    bool Active = false;
    std::string Name;
    std::string PrefabName;
    int DownVotes = 0;
    int UpVotes = 0;
    int TimesPlayed = 0;
    int LastPlayed = 0;
    int Laps = 0;
    std::string TrackData;
    std::vector<std::string> ChallengeIds;
    std::string Type;

    static void Describe(auto& type) {
        type.Field("_id", &TrackDTO::_id);
        type.Field("Active", "A", &TrackDTO::Active);
        type.Field("Name", "N", &TrackDTO::Name);
        type.Field("PrefabName", "PN", &TrackDTO::PrefabName);
        type.Field("DownVotes", "DV", &TrackDTO::DownVotes);
        type.Field("UpVotes", "UV", &TrackDTO::UpVotes);
        type.Field("TimesPlayed", "TP", &TrackDTO::TimesPlayed);
        type.Field("LastPlayed", "LP", &TrackDTO::LastPlayed);
        type.Field("Laps", "L", &TrackDTO::Laps);
        type.Field("TrackData", "TD", &TrackDTO::TrackData);
        type.Field("ChallengeIds", "CI", &TrackDTO::ChallengeIds);
        type.Field("Type", "T", &TrackDTO::Type);
    }
};

// Tracks to race on, and the ghosts to race against there.
struct RaceObjectDTO {
    std::vector<TrackDTO> Tracks;
    std::vector<HighscoreDTO> Ghosts;

    static void Describe(auto& type) {
        type.Field("Tracks", "T", &RaceObjectDTO::Tracks);
        type.Field("Ghosts", "G", &RaceObjectDTO::Ghosts);
    }
};

// Publishes a track.
struct TrackPublishDTO {
    HighscoreDTO G;  // a ghost that has driven on the track
    TrackDTO T;      // the track

    static void Describe(auto& type) {
        type.Field("G", &TrackPublishDTO::G);
        type.Field("T", &TrackPublishDTO::T);
    }
};

// A player's vote on a published track.
struct VoteDTO {
    std::string TI;  // the track's id
    int VA = 0;      // the vote

    static void Describe(auto& type) {
        type.Field("TI", &VoteDTO::TI);
        type.Field("VA", &VoteDTO::VA);
    }
};

}  // namespace vexa
