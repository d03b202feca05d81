#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "gamedata/CarValues.h"
#include "track/build/Track.h"

namespace vexa {

class PlayerData;

// How fast the rivals drive. The pace is a factor: at a pace of 1, the rivals' cars are as fast as new cars of their
// models.
//
// The better the player is, the faster the rivals get. But the parts that he fits don't count, so he feels at once what
// a part brings. When his car rises to a new level, the rivals make up for it little by little, over many races.
//
// In this file, a car's power is what its model and its level give it. Its parts add nothing to its power.
struct RivalPace {
    // The pace in races of the career, as a curve over the trophies that the player has won in his career. The fields
    // below set factors by which this pace is multiplied.
    engine::Curve ByCareer;
    // A factor, as a curve over the strength of the best rival: the number by which his car's attributes are
    // multiplied. The strength grows with the trophies that the player has won in his most raced car. Better attributes
    // alone wouldn't raise the top speed that the rival aims at, so this factor does.
    engine::Curve ByStrength;
    // A factor that makes the rivals faster in leagues where the player has his better cars. It is a curve over a
    // ratio: the average power of his cars in the league of the race, divided by the average power of all his cars. In
    // both averages, a car counts by the trophies that he has won in it.
    engine::Curve ByPower;
    // The player may take a stronger car than he usually races in the league. This says how far the rivals follow: from
    // 0, not at all, to 1, fully.
    float ByChoice = 0;
    // When the player's car rises to a new level, the rivals still drive as if it had its old power. After each race,
    // the power that they reckon with comes closer to the real one, by this share of the difference.
    float ByRace = 0;
    // The player's results set a difficulty, and 1 is the usual one. The pace is multiplied by the difficulty, with
    // ByResults as its exponent.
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
    // The challenge of a car makes this car stronger while the player drives it. ByEvent says how far the rivals
    // follow: from 0, not at all, to 1, fully.
    float ByEvent = 0;
    // A factor, as a curve over how much the road bends. It is used only on tracks that players have drawn.
    engine::Curve ByBends;

    // Returns the pace for the player's next race. It doesn't contain the further factors yet, which Against,
    // CorrectionOn and ForBendsOf return. When `player` is null, returns the pace at the beginning of the career.
    static float For(const PlayerData* player, float difficulty);
    // Called after each race: the rivals get to know a part of the new power of the player's car, see ByRace.
    static void GetToKnowCarOf(PlayerData& player);
    // A further factor when the player drives this car: by ByCar and ByEvent.
    static float Against(const CarValues& car);
    // A further factor in races of the career: by ByTrack.
    static float CorrectionOn(const std::string& trackId);
    // A further factor in all races, online too: rivals keep their pace through bends, where people lose speed. The
    // game's own tracks have this factor in their files. For tracks that players have drawn, ByBends gives it.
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
