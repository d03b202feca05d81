/*
 * Tests sound in two ways: by the game's clock alone, which tells whether a source still plays,
 * and by the samples that AudioOutput renders into memory. Playing makes a source, Run moves time
 * on, and Hear both moves time on and measures loudness. Hear is used after OpenIntoMemory, and a
 * test that changes volume or place listens through HearAfterChange. Volume, mixer and output are
 * static, so SetUp and TearDown reset them around each test.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/base/Time.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"

namespace engine {
namespace {

constexpr const char* Short = "UI_main_btn_press_01";
constexpr const char* Looping = "UI_main_fill_barfill_loop";
constexpr float Frame = 1 / 60.0f;
constexpr int SamplesPerSecond = 44100;

class AudioTest : public testing::Test {
protected:
    void SetUp() override {
        Time::DriveByHand(0);
        AudioListener::SetVolume(1);
        Mixer::Active() = {};
    }
    void TearDown() override {
        World::Instance().Clear();
        AudioOutput::Close();
    }
    static AudioSource& Playing(const char* clip) {
        auto& source = Object::Create("source").Add<AudioSource>();
        source.Clip = clip;
        source.Play();
        return source;
    }
    static void Run(float seconds) {
        // Adding up floats may bring one frame more than expected, so the tests leave two frames
        // of room around a clip's end.
        for (float t = 0; t < seconds; t += Frame) World::Instance().Frame(Frame);
    }
    // How loud the next fifth of a second is, left and right.
    static std::pair<double, double> Hear() {
        double left = 0, right = 0;
        // Twelve frames of 735 samples make a fifth of a second. The samples alternate between
        // left and right, hence the step of 2.
        for (int i = 0; i < 12; ++i) {
            World::Instance().Frame(Frame);
            const std::vector<std::int16_t> samples = AudioOutput::Render(SamplesPerSecond / 60);
            for (std::size_t s = 0; s < samples.size(); s += 2) {
                left += std::pow(samples[s], 2);
                right += std::pow(samples[s + 1], 2);
            }
        }
        // The squares are summed and not averaged, so the numbers have meaning only next to others
        // from Hear, such as a ratio to full.
        return {std::sqrt(left), std::sqrt(right)};
    }
    // A new volume or place is fully heard only after a moment. This waits for that moment first.
    static std::pair<double, double> HearAfterChange() {
        Hear();
        return Hear();
    }
};

TEST_F(AudioTest, EndsWithItsClipInGameTime) {
    AudioSource& source = Playing(Short);
    const float length = AudioClip::Find(Short)->Length();
    Run(length - 2 * Frame);
    EXPECT_TRUE(source.IsPlaying());
    Run(4 * Frame);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, HigherPitchEndsSooner) {
    AudioSource& source = Playing(Short);
    source.Pitch = 2;
    Run(AudioClip::Find(Short)->Length() / 2 + 2 * Frame);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, LoopsAndRestsWhilePaused) {
    AudioSource& source = Playing(Looping);
    source.Loop = true;
    Run(3);
    EXPECT_TRUE(source.IsPlaying());
    source.Pause();
    const float time = source.PlayTime();
    Run(0.2f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.PlayTime(), time);
    source.Unpause();
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(AudioTest, AnotherClipOrAnInactiveObjectStopsTheSound) {
    AudioSource& source = Playing(Looping);
    source.Clip = Short;
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    source.Owner().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, VolumesOfMixerAndListenerSetHowLoudItIs) {
    ASSERT_TRUE(AudioOutput::OpenIntoMemory());
    // A path with a slash names a group inside another. Master 1, Car 0.5 and Engine 1 multiply to
    // 0.5, the ratio checked after the source moves to Car/Engine.
    Mixer::Active().Groups = {{"Master", 1}, {"Car", 0.5f}, {"Car/Engine", 1}};
    AudioSource& source = Playing(Looping);
    source.Loop = true;
    const double full = Hear().first;
    EXPECT_GT(full, 10000);
    source.Output = "Car/Engine";
    EXPECT_NEAR(HearAfterChange().first / full, 0.5, 0.25);
    AudioListener::SetVolume(0);
    EXPECT_LT(HearAfterChange().first, full / 100);
    source.IgnoreListenerVolume = true;
    // The group still halves the source, so a quarter of the full loudness is a bound that it
    // clears.
    EXPECT_GT(HearAfterChange().first, full / 4);
    AudioOutput::SetMuted(true);
    EXPECT_LT(HearAfterChange().first, full / 100);
    EXPECT_TRUE(source.IsPlaying()) << "a muted sound goes on";
}

TEST_F(AudioTest, AClickKeepsItsAttackHoweverLongTheFrame) {
    ASSERT_TRUE(AudioOutput::OpenIntoMemory());
    Playing(Short);
    constexpr float LongFrame = 0.05f;
    World::Instance().Frame(LongFrame);
    int peak = 0;
    // Rendering 0.05 s asks for 2205 samples for the one long frame. A click that lost its start
    // would miss the peak.
    for (const std::int16_t sample : AudioOutput::Render(static_cast<int>(LongFrame * SamplesPerSecond)))
        peak = std::max(peak, std::abs(sample));
    EXPECT_GT(peak, 10000);
}

TEST_F(AudioTest, LongMusicStartsAgainWithoutAGap) {
    ASSERT_TRUE(AudioOutput::OpenIntoMemory());
    AudioSource& source = Playing("Menu_Music_1");
    source.Loop = true;
    Hear();  // so that the music already plays when its time is set
    // The last second of the piece, then its first seven.
    source.SetPlayTime(AudioClip::Find("Menu_Music_1")->Length() - 1);
    // 40 calls of 0.2 s are 8 s: one second up to the end, then seven from the start, which is the
    // play time expected below.
    for (int i = 0; i < 40; ++i) EXPECT_GT(Hear().first, 5000) << "after " << i << " fifths of a second";
    EXPECT_NEAR(source.PlayTime(), 7, 0.3f);
}

TEST_F(AudioTest, IsHeardFromWhereItsObjectStands) {
    ASSERT_TRUE(AudioOutput::OpenIntoMemory());
    // The listener stays at the origin, so x = 5 is to its right and x = -50 to its left, ten
    // times as far away.
    Object::Create("ears").Add<AudioListener>();
    AudioSource& source = Playing(Looping);
    source.Loop = true;
    source.SpatialBlend = 1;
    source.MaxDistance = 100;
    source.Owner().SetPosition({5, 0, 0});
    const auto [left, right] = HearAfterChange();
    EXPECT_GT(right, left * 2);
    source.Owner().SetPosition({-50, 0, 0});
    const auto [farLeft, farRight] = HearAfterChange();
    EXPECT_GT(farLeft, farRight * 2);
    EXPECT_LT(farLeft, right / 4);
}

TEST(MixerTest, FindsGroupsByPartOfTheirNameAndMultipliesVolumes) {
    Mixer mixer;
    mixer.Groups = {{"Master", 0.5f}, {"Car", 0.5f}, {"Car/Tires", 1}, {"Car/Tires/Skid", 0.5f}};
    // Both Car/Tires and Car/Tires/Skid contain "Tires", and the result is the one listed first.
    EXPECT_EQ(mixer.FindGroup("Tires")->Name, "Car/Tires");
    EXPECT_EQ(mixer.FindGroup("UI"), nullptr);
    EXPECT_FLOAT_EQ(mixer.TotalVolume("Car/Tires/Skid"), 0.5f * 0.5f * 1 * 0.5f);
    // Carpet begins with the letters of Car but isn't inside it, so Car's 0.5 must not count.
    EXPECT_FLOAT_EQ(mixer.TotalVolume("Carpet"), 0.5f) << "only Master counts for a group that isn't listed";
}

}  // namespace
}  // namespace engine
