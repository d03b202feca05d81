#pragma once

#include "career/RaceObject.h"
#include "race/drivers/OpponentCar.h"

namespace vexa {

// Makes the cars of the player's opponents.
class OpponentCarBuilder {
public:
    // `attributeChange` multiplies each attribute of the opponent's build, and also the force of the engine.
    // Drivers get the strategies of content/config/ai-strategies.json in turn; after the last, the first comes again.
    static OpponentAICar& BuildAIOpponentCar(std::shared_ptr<OpponentData> opponentData, int layer,
                                             float attributeChange);
    // A car of an online race: a bot's, or that of a person in another game.
    // - `mayBeTakenOver`: this game may have to drive the car later, see LetGameDrive.
    // - `attributeChange`: a factor on the engine of a bot's car; a person's car stays as it is.
    static OpponentAICar& BuildMultiplayerOpponentCar(bool mayBeTakenOver, std::shared_ptr<OpponentData> opponentData,
                                                      int layer, float attributeChange);

    // The physics layer of the car with this index: the car's own wheels don't feel that layer.
    static int LayerOf(int index);

    // Builds the opponents' cars of a career race, each a little weaker than the one before. More trophies and a higher
    // `difficultyMultiplier` make all cars stronger. `pace` says how fast they are driven: see RivalPace.
    static void BuildOpponentCars(RaceObject& race, int playersCarTrophies, float difficultyMultiplier, float pace);
    // Builds the opponents' cars of an online race. `difficultyMultiplier` changes the engines of bots' cars only.
    static void BuildRoomCars(RaceObject& race, float difficultyMultiplier);
    // From now on the game drives the car, on a route of the track.
    static void LetGameDrive(OpponentAICar& car, Track& track);
    // From now on, the car is put back on the road whenever it is stuck or has left the road.
    static void PutBackWhenLost(CarBaseData& car);
    // Builds a ghost: a see-through car that repeats a recorded lap.
    static OpponentCar& BuildGhostCar(std::shared_ptr<OpponentData> opponentInfo);
    // Gives each driver a route of the track, a rival, and his pace for this race. A driver who already has a rival
    // keeps his route, his rival and his pace.
    static void PrepareDrivers(Track& track, const std::vector<Ref<OpponentCar>>& cars);

    static const std::vector<AIStrategy>& AIStrategies();
    static inline int strategyIndex = 0;  // how many drivers of this race have got a strategy

private:
    // Gives the car's driver the next strategy. He avoids whatever collides with `layer`, the car's physics layer.
    static void GiveStrategy(OpponentAICar& opponent, int layer);
};

AttributeData operator*(AttributeData attributes, float factor);

}  // namespace vexa
