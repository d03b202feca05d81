#pragma once

#include <string>
#include <string_view>

#include "core/UseEngine.h"
#include "core/sound/Audio.h"

namespace vexa {

// Plays all music, effects and interface sounds by clip name, fades them, and obeys the player's switches. Functions
// that play return the audio's id, or -1 when nothing can be played. A fade-out of -1 seconds takes as long as the
// Audio's own fadeOutSeconds.
class SoundManager : public Component {
public:
    static constexpr const char* MIXER_MASTER = "Master";
    static constexpr const char* MIXER_EFFECTS = "Effects";
    static constexpr const char* MIXER_MUSIC = "Music";
    static constexpr const char* MIXER_UI = "UI";
    static constexpr const char* MIXER_CAR = "Car";
    static constexpr const char* MIXER_CAR_ENGINE = "Car/Engine";
    static constexpr const char* MIXER_CAR_BOOST = "Car/Boost";
    static constexpr const char* MIXER_CAR_CRASH = "Car/Crash";
    static constexpr const char* MIXER_CAR_TIRES = "Car/Tires";
    static constexpr const char* MIXER_CAR_TIRES_SKID = "Car/Tires/Skid";
    static constexpr const char* MIXER_CAR_TIRES_OFFROAD = "Car/Tires/Offroad";

    // The preference from which globalVolume is read at the start. The game's first start sets it to 1.
    static constexpr const char* VolumeKey = "Sounds";

    static inline float globalVolume = 1;          // of effects and interface sounds
    static inline float globalMusicVolume = 0.5f;  // not used yet
    static inline float globalSoundsVolume = 1;    // of effects, a share of globalVolume
    static inline float globalUISoundsVolume = 1;  // of interface sounds, also a share of globalVolume
    static inline float MusicVolume = 1;
    static inline float MusicVolumeLow = 0.5f;  // after the player finished a race
    // True: a clip isn't started again while it plays.
    static inline bool ignoreDuplicateMusic = false;
    static inline bool ignoreDuplicateSounds = false;
    static inline bool ignoreDuplicateUISounds = true;
    static inline bool IsRaceMusicPlaying = false;

    // A clip that persists goes on in the next scene. `currentMusicfadeOutSeconds` is for the music that played before.
    static int PlayMenuMusic(std::string_view clipName, float volume = 1, bool loop = false, bool persist = false,
                             float fadeInSeconds = 1, float fadeOutSeconds = 1, float currentMusicfadeOutSeconds = -1);
    // Plays a random piece of race music; it is heard from `sourceTransform`, if there is one. When race music is
    // playing already, this function does nothing and returns 0. That 0 isn't the id of an audio.
    static int PlayRaceMusic(float volume = 1, bool loop = false, bool persist = false, float fadeInSeconds = 1,
                             float fadeOutSeconds = 1, float currentMusicfadeOutSeconds = -1,
                             Object* sourceTransform = nullptr);
    // The menu's theme, or a piece for a race. Each loops, goes on in the next scene, and fades in while the music
    // before it fades out.
    static void StartMenuTheme(float fadeInSeconds = 2);
    static void StartRaceMusic();
    static int PlaySound(std::string_view clipName, float volume = 1, bool loop = false,
                         Object* sourceTransform = nullptr);
    static int PlayUISound(std::string_view clipName, float volume = 1, bool loop = false);
    static int PlayUISound(std::string_view clipName, bool loop) { return PlayUISound(clipName, 1, loop); }
    // The same clip may play several times at once.
    static int PlayUISoundWithDuplicates(std::string_view clipName, float volume = 1, bool loop = false);

    // Each progress bar plays the same clip while it fills. The first function ends it for any one bar, the second for
    // all bars. A closing sound follows.
    static void StopBarFillLoop();
    static void StopAllBarFillLoop();
    // Fades the clip to silence over 2 s; it keeps running.
    static void SetClipVolume(std::string_view clipName);
    // Brings all music to MusicVolume when `up` is true, and to MusicVolumeLow when it is false.
    static void TurnVolume(bool up);

    // True switches music or sounds on, in spite of the functions' names.
    static void ToggleMuteMusic(bool musicOn);
    static void ToggleMuteSounds(bool soundsOn);
    static bool MusicEnabled();
    static bool SoundsEnabled();

    static void StopAll(float fadeOutSeconds = -1);
    static void StopAllMusic(float fadeOutSeconds = -1);
    static void StopAllSounds();
    static void StopAllUISounds();

    // These return the audio that has the given id or plays the given clip; null when there is none. GetAudio finds
    // race music only by its id, not by its clip. GetMusicAudio finds only the menu's music.
    static Audio* GetAudio(int audioID);
    static Audio* GetAudio(std::string_view audioClip);
    static Audio* GetMenuMusicAudio(int audioID);
    static Audio* GetMusicAudio(std::string_view audioClip);
    static Audio* GetRaceMusicAudio(int audioID);
    static Audio* GetRaceMusicAudio(std::string_view audioClip);
    static Audio* GetSoundAudio(int audioID);
    static Audio* GetSoundAudio(std::string_view audioClip);
    static Audio* GetUISoundAudio(int audioID);
    static Audio* GetUISoundAudio(std::string_view audioClip);

    // The game doesn't call the following functions yet.
    static void ToggleMuteGlobalSounds(bool soundsOn);
    static void FadeUISound(std::string_view clip, float fadeOutSeconds);
    static void FadeAllUISounds(float fadeOutSeconds);
    static void PauseAll();
    static void PauseAllMusic();
    static void PauseAllSounds();
    static void PauseAllUISounds();
    static void ResumeAll();
    static void ResumeAllMusic();
    static void ResumeAllSounds();
    static void ResumeAllUISounds();

    Ref<AudioSource> inspMusicAudioSource;
    Ref<AudioSource> inspRaceMusicAudioSource;

    void OnCreated() override;
    void OnFrame() override;

    // The one manager; made from its template when no scene has brought it. The first call in a new scene ends what
    // the scene before has left playing, except music that persists.
    static SoundManager& Instance();

    static void Describe(auto& type) {
        type.Field("inspMusicAudioSource", &SoundManager::inspMusicAudioSource);
        type.Field("inspRaceMusicAudioSource", &SoundManager::inspRaceMusicAudioSource);
    }

private:
    static void Init();  // reads the player's switches and volume, and loads the mixer
    void OnSceneLoaded();

    int _sceneCount = 0;  // what World::SceneCount returned when OnSceneLoaded last ran
};

}  // namespace vexa
