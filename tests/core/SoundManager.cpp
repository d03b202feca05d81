/*
 * Checks how the sound manager starts, fades, mutes and drops music and effects. Playing a clip
 * gives an id; after some frames, a test looks the sound up by that id or by the clip's name, and
 * a null result means that the sound is gone. Volumes move and ended sounds are dropped as frames
 * run, so most checks follow a call to Run. The manager's functions are static and its switches
 * are shared between tests, which is why set-up and tear-down put them into a known state.
 */
#include "core/sound/SoundManager.h"

#include <gtest/gtest.h>

#include "core/sound/SoundBank.h"
#include "engine/base/Preferences.h"
#include "engine/sound/AudioListener.h"

namespace vexa {
namespace {

constexpr const char* Theme = "Menu_Music_1";
constexpr const char* Press = "UI_main_btn_press_01";
constexpr const char* Filling = "UI_main_fill_barfill_loop";
constexpr const char* FillingEnds = "UI_main_fill_barfill_loop_ending";
// Names for the bool arguments, so that the calls below can be read. Passing Loops as the second
// argument of PlayUISound means looping, whereas a float in that place is the volume.
constexpr bool Loops = true, Persists = true;
constexpr const char* NextScene = "next";  // no file has this name, so the scene is empty

class SoundManagerTest : public testing::Test {
protected:
    // The switches outlast a test: one below leaves the sounds switched off, and one that stops at
    // a failed assertion could leave the music off. Both go back to their defaults before the
    // manager is used.
    void SetUp() override {
        Time::DriveByHand(0);
        SoundManager::ToggleMuteSounds(/*soundsOn=*/true);
        Preferences::Delete("MusicEnabled");
        SoundManager::Instance();
    }
    // The order matters: StopAll begins the fades, the frames carry them out, and then the objects
    // go.
    void TearDown() override {
        SoundManager::StopAll();
        Run(2.5f);  // no sound takes longer to fade out
        World::Instance().Clear();
    }
    static void Run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
    }
};

TEST_F(SoundManagerTest, MusicFadesInAndTurnsDown) {
    const int id = SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists, /*fadeInSeconds=*/2);
    Run(1);
    const Audio* music = SoundManager::GetMenuMusicAudio(id);
    ASSERT_TRUE(music);
    // The fade is linear: 1 s of 2 gives 0.5. One frame moves the volume by 1/120, about 0.008, so
    // the tolerance of 0.02 covers two frames. After 2.1 s the fade is over and the volume is
    // exactly 1.
    EXPECT_NEAR(music->volume, 0.5f, 0.02f);
    Run(1.1f);
    EXPECT_EQ(music->volume, 1);
    SoundManager::TurnVolume(/*up=*/false);  // to half the volume, within half a second
    Run(0.25f);
    // From 1 to 0.5 in half a second is 1 per second, so a quarter of a second takes away 0.25.
    EXPECT_NEAR(music->volume, 0.75f, 0.03f);
    Run(0.3f);
    EXPECT_EQ(music->volume, SoundManager::MusicVolumeLow);
    SoundManager::TurnVolume(/*up=*/true);  // is as slow as the fade-in
    Run(1);
    // From 0.5 to 1 in 2 s is 0.25 per second, so the volume is halfway after one second.
    EXPECT_NEAR(music->volume, 0.75f, 0.03f);
}

TEST_F(SoundManagerTest, NewMenuMusicOutlivesTheFadeOfTheOld) {
    SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists, /*fadeInSeconds=*/0);
    Run(0.5f);
    // Both pieces have the same clip name and differ only in their ids. When the first has faded
    // out, it must be removed by its id; removal by name could take the new one with it.
    const int second = SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists, /*fadeInSeconds=*/0);
    Run(2);
    ASSERT_TRUE(SoundManager::GetMenuMusicAudio(second));
    EXPECT_TRUE(SoundManager::GetMenuMusicAudio(second)->audioSource->IsPlaying());
}

TEST_F(SoundManagerTest, OneRaceMusicUntilTheMenuPlaysAgain) {
    SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists);
    const int race = SoundManager::PlayRaceMusic(1, Loops, Persists);
    EXPECT_TRUE(SoundManager::GetRaceMusicAudio(race));
    // An id of 0 means that nothing was started.
    EXPECT_EQ(SoundManager::PlayRaceMusic(1, Loops, Persists), 0) << "race music is playing already";
    Run(1.2f);
    EXPECT_FALSE(SoundManager::GetMusicAudio(Theme)) << "the menu's theme has faded out";
    SoundManager::PlayMenuMusic(Theme);
    // The flag drops within the call to PlayMenuMusic; no frame has run since.
    EXPECT_FALSE(SoundManager::IsRaceMusicPlaying);

    // When the game starts over, everything falls silent. After that, race music can start again.
    SoundManager::PlayRaceMusic(1, Loops, Persists);
    SoundManager::StopAll();
    // If StopAll left the race flag set, PlayRaceMusic would return 0 here and the lookup would
    // find nothing.
    EXPECT_TRUE(SoundManager::GetRaceMusicAudio(SoundManager::PlayRaceMusic(1, Loops, Persists)));
}

TEST_F(SoundManagerTest, AThemeThatStillFadesInIsGoneASecondAfterTheRaceMusicStarts) {
    SoundManager::StartMenuTheme();
    Run(1.5f);
    // The fade-out has to take over from the unfinished fade-in, at whatever volume that has
    // reached, and still end within a second; the 1.1 s leave a tenth to spare.
    SoundManager::StartRaceMusic();
    Run(1.1f);
    EXPECT_FALSE(SoundManager::GetMusicAudio(Theme));
}

TEST_F(SoundManagerTest, MusicThatIsSwitchedOffRunsSilentlyAndStartsAnewOnceItIsSwitchedOn) {
    SoundManager::ToggleMuteMusic(/*musicOn=*/false);
    const int silent = SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists);
    Run(2);
    ASSERT_TRUE(SoundManager::GetMenuMusicAudio(silent));
    // Music that is switched off still has its entry and runs on at volume 0, so the lookup
    // succeeds while nothing is heard.
    EXPECT_EQ(SoundManager::GetMenuMusicAudio(silent)->volume, 0);
    SoundManager::ToggleMuteMusic(/*musicOn=*/true);
    // Switching on drops the silent entry at once and starts the theme under a new id. That is why
    // the checks below look it up by name, after time for a 2 s fade-in.
    EXPECT_FALSE(SoundManager::GetMenuMusicAudio(silent));
    Run(2.1f);
    ASSERT_TRUE(SoundManager::GetMusicAudio(Theme));
    EXPECT_EQ(SoundManager::GetMusicAudio(Theme)->volume, 1);
}

TEST_F(SoundManagerTest, InterfaceSoundsAreNotDoubledUnlessAskedFor) {
    const int first = SoundManager::PlayUISound(Filling, Loops);  // at full volume
    // A plain call for a clip that is already playing gives back the id of the running sound. The
    // variant with duplicates starts another one under its own id.
    EXPECT_EQ(SoundManager::PlayUISound(Filling, Loops), first);
    EXPECT_NE(SoundManager::PlayUISoundWithDuplicates(Filling, 1, Loops), first);
}

TEST_F(SoundManagerTest, ASoundIsHeardAtOnceAndItsSourceGoesWhenItEnds) {
    const int id = SoundManager::PlayUISound(Press, 0.8f);
    // A Ref turns false when its object is destroyed, which a plain pointer can't show. The last
    // check relies on this.
    const Ref<AudioSource> source = SoundManager::GetUISoundAudio(id)->audioSource;
    EXPECT_FLOAT_EQ(source->Volume, 0.8f);
    EXPECT_EQ(source->Output, SoundManager::MIXER_UI);
    Run(0.3f);
    EXPECT_FALSE(SoundManager::GetUISoundAudio(id));
    EXPECT_FALSE(source);
}

TEST_F(SoundManagerTest, StopAllBarFillLoopSilencesAllBars) {
    // While no bar fills, only StopBarFillLoop plays the closing sound.
    SoundManager::StopAllBarFillLoop();
    EXPECT_FALSE(SoundManager::GetSoundAudio(FillingEnds));
    SoundManager::StopBarFillLoop();
    EXPECT_TRUE(SoundManager::GetSoundAudio(FillingEnds));

    SoundManager::PlayUISoundWithDuplicates(Filling, 1, Loops);
    SoundManager::PlayUISoundWithDuplicates(Filling, 1, Loops);
    SoundManager::StopAllBarFillLoop();
    Run(0.1f);
    // The lookup by name finds any copy that is left, so null means that both loops are gone.
    EXPECT_FALSE(SoundManager::GetUISoundAudio(Filling));
}

TEST_F(SoundManagerTest, TwoBarsThatAreFullInOneFrameBothFallSilent) {
    for (int bar = 0; bar < 2; ++bar) SoundManager::PlayUISoundWithDuplicates(Filling, 1, Loops);
    Run(0.1f);
    // One call stops one loop. No frame runs between the two calls, so the second must pass over
    // the loop that is already stopping and pick the other; otherwise that one would play on.
    for (int bar = 0; bar < 2; ++bar) SoundManager::StopBarFillLoop();
    Run(0.1f);
    EXPECT_FALSE(SoundManager::GetUISoundAudio(Filling));
}

TEST_F(SoundManagerTest, SetClipVolumeSilencesButKeepsTheSound) {
    const int id = SoundManager::PlayUISound(Filling, Loops);
    SoundManager::SetClipVolume(Filling);  // fades to silence over 2 s
    Run(1);
    ASSERT_TRUE(SoundManager::GetUISoundAudio(id));
    EXPECT_NEAR(SoundManager::GetUISoundAudio(id)->volume, 0.5f, 0.02f);
    Run(1.1f);
    ASSERT_TRUE(SoundManager::GetUISoundAudio(id));
    // At volume 0 the entry is kept, unlike after a stop: the loop runs on unheard under the same
    // id.
    EXPECT_EQ(SoundManager::GetUISoundAudio(id)->volume, 0);
}

TEST_F(SoundManagerTest, ASoundOfAnObjectIsHeardFromThereAndEndsWithTheObject) {
    Object& place = Object::Create("place");
    const int id = SoundManager::PlaySound(Filling, 1, Loops, &place);
    EXPECT_EQ(SoundManager::GetSoundAudio(id)->audioSource->SpatialBlend, 1);
    // The source sits on the given object and is destroyed with it. The manager must then notice
    // that its source is gone and drop the entry in the next frames.
    EXPECT_EQ(&SoundManager::GetSoundAudio(id)->audioSource->Owner(), &place);
    place.DestroyNow();
    Run(0.05f);
    EXPECT_FALSE(SoundManager::GetSoundAudio(id));
}

TEST_F(SoundManagerTest, OnlyMusicThatPersistsGoesOnInTheNextScene) {
    const int stays = SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists);
    // The effect loops, so it can't have ended by itself before the check: its absence comes from
    // the change of scene.
    const int effect = SoundManager::PlaySound(Filling, 1, Loops);
    Run(0.1f);
    World::Instance().LoadScene(NextScene);
    Run(0.05f);
    EXPECT_TRUE(SoundManager::GetMenuMusicAudio(stays));
    EXPECT_FALSE(SoundManager::GetSoundAudio(effect));

    const int goes = SoundManager::PlayMenuMusic(Theme, 1, Loops, /*persist=*/false);
    Run(0.1f);
    World::Instance().LoadScene(NextScene);
    Run(0.05f);
    EXPECT_FALSE(SoundManager::GetMenuMusicAudio(goes));
}

TEST_F(SoundManagerTest, SwitchedOffSoundsPlaySilently) {
    SoundManager::ToggleMuteSounds(/*soundsOn=*/false);
    EXPECT_FALSE(SoundManager::SoundsEnabled());
    // The switch is stored as this text, so whatever reads the setting must expect the same
    // spelling.
    EXPECT_EQ(Preferences::GetString("SoundsEnabled"), "FALSE");
    const int id = SoundManager::PlayUISound(Filling, Loops);
    // A muted sound still gets an id and a source, so callers need no special case for it.
    EXPECT_EQ(SoundManager::GetUISoundAudio(id)->audioSource->Volume, 0);
}

TEST_F(SoundManagerTest, TheListenersVolumeLeavesMusicAlone) {
    const int music = SoundManager::PlayMenuMusic(Theme, 1, Loops, Persists);
    SoundManager::ToggleMuteGlobalSounds(/*soundsOn=*/false);
    Run(0.1f);
    EXPECT_EQ(AudioListener::Volume(), 0);
    // Music is spared because its source ignores the listener's volume, not because the listener
    // is turned down less.
    EXPECT_TRUE(SoundManager::GetMenuMusicAudio(music)->audioSource->IgnoreListenerVolume);
    // SetUp doesn't restore the listener's volume, so it has to be turned up again here.
    SoundManager::ToggleMuteGlobalSounds(/*soundsOn=*/true);
    EXPECT_EQ(AudioListener::Volume(), 1);
}

TEST_F(SoundManagerTest, AnUnknownClipIsReported) {
    std::string said;
    // The listener writes to a local string and must be taken out before that string goes. It
    // keeps the last message, so the check also fails if something else is logged after it.
    const LogListener earlier = SetLogListener([&](LogLevel, std::string_view text) { said = text; });
    SoundManager::PlayUISound("nothing");
    SetLogListener(earlier);
    EXPECT_EQ(said, "Sound Manager: Audio clip is null, cannot play music nothing");
}

TEST_F(SoundManagerTest, TheBankNamesOnlySoundsThatExist) {
    const SoundBank& bank = *SoundBank::Instance();
    // Looks up the names in all three lists, so that a misspelt one shows here and not when its
    // sound is due. The name is printed on failure.
    for (const auto* names : {&bank.Audio, &bank.MenuMusic, &bank.RaceMusic})
        for (const std::string& name : *names) EXPECT_TRUE(AudioClip::Find(name)) << name;
}

}  // namespace
}  // namespace vexa
