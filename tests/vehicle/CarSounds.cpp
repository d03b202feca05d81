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
        SoundManager::ToggleMuteSounds(true);  // switches them on
        FromJson(Files::ReadJson(Files::Content() / "cars/marlowe.json"), _values);
        _values.Class = CarClass::Muscle;
        _drive.emplace(_values, TestDrive::Place::Plain);
    }
    TireSoundController& Tires() { return *_drive->Car().TireSoundController; }
    EngineSoundController& Engine() { return *_drive->Car().EngineSoundController; }

    float LoudnessOfEngine() {
        const EngineSoundController& engine = Engine();
        return std::hypot(engine.engine->Volume, engine.engineLow->Volume, engine.engineHigh->Volume);
    }

    CarValues _values;
    std::optional<TestDrive> _drive;
};

TEST_F(CarSounds, TheEngineOfItsClassTurnsWithTheSpeed) {
    _drive->Start({});
    _drive->For(/*seconds=*/3, /*gas=*/0, /*steer=*/0);
    EXPECT_EQ(Engine().engine->Clip, "CAR_engine_Muscle_mid");
    EXPECT_TRUE(Engine().engine->IsPlaying());
    // GearBox has a scale of its own: UpdateEnginePitch turns its values into the loop's pitch by these two numbers.
    const float atRest = (Engine().GearBox.At(0) + 0.1f) * 1.6666666f;
    EXPECT_NEAR(Engine().engine->Pitch, atRest, 0.01f);
    _drive->For(2, 1, 0);
    EXPECT_GT(Engine().engine->Pitch, atRest * 1.5f);
}

TEST_F(CarSounds, EachGearIsHeardOnce) {
    _drive->Start({});
    _drive->Car().SetEnabled(false);  // otherwise the car would replace the speed that ShowDriving gives it
    // Shows the car for a step at `speed`, in km/h, and returns the pitch of its engine.
    const auto semitonesAt = [&](float speed) {
        _drive->Car().ShowDriving(speed / 3.6f, /*steering=*/0, /*boosting=*/false);
        World::Instance().Frame(Time::FixedStep);
        return 12 * std::log2(Engine().engine->Pitch);
    };
    for (std::size_t i = 0; i < std::size(CarClassNames); ++i) {
        SCOPED_TRACE(CarClassNames[i]);
        Engine().UseEngineOf(static_cast<CarClass>(i), /*topSpeed=*/200);
        for (int step = 0; step < 200; ++step) semitonesAt(0);  // until the engine is at rest
        int changes = 0;
        float highest = -100, lowest = -100;  // semitones: the highest pitch of this gear, and the lowest since then
        // The faster the car is, the more slowly it speeds up. Its last gear begins only at the top speed, 200 km/h. To
        // hear this gear, too, the car goes a little beyond that speed.
        for (float speed = 0; speed < 212; speed += (218 - speed) * 0.006f) {
            const float pitch = semitonesAt(speed);
            const bool hasFallen = lowest < highest - 2;
            const bool isInNextGear = hasFallen && pitch > lowest + 1;  // the pitch climbs again
            if (isInNextGear) {
                EXPECT_NEAR(highest - lowest, 4, 1) << "a new gear lowers the pitch by about 4 semitones, at " << speed;
                ++changes;
            }
            if (isInNextGear || pitch > highest) highest = lowest = pitch;
            lowest = std::min(lowest, pitch);
        }
        EXPECT_GE(changes, 4);
        EXPECT_LE(changes, 8);
        // A car whose speed sways a little around that of a gear change stays in its gear. The first change above 170
        // km/h is tried.
        const auto& keys = Engine().GearBox.Keys;
        const auto gearEnd = std::adjacent_find(keys.begin(), keys.end(), [](const auto& end, const auto& next) {
            return end.Time > 1.7f && end.Value > next.Value;  // Time is in hundreds of km/h, Value is a pitch
        });
        ASSERT_NE(gearEnd, keys.end());
        const float changeSpeed = gearEnd->Time * 100;  // km/h
        int falls = 0;  // of the pitch; in the first 100 steps, the engine still adapts to the new speed
        for (int step = 0; step < 1000; ++step) {
            const float before = Engine().engine->Pitch;
            semitonesAt(changeSpeed * (1 + 0.01f * std::cos(static_cast<float>(step) * 0.03f)));
            falls += step > 100 && Engine().engine->Pitch < before - 0.03f;
        }
        EXPECT_EQ(falls, 0);
    }
    _drive->Car().SetEnabled(true);
}

TEST_F(CarSounds, BehindTheFinishTheEngineDiesAway) {
    _drive->Start({});
    _drive->For(3, 1, 0);
    const float loud = LoudnessOfEngine();
    _drive->Car().SetCanControl(false);
    _drive->For(0.1f, 0, 0);
    EXPECT_GT(LoudnessOfEngine(), loud / 2);
    _drive->For(3, 0, 0);
    EXPECT_LT(LoudnessOfEngine(), loud / 2);
    EXPECT_GT(LoudnessOfEngine(), 0);
    _drive->For(5, 0, 0);
    EXPECT_FALSE(Engine().engine->IsPlaying());
    _drive->Car().SetCanControl(true);
    _drive->For(0.1f, 1, 0);
    EXPECT_GT(LoudnessOfEngine(), loud / 2);
}

TEST_F(CarSounds, ACarDrivenOnAnotherDeviceSoundsAsItDoesThere) {
    constexpr int Steps = 250, Heard = 50;  // the engine's mean pitch in the last `Heard` steps is compared
    _drive->Start({});
    std::vector<float> speeds;
    float whereDriven = 0;
    for (int i = 0; i < Steps; ++i) {
        _drive->Step(1, 0);
        speeds.push_back(_drive->Car().speed() / 3.6f);
        if (i >= Steps - Heard) whereDriven += Engine().engine->Pitch / Heard;
    }
    const auto onAnotherDevice = [&](float steering) {
        _drive->Start({});
        _drive->Car().SetEnabled(false);
        float heard = 0;
        for (int i = 0; i < Steps; ++i) {
            _drive->Car().ShowDriving(speeds[static_cast<std::size_t>(i)], steering, /*boosting=*/false);
            for (Drv_WheelCollider* wheel : _drive->Car().allWheelColliders) wheel->WheelCollider()->StandOnGround();
            World::Instance().Frame(Time::FixedStep);
            if (i >= Steps - Heard) heard += Engine().engine->Pitch / Heard;
        }
        _drive->Car().SetEnabled(true);
        return heard;
    };
    const float straight = onAnotherDevice(0);
    EXPECT_NEAR(straight, whereDriven, 0.05f);
    EXPECT_LT(onAnotherDevice(Drv_CarControllerV3::SharpestSteering), straight - 0.05f) << "a bend makes it labour";
}

TEST_F(CarSounds, TyresSquealAsHardAsTheySlide) {
    for (const char* car : {"marlowe", "cortege", "drover"}) {
        _drive.reset();
        _values = {};
        FromJson(Files::ReadJson(Files::Content() / "cars" / (std::string(car) + ".json")), _values);
        _drive.emplace(_values, TestDrive::Place::Plain);
        const AudioSource& squeal = *_drive->Car().inspSkidAudioSource;
        const auto squealIn = [&](float steer) {
            _drive->Start({});
            _drive->ReachSpeed(120);
            _drive->For(1, 1, 0);
            EXPECT_FALSE(squeal.IsPlaying()) << "on a straight road";
            float loudest = 0;
            for (int i = 0; i < 50; ++i) {
                _drive->Step(1, steer);
                EXPECT_LT(squeal.Volume, loudest + 0.3f) << "it swells gradually";
                loudest = std::max(loudest, squeal.Volume);
            }
            return std::pair(loudest, squeal.Pitch);
        };
        const auto [gentle, low] = squealIn(0.3f);
        const auto [hard, high] = squealIn(1);
        EXPECT_LT(gentle, 0.1f) << car;
        EXPECT_GT(hard, 0.3f) << car;
        EXPECT_GT(high, low) << car;
    }
}

TEST_F(CarSounds, ACarScrapesForAsLongAsItTouchesAWall) {
    Object& wall = Object::Create("Wall");
    wall.SetPosition({4, 1, 200});
    wall.Add<BoxCollider>().Size = {1, 4, 600};
    const AudioSource& scrape = *_drive->Car().Owner().Find("Sounds/Scrape")->Get<AudioSource>();
    _drive->Start({});
    _drive->ReachSpeed(60);
    EXPECT_FALSE(scrape.IsPlaying());
    _drive->For(1, 1, 0.35f);
    for (int i = 0; i < 100; ++i) {
        _drive->Step(1, 0.35f);
        ASSERT_GT(scrape.Volume, 0.2f) << "step " << i;
    }
    wall.DestroyNow();
    _drive->For(0.6f, 1, 0);
    EXPECT_FALSE(scrape.IsPlaying());
}

TEST_F(CarSounds, OneWheelOffTheRoadDecides) {
    Tires().UpdateSurfaceAudio({TarmacDry, TarmacDry, Gravel, TarmacDry});
    EXPECT_EQ(Tires().Source->Clip, "CAR_roll_gravel");
    World::Instance().Frame(0.1f);
    const float time = Tires().Source->PlayTime();
    Tires().UpdateSurfaceAudio({Gravel, Gravel, Gravel, Gravel});
    EXPECT_EQ(Tires().Source->PlayTime(), time) << "the same ground plays on";
    Tires().UpdateSurfaceAudio({Grass, TarmacDry, TarmacDry, TarmacDry});
    EXPECT_EQ(Tires().Source->Clip, "CAR_roll_grass");
}

TEST_F(CarSounds, TheLastSoundGivenToAGroundCountsAndAGroundWithoutOneIsSilent) {
    GroundMaterialFrictions first, second, silent;
    first.FrictionEnum = second.FrictionEnum = Sand;
    first.TireSound = "CAR_roll_snow";
    second.TireSound = "CAR_roll_sand";
    silent.FrictionEnum = Snow;
    Tires().Initialize({first, second, silent});
    EXPECT_EQ(Tires().SurfaceTireSounds(Sand), "CAR_roll_sand");
    Tires().UpdateSurfaceAudio({Sand, Sand, Sand, Sand});
    EXPECT_TRUE(Tires().Source->IsPlaying());
    // One wheel on snow decides, because Snow comes after Sand in FrictionPresetEnum.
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
