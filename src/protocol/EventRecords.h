#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/PlayerRecords.h"
#include "protocol/RaceType.h"

// Events of daily hot laps, and the laps that were driven there.
namespace vexa {

struct EventDataDTO {
    std::string Name;
    std::string TrackId;
    std::int64_t EndDate = 0;  // unix seconds
    std::string EventId;
    std::string UniqueId;  // the same as EventId
    int MaxSPEC = 0;       // the most power that a car may have
    std::string LeagueId;
    bool VIPEvent = false;  // only VIPs may join
    float TimeLimit = 0;    // seconds until the race ends; the lap that is under way then still counts

    static void Describe(auto& type) {
        type.Field("Name", "EventName", &EventDataDTO::Name);
        type.Field("TrackId", &EventDataDTO::TrackId);
        type.Field("EndDate", &EventDataDTO::EndDate);
        type.Field("EventId", &EventDataDTO::EventId);
        type.Field("UniqueId", &EventDataDTO::UniqueId);
        type.Field("MaxSPEC", &EventDataDTO::MaxSPEC);
        type.Field("LeagueId", &EventDataDTO::LeagueId);
        type.Field("VIPEvent", "VIP", &EventDataDTO::VIPEvent);
        type.Field("TimeLimit", &EventDataDTO::TimeLimit);
    }
};

// The ranking of an event that the player has joined. The game server doesn't fill the last two fields.
struct EventPoolDTO {
    std::string EventId;
    std::string PoolId;
    int PoolRank = 0;
    std::vector<std::string> EventParticipants;

    static void Describe(auto& type) {
        type.Field("EventId", "EID", &EventPoolDTO::EventId);
        type.Field("PoolId", "PID", &EventPoolDTO::PoolId);
        type.Field("PoolRank", "PR", &EventPoolDTO::PoolRank);
        type.Field("EventParticipants", "EP", &EventPoolDTO::EventParticipants);
    }
};

// The ranking in which a lap stands.
struct EventGhostDataDTO {
    std::string EventId;
    std::string PoolId;

    static void Describe(auto& type) {
        type.Field("EventId", "EID", &EventGhostDataDTO::EventId);
        type.Field("PoolId", "PID", &EventGhostDataDTO::PoolId);
    }
};

// A lap that others can race against.
struct GhostDTO {
    std::string Id;
    std::string TrackId;
    vexa::RaceType RaceType{};
    float Time = 0;         // seconds
    std::string GhostData;  // the recorded drive, compressed
    std::optional<EventGhostDataDTO> EventGhostData;
    std::optional<PlayerDTO> Player;  // the driver
    int ContentVersion = 0;           // not used

    static void Describe(auto& type) {
        type.Field("Id", "_id", &GhostDTO::Id);
        type.Field("TrackId", "TI", &GhostDTO::TrackId);
        type.Field("RaceType", "RT", &GhostDTO::RaceType);
        type.Field("Time", "T", &GhostDTO::Time);
        type.Field("GhostData", "GD", &GhostDTO::GhostData);
        type.Field("EventGhostData", "ED", &GhostDTO::EventGhostData);
        type.Field("Player", "PD", &GhostDTO::Player);
        type.Field("ContentVersion", "CV", &GhostDTO::ContentVersion);
    }
};

// An event as one player sees it. Before he has joined, only EventData is set.
struct EventDTO {
    std::optional<EventDataDTO> EventData;
    std::optional<EventPoolDTO> EventPool;
    std::optional<GhostDTO> PlayerGhost;  // his best lap
    std::vector<GhostDTO> Leaderboard;    // the best lap of each driver in the player's ranking

    static void Describe(auto& type) {
        type.Field("EventData", "E", &EventDTO::EventData);
        type.Field("EventPool", "P", &EventDTO::EventPool);
        type.Field("PlayerGhost", "PG", &EventDTO::PlayerGhost);
        type.Field("Leaderboard", "L", &EventDTO::Leaderboard);
    }
};

// What the game sends to the server when the player has driven a new best lap.
struct GhostWrapperDTO {
    GhostDTO Ghost;
    bool SendLeaderboards = false;  // whether the server answers with the laps of the event's ranking

    static void Describe(auto& type) {
        type.Field("Ghost", "ghost", &GhostWrapperDTO::Ghost);
        type.Field("SendLeaderboards", "sendLeaderboards", &GhostWrapperDTO::SendLeaderboards);
    }
};

}  // namespace vexa
