#pragma once

#include <map>
#include <string>

#include "core/UseEngine.h"
#include "engine/base/Curve.h"
#include "engine/sound/AudioSource.h"
#include "gamedata/CardTypes.h"

namespace vexa {

class Drv_CarControllerV3;

// Gives the engine's loop the pitch that fits the car's speed, and plays the blast of a boost. After the finish the
// engine calms down and dies away.
class EngineSoundController : public Component {
public:
    // The engine's pitch for each speed of this car, in hundreds of km/h.
    Curve GearBox;
    // The same for each class of cars, with speeds as shares of a car's top speed. UseEngineOf makes GearBox from it.
    std::map<std::string, Curve> GearBoxes;
    Ref<AudioSource> engine;
    // Loops of the same engine at half and at nearly double speed. Of the three loops, the two nearest to the pitch are
    // blended.
    Ref<AudioSource> engineLow, engineHigh;
    Ref<AudioSource> NOSBlast;
    Ref<Drv_CarControllerV3> carControllerV3;
    float BoostRevs = 0, AirRevs = 0;  // added to the pitch under a boost, and in the air
    float HillRevs = 0;                // taken from the pitch uphill: all of it only when the car points straight up
    float BendRevs = 0;                // taken from the pitch with the wheel fully turned
    float Waver = 0;                   // how far the pitch strays by itself, also on an even road
    float RivalVolume = 1;             // factor on the volume of cars that somebody else drives
    float bonusRPM = 0;                // hundreds of km/h, added to the car's speed before GearBox tells the pitch
    float bonusPitch = 1.6666666f;     // factor on the pitch

    void UpdateEnginePitch();
    void PlayNOSBlast();
    // Takes the loops and the gears of that class of cars.
    void UseEngineOf(CarClass carClass, float topSpeed);

    void OnFrame() override { UpdateEnginePitch(); }

    static void Describe(auto& type) {
        using E = EngineSoundController;
        type.Field("GearBox", &E::GearBox);
        type.Field("GearBoxes", &E::GearBoxes);
        type.Field("engine", &E::engine);
        type.Field("engineLow", &E::engineLow);
        type.Field("engineHigh", &E::engineHigh);
        type.Field("NOSBlast", &E::NOSBlast);
        type.Field("carControllerV3", &E::carControllerV3);
        type.Field("BoostRevs", &E::BoostRevs);
        type.Field("AirRevs", &E::AirRevs);
        type.Field("HillRevs", &E::HillRevs);
        type.Field("BendRevs", &E::BendRevs);
        type.Field("Waver", &E::Waver);
        type.Field("RivalVolume", &E::RivalVolume);
    }

private:
    void FeelRoad();
    void ChooseGear(float speed);
    void DieAway();
    void BlendLoops();

    float _load = 0;           // how hard the engine works, from 0 to 1: the harder, the louder
    float _pitchFromRoad = 0;  // what the road and the boost add to the pitch at the moment
    float _loudness = 1;       // factor on the engine's loudness, which falls to 0 after the finish
    bool _wasPlaying = false;  // `engine` was playing in the last frame
    bool _wasDriven = false;   // the race has begun for this car: if it can't be driven any more, it has finished
    float _speed = 0, _speedChange = 0;  // the car's smoothed speed in hundreds of km/h, and how fast that changes
    // The speed for which GearBox gives the pitch: `_speed` + `bonusRPM`, or a little more while a car that gets slower
    // keeps its gear.
    float _heardSpeed = 0;
    float _pitchFromGearChange = 0;  // what is left of the old gear's pitch: it fades, so that the pitch doesn't jump
};

}  // namespace vexa
