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
    // The pitch of this car's engine for each speed of the car. The speed is smoothed, and in hundreds of km/h.
    Curve GearBox;
    // A curve of the pitch for each class of cars. Its speeds are shares of the car's top speed, so that every car
    // reaches its last gear. UseEngineOf makes GearBox from it.
    std::map<std::string, Curve> GearBoxes;
    Ref<AudioSource> engine;
    // Loops of the same engine at half and at nearly double speed. The two nearest to the pitch are blended.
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
    void ShareLoops();

    float _load = 0;           // how hard the engine works, from 0 to 1: the harder, the louder
    float _pitchFromRoad = 0;  // what the road and the boost add to the pitch at the moment
    float _loudness = 1;       // factor on the engine's loudness, which falls to 0 after the finish
    bool _wasPlaying = false;  // `engine` was playing in the last frame
    // True once the car could be driven. Before that, a car that can't be driven waits for the start. After that, it
    // has finished.
    bool _wasDriven = false;
    float _speed = 0, _speedChange = 0;  // the car's smoothed speed in hundreds of km/h, and how fast that changes
    // The speed at which the car seems to drive, by its sound. Mostly that is its own speed. When the car falls a
    // little below the speed at which its gear begins, this stays at that speed, so that the engine doesn't change down
    // at once.
    float _heardSpeed = 0;
    // Added to the pitch after a change of gear, so that the pitch glides to that of the new gear instead of jumping.
    float _pitchFromGearChange = 0;
};

}  // namespace vexa
