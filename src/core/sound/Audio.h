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
    std::string initClip;         // the clip's name
    Ref<Object> sourceTransform;  // what the sound is attached to
    Ref<AudioSource> audioSource;
    bool loop = false;
    bool persist = false;  // survives scene loads

    float initTargetVolume = 0;  // to which Play() fades
    float fadeInSeconds = 0;     // for each fade to a higher volume
    float fadeOutSeconds = 0;    // for each fade to a lower one
    float volume = 0;            // at this moment

    // The fade in progress. When there is none, `volume` is `targetVolume`.
    float onFadeStartVolume = 0;
    float targetVolume = 0;
    float fadeInterpolater = 0;  // seconds since it began
    float tempFadeSeconds = -1;  // how long it takes; -1: fadeInSeconds or fadeOutSeconds

    bool playing = false;
    bool paused = false;
    bool stopping = false;  // fades out, and ends then
    // Whether Update has run at least once. When a new scene is loaded, the old scene's music ends. Music that was
    // never updated stays: it was started only just now, for the new scene.
    bool activated = false;

    const std::string& clip() const;
    // Called once. A sound that was stopped isn't played again: the manager makes a new one.
    void Play() { Play(initTargetVolume); }
    void Play(float volume);
    // Lets the sound fade out, and then end.
    void Stop();
    void Pause();
    void Resume();
    // Fades to `volume`. The fade begins at `startVolume`; without it, at the present volume. It takes `fadeSeconds`;
    // without them, it takes fadeInSeconds or fadeOutSeconds.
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
