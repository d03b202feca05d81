#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "gamedata/CarValues.h"
#include "track/build/Track.h"

namespace vexa {

class PlayerData;

// How fast a career's rivals drive, in units of what their cars do as they leave the factory. What the player has
// fitted changes nothing, so that he feels it at once; his trophies and his results follow.
struct RivalPace {
    struct Correction {
        std::string Id;
        float Pace = 1;
        static void Describe(auto& type) {
            type.Field("Id", &Correction::Id);
            type.Field("Pace", &Correction::Pace);
        }
    };

    engine::Curve ByCareer;    // over the trophies of the career
    engine::Curve ByStrength;  // times this, over the strength that the trophies of his most raced car ask for
    engine::Curve ByPower;     // times this, over the power of his cars in that league beside all that he races
    float ByChoice = 0;        // the part that rivals take of what his car has more or less than his others there
    float ByRace = 0;          // of what a car has gained, rivals reckon with so much more after each race in it
    float ByResults = 0;       // times the difficulty, to this power
    float ByEvent = 0;         // the part that rivals take of what a challenge adds to the power of its car
    std::vector<Correction> ByCar, ByTrack;
    engine::Curve ByBends;  // over how much a road bends, on tracks that nobody has tried

    // In his next race; nobody has raced yet without a player.
    static float For(const PlayerData* player, float difficulty);
    // He has raced: rivals begin to reckon with what his car can do by now.
    static void GetToKnowCarOf(PlayerData& player);
    // Times this, when he sits in that car.
    static float Against(const CarValues& car);
    // And times this, on that track.
    static float On(const std::string& track);
    // Rivals keep their pace through bends, people lose speed there. This evens it out, in all races: as the track
    // says, or else, where a player has drawn it, as its road asks for.
    static float Through(const Track& track);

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
