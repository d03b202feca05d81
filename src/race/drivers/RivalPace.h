#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "gamedata/CarValues.h"
#include "track/build/Track.h"

namespace vexa {

class PlayerData;

// How fast the rivals drive. At a pace of 1, their cars do what they do as they leave the factory.
//
// The better the player is, the faster they get. But the parts that he fits don't count, so he feels at once what a
// part brings. When his car rises to a new level, the rivals make up for it little by little, over many races.
//
// A car's power, as it is meant here, follows from its model and its level.
struct RivalPace {
    // The pace in the career, over the player's trophies. All that follows are factors on it.
    engine::Curve ByCareer;
    // Over the strength of the best rival's car. It grows with the trophies that the player has won in his most raced
    // car.
    engine::Curve ByStrength;
    // Over the power of his cars in the league of the race, divided by that of his cars in all leagues. Both are means,
    // in which a car counts by how much he has raced it.
    engine::Curve ByPower;
    // When he takes a stronger car than he mostly races in that league: how far the rivals follow, 0..1.
    float ByChoice = 0;
    // When his car has a new level: the share of its new power that the rivals make up for in each race.
    float ByRace = 0;
    // His results set a difficulty; 1 is the usual one. The factor is that difficulty with this exponent.
    float ByResults = 0;

    // A factor for a single car or track.
    struct Correction {
        std::string Id;
        float Pace = 1;
        static void Describe(auto& type) {
            type.Field("Id", &Correction::Id);
            type.Field("Pace", &Correction::Pace);
        }
    };
    std::vector<Correction> ByCar, ByTrack;
    // When a challenge makes its car stronger: how far the rivals follow, 0..1.
    float ByEvent = 0;
    // Over how much a road bends. It counts only on tracks that players have drawn.
    engine::Curve ByBends;

    // The pace in the player's next race, without the factors below. Without a player, it is that at the career's
    // beginning.
    static float For(const PlayerData* player, float difficulty);
    // Called after each race: the rivals make up for a part of the new power of his car.
    static void GetToKnowCarOf(PlayerData& player);
    // A further factor when the player drives this car: by ByCar and ByEvent.
    static float Against(const CarValues& car);
    // A further factor in races of the career: by ByTrack.
    static float CorrectionOn(const std::string& trackId);
    // A factor in all races, online too. Rivals keep their pace through bends, where people lose speed. A track of the
    // game says its factor itself; for others it follows from ByBends.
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
