/*
 * Checks which clips a car's engine and tyres play, at what pitch and when they fall silent. The
 * fixture sets the clock to manual, reads a car's values and puts the car on a plain, and the
 * tests then drive it or hand the sound controllers the ground under the four wheels directly. The
 * switch for sounds is shared by the program, so a test that turns it off turns it on again.
 */
#include <gtest/gtest.h>

#include "core/sound/SoundManager.h"
#include "engine/base/Files.h"
#include "vehicle/assembly/TestDrive.h"
#include "vehicle/drive/parts/EngineSoundController.h"
#include "vehicle/drive/parts/TireSoundController.h"

namespace vexa {
namespace {

using enum FrictionPresetEnum;

class CarSounds : public testing::Test {
protected:
    void SetUp() override {
        Time::DriveByHand(0);
        // True lets sounds play, as the last test shows; false silences them.
        SoundManager::ToggleMuteSounds(true);
        FromJson(Files::ReadJson(Files::Content() / "cars/marlowe.json"), _values);
        // The class is part of the expected clip name, so it is fixed here whatever the file says.
        _values.Class = CarClass::Muscle;
        _drive.emplace(_values, TestDrive::Place::Plain);
    }
    TireSoundController& Tires() { return *_drive->Car().TireSoundController; }
    EngineSoundController& Engine() { return *_drive->Car().EngineSoundController; }

    CarValues _values;
    // Built only once the values are read, and destroyed before them because it is declared after
    // them.
    std::optional<TestDrive> _drive;
};

TEST_F(CarSounds, TheEngineOfItsClassTurnsWithTheSpeed) {
    _drive->Start({});
    _drive->Steps(3, 0, 0);
    EXPECT_EQ(Engine().engine->Clip, "CAR_engine_Muscle_mid");
    EXPECT_TRUE(Engine().engine->IsPlaying());
    const float atRest = (Engine().GearBox.At(0) + 0.1f) * 1.6666666f;
    EXPECT_NEAR(Engine().engine->Pitch, atRest, 0.01f);
    _drive->Steps(2, 1, 0);
    EXPECT_GT(Engine().engine->Pitch, atRest * 1.5f);
    _drive->Car().SetCanControl(false);
    EXPECT_FALSE(Engine().engine->IsPlaying());
}

TEST_F(CarSounds, OneWheelOnRougherGroundDecides) {
    Tires().UpdateSurfaceAudio({TarmacDry, TarmacDry, Gravel, TarmacDry});
    EXPECT_EQ(Tires().Source->Clip, "CAR_roll_gravel");
    World::Instance().Frame(0.1f);
    // A clip that started anew would show another time than this one.
    const float time = Tires().Source->PlayTime();
    Tires().UpdateSurfaceAudio({Gravel, Gravel, Gravel, Gravel});
    EXPECT_EQ(Tires().Source->PlayTime(), time) << "the same ground plays on";
    Tires().UpdateSurfaceAudio({Grass, TarmacDry, TarmacDry, TarmacDry});
    EXPECT_EQ(Tires().Source->Clip, "CAR_roll_grass");
}

TEST_F(CarSounds, TheLaterEntryOfAGroundCountsAndNoneIsSilence) {
    GroundMaterialFrictions first, second, silent;
    first.FrictionEnum = second.FrictionEnum = Sand;
    first.TireSound = "CAR_roll_snow";
    second.TireSound = "CAR_roll_sand";
    silent.FrictionEnum = Snow;
    Tires().Initialize({first, second, silent});
    EXPECT_EQ(Tires().SurfaceTireSounds(Sand), "CAR_roll_sand");
    Tires().UpdateSurfaceAudio({Sand, Sand, Sand, Sand});
    EXPECT_TRUE(Tires().Source->IsPlaying());
    // One wheel on snow outweighs three on sand, and as snow has no clip here, the source stops.
    Tires().UpdateSurfaceAudio({Snow, Sand, Sand, Sand});
    EXPECT_FALSE(Tires().Source->IsPlaying());
}

TEST_F(CarSounds, SwitchedOffSoundsStaySilent) {
    SoundManager::ToggleMuteSounds(false);
    Engine().PlayNOSBlast();
    EXPECT_FALSE(Engine().NOSBlast->IsPlaying());
    Tires().UpdateSurfaceAudio({Gravel, Gravel, Gravel, Gravel});
    EXPECT_FALSE(Tires().Source->IsPlaying());
    SoundManager::ToggleMuteSounds(true);
    Engine().PlayNOSBlast();
    EXPECT_TRUE(Engine().NOSBlast->IsPlaying());
}

}  // namespace
}  // namespace vexa
