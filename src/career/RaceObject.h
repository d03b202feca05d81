#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "career/OpponentData.h"
#include "career/PlayerLapTimes.h"
#include "protocol/HighscoreRecords.h"
#include "protocol/RaceType.h"
#include "track/build/Track.h"

namespace vexa {

class OpponentCar;
struct RaceSettlement;

// A race as cups and quick races keep it between screens.
struct RaceInfo {
    using Opponents = std::vector<std::shared_ptr<vexa::OpponentData>>;

    // One list for all races of a cup; never null.
    std::shared_ptr<Opponents> OpponentData = std::make_shared<Opponents>();
    vexa::TrackData TrackData;
    bool Completed = false;
    bool Won = false;  // not used yet
    vexa::RaceType RaceType = vexa::RaceType::Championship;
    int Placement = 0;                 // not used yet
    int AverageMatchMakingRating = 0;  // of the people in an online race

    static void Describe(auto& type) {
        type.Field("OpponentData", &RaceInfo::OpponentData);
        type.Field("TrackData", &RaceInfo::TrackData);
        type.Field("Completed", &RaceInfo::Completed);
        type.Field("Won", &RaceInfo::Won);
        type.Field("RaceType", &RaceInfo::RaceType);
        type.Field("Placement", &RaceInfo::Placement);
        type.Field("AverageMatchMakingRating", &RaceInfo::AverageMatchMakingRating);
    }
};

// What the race scene builds and runs.
struct RaceObjectBaseData {
    vexa::RaceType RaceType = vexa::RaceType::Championship;
    std::string LeagueId;
    Ref<Track> TrackInstance;
    int LapCount = 3;
    std::vector<Ref<OpponentCar>> OpponentCars;
    // The first opponent is the strongest, and each further one is a little weaker. This list is a copy of the cup's,
    // so that the race can put the opponents into another order.
    RaceInfo::Opponents Opponents;
    // False: Opponents is shuffled before the race, so that chance decides who is strong. True: the list keeps its
    // order, so that the same opponents are strong in all races of a cup.
    bool KeepsForm = false;
    std::vector<HighscoreDTO> Leaderboard;  // not used yet
};

struct RaceObjectPlayerData {
    int PlayerSlot = 3;  // the place at the start, from 0
    Ref<vexa::PlayerCar> PlayerCar;
    const CarValues* SelectedCar = nullptr;
    float PersonalBest = 0;  // not used yet
};

struct RaceObjectResults {
    // One entry for each car, the player first; null until the race begins.
    std::shared_ptr<std::vector<std::shared_ptr<PlayerLapTimes>>> LapTimes;
    std::shared_ptr<GhostData> PlayerGhostData;
    bool RaceWon = false;
    bool BestLapImproved = false;
    std::vector<std::shared_ptr<PlayerLapTimes>> FinalPositions;  // in finishing order
    std::shared_ptr<const RaceSettlement> Settlement;             // null until the race is settled

    std::shared_ptr<PlayerLapTimes> LapTimesOf(const CarBaseData& car) const;
};

// One race from the menu that starts it to the screen of its results. The menus fill it and hand it to the main
// controller, the race scene runs it.
struct RaceObject {
    vexa::RaceInfo RaceInfo;
    RaceObjectBaseData BaseData;
    RaceObjectPlayerData Player;
    RaceObjectResults Results;
    std::string ReturnScene;  // the scene that follows the race; the menu when empty

    RaceObject() = default;
    explicit RaceObject(std::string leagueId) { BaseData.LeagueId = std::move(leagueId); }
    // Copies the list of opponents from `info`, and takes the number of laps from its track.
    explicit RaceObject(const vexa::RaceInfo& info);

    // The record of the track, with the number of laps that this race has. A cup may set another number than the track.
    TrackData TrackWithLaps() const;
};

}  // namespace vexa
