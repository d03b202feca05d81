#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/sound/AudioSource.h"

namespace vexa {

// One sound that the sound manager plays or fades out. Its volume always changes by a fade: when the sound begins, when
// it is given another volume, and when it is stopped. What is heard comes from its AudioSource.
class Audio {
public:
    enum class AudioType { Music, Sound, UISound };

    int audioID = 0;
    AudioType audioType = AudioType::Sound;
    std::string initClip;         // the name of the clip with which the sound begins
    Ref<Object> sourceTransform;  // what the sound is attached to
    Ref<AudioSource> audioSource;
    bool loop = false;
    bool persist = false;  // survives scene loads

    float initTargetVolume = 0;  // the volume to which Play() fades
    float fadeInSeconds = 0;     // for each fade to a higher volume
    float fadeOutSeconds = 0;    // for each fade to a lower one
    float volume = 0;            // the volume at this moment

    // The present fade, from onFadeStartVolume to targetVolume. When no fade runs, `volume` equals targetVolume.
    float onFadeStartVolume = 0;
    float targetVolume = 0;
    float fadeInterpolater = 0;  // seconds since the fade began
    float tempFadeSeconds = -1;  // how long this fade takes; with -1 it takes fadeInSeconds or fadeOutSeconds

    bool playing = false;
    bool paused = false;
    bool stopping = false;  // the sound is fading out, and ends after that
    // True once Update has run. When a new scene is loaded, SoundManager ends the music that is activated, unless it
    // persists. Music that isn't activated yet was started a moment ago, for the new scene, and goes on.
    bool activated = false;

    // The name of the clip that the source has now; initClip while there is no source.
    const std::string& clip() const;
    // Starts the sound. This may be called only once: to play a sound again, the manager makes a new Audio.
    void Play() { Play(initTargetVolume); }
    void Play(float volume);
    // Lets the sound fade out, and then end.
    void Stop();
    void Pause();
    void Resume();
    // Fades to `volume`. The fade starts from the present volume, unless `startVolume` is given. It takes fadeInSeconds
    // or fadeOutSeconds, unless `fadeSeconds` is given.
    void SetVolume(float volume);
    void SetVolume(float volume, float fadeSeconds);
    void SetVolume(float volume, float fadeSeconds, float startVolume);
    void Set3DMinDistance(float min);
    void Set3DMaxDistance(float max);
    void Set3DDistances(float min, float max);

    // Called once in each frame: carries on a fade and notices the sound's end.
    void Update();
    // Hands the volume to the source.
    void ApplyVolume();

private:
    void FadeTo(float wantedVolume, float startVolume);
    void GoOnFading();
};

}  // namespace vexa
