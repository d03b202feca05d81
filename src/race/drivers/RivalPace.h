#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "gamedata/CarValues.h"
#include "track/build/Track.h"

namespace vexa {

class PlayerData;

// How fast a career's rivals drive; 1 is the pace of their cars as they leave the factory. They get faster with the
// player's trophies and results, but not with the parts that he fits: so he feels these at once.
struct RivalPace {
    struct Correction {
        std::string Id;
        float Pace = 1;
        static void Describe(auto& type) {
            type.Field("Id", &Correction::Id);
            type.Field("Pace", &Correction::Pace);
        }
    };

    engine::Curve ByCareer;  // the pace, over the player's trophies in the career; all that follows changes it
    // A factor, over the strength of the best rival's car. That grows with the trophies of the player's most raced car.
    engine::Curve ByStrength;
    // A factor, over the usual power of the player's cars in this league, divided by that of all his cars.
    engine::Curve ByPower;
    float ByChoice = 0;   // how far rivals follow when he takes a stronger car than usual in this league, 0..1
    float ByRace = 0;     // after a car's new levels: the share of the added power to which rivals adapt in each race
    float ByResults = 0;  // the difficulty with this exponent is one more factor
    float ByEvent = 0;    // how far rivals follow the power that a challenge adds to its car, 0..1
    std::vector<Correction> ByCar, ByTrack;  // factors for single cars and tracks
    engine::Curve ByBends;                   // over how much a road bends, on tracks that nobody has tried

    // The pace of the rivals in the player's next race; without a player, that of the career's beginning.
    static float For(const PlayerData* player, float difficulty);
    // Called after each race: rivals adapt further to the power that his car has without parts.
    static void GetToKnowCarOf(PlayerData& player);
    // A further factor on the pace, when the player drives this car.
    static float Against(const CarValues& car);
    // A further factor in races of the career, for a track that suits people more or less than rivals.
    static float CorrectionOn(const std::string& trackId);
    // A factor in all races, online too: rivals keep their pace through bends, where people lose speed. The track's
    // record says it; for a track that a player has drawn, it follows from the bends.
    static float ForBendsOf(const Track& track);

    static void Describe(auto& type) {
        type.Field("ByCareer", &RivalPace::ByCareer);
        type.Field("ByStrength", &RivalPace::ByStrength);
        type.Field("ByPower", &RivalPace::ByPower);
        type.Field("ByChoice", &RivalPace::ByChoice);
        type.Field("ByRace", &RivalPace::ByRace);
        type.Field("ByResults", &RivalPace::ByResults);
        type.Field("ByEvent", &RivalPace::ByEvent);
        type.Field("ByCar", &RivalPace::ByCar);
        type.Field("ByTrack", &RivalPace::ByTrack);
        type.Field("ByBends", &RivalPace::ByBends);
    }
};

}  // namespace vexa
