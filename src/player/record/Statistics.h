#pragma once

#include <map>

#include "player/record/Stat.h"

namespace vexa {

// Everything that the game counts about its player. The name of a field is also the id of the statistic in it.
// StatisticList.inc undefines STATISTIC at its end, so each use defines it anew.
struct Statistics {
#define STATISTIC(Kind, Name, Constant) Kind Name{#Name};
#include "player/record/StatisticList.inc"
    // Most cars and leagues have a field of their own, from StatisticList.inc. The statistics of all other cars and
    // leagues are kept here, by the statistic's id.
    std::map<std::string, CarStat> Cars;
    std::map<std::string, LeagueStat> Leagues;

    static void Describe(auto& type) {
#define STATISTIC(Kind, Name, Constant) type.Field(#Name, &Statistics::Name);
#include "player/record/StatisticList.inc"
        type.Field("Cars", &Statistics::Cars);
        type.Field("Leagues", &Statistics::Leagues);
    }
};

namespace StatIds {

#define STATISTIC(Kind, Name, Constant) inline constexpr const char* Constant = #Name;
#include "player/record/StatisticList.inc"

// Counters of car and league statistics, as objectives and team tasks name them.
inline constexpr const char* SUB_STAT_RACES_LAUNCHED = "RacesLaunched";
inline constexpr const char* SUB_STAT_RACES_STARTED = "RacesStarted";
inline constexpr const char* SUB_STAT_RACES_FINISHED = "RacesFinished";
inline constexpr const char* SUB_STAT_RACES_WON = "RacesWon";
inline constexpr const char* SUB_STAT_DISTANCE_DRIVEN = "DistanceDriven";
inline constexpr const char* SUB_STAT_DISTANCE_DRIFTED = "DistanceDrifted";
inline constexpr const char* SUB_STAT_DISTANCE_JUMPED = "DistanceJumped";
inline constexpr const char* SUB_STAT_TOTAL_DRIFT_POINTS = "TotalDriftPoints";
inline constexpr const char* SUB_STAT_TOTAL_AIR_TIME = "TotalAirTime";
inline constexpr const char* SUB_STAT_TOTAL_JUMPS = "TotalJumps";
inline constexpr const char* SUB_STAT_TOTAL_AIR_POINTS = "TotalAirPoints";
inline constexpr const char* SUB_STAT_CUPS_STARTED = "CupsStarted";
inline constexpr const char* SUB_STAT_CUPS_FINISHED = "CupsFinished";
inline constexpr const char* SUB_STAT_CUPS_WON = "CupsWon";
inline constexpr const char* SUB_STAT_TROPHIES_EARNED = "TrophiesEarned";
inline constexpr const char* SUB_STAT_CHEST_DROPS_EARNED = "ChestDropsEarned";
inline constexpr const char* SUB_STAT_CARD_DROPS_EARNED = "CardDropsEarned";
inline constexpr const char* SUB_STAT_CAREER_RANK_EARNED = "CareerRankEarned";
inline constexpr const char* SUB_STAT_MEDALS_EARNED = "MedalsEarned";
inline constexpr const char* SUB_STAT_BOOSTS_USED = "BoostsUsed";
inline constexpr const char* SUB_STAT_CARS_UPGRADED = "CarsUpgraded";
inline constexpr const char* SUB_STAT_PARTS_UPGRADED = "PartsUpgraded";
inline constexpr const char* SUB_STAT_ALL_CARD_DROPS_EARNED = "AllCardDropsEarned";
inline constexpr const char* SUB_STAT_EVENTS_DRIVEN = "EventsDriven";
inline constexpr const char* SUB_STAT_TOTAL_RACE_TIME = "TotalRaceTime";

}  // namespace StatIds

}  // namespace vexa
