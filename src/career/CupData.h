#pragma once

#include <string>
#include <vector>

#include "career/CupCompetitorData.h"
#include "career/OpponentData.h"
#include "core/flow/GameEvent.h"
#include "gamedata/tracks/TrackData.h"
#include "player/record/Wallet.h"

namespace vexa {

// One league's cup in progress. All of it is saved, except CupTracks.
struct CupData {
    std::string Id;
    std::string LeagueID;
    std::vector<std::string> RemainingRaceIDs;  // the tracks that are still to be raced, in race order
    CupRows CupStandings;
    // The player's opponents in all races of the cup. In spite of the name they aren't ghosts: the game drives them.
    std::vector<std::shared_ptr<OpponentData>> CupOpponentGhosts;
    std::vector<Currency> PickedUp;    // on the road, in all races of this cup so far; one entry for each currency
    std::vector<TrackData> CupTracks;  // in race order; read from the configuration each time that the game starts

    // The number of the race that comes next, from 1.
    int RaceNumber() const { return static_cast<int>(CupTracks.size() - RemainingRaceIDs.size()) + 1; }
    std::string RaceCounter() const { return std::to_string(RaceNumber()) + "/" + std::to_string(CupTracks.size()); }

    static void Describe(auto& type) {
        type.Field("Id", &CupData::Id);
        type.Field("LeagueID", &CupData::LeagueID);
        type.Field("RemainingRaceIDs", &CupData::RemainingRaceIDs);
        type.Field("CupStandings", &CupData::CupStandings);
        type.Field("CupOpponentGhosts", &CupData::CupOpponentGhosts);
        type.Field("PickedUp", &CupData::PickedUp);
    }
};

// Cups of a league that are still to be raced, shuffled.
struct LeagueCupPool {
    std::string LeagueId;
    std::vector<std::string> CupIds;

    static void Describe(auto& type) {
        type.Field("LeagueId", &LeagueCupPool::LeagueId);
        type.Field("CupIds", &LeagueCupPool::CupIds);
    }
};

struct CupPoolData {
    std::vector<LeagueCupPool> LeagueCupPools;

    static void Describe(auto& type) { type.Field("LeagueCupPools", &CupPoolData::LeagueCupPools); }
};

// For cups that a server brings; so far cups come with the game, and nobody sends this event.
struct CupDownloadedEvent : GameEvent {};

}  // namespace vexa
