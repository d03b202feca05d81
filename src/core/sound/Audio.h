#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/sound/AudioSource.h"

namespace vexa {

// One playing or fading sound of the sound manager.
class Audio {
public:
    enum class AudioType { Music, Sound, UISound };

    int audioID = 0;
    AudioType audioType = AudioType::Sound;
    Ref<AudioSource> audioSource;
    std::string initClip;         // the clip's name
    Ref<Object> sourceTransform;  // what the sound is attached to
    bool loop = false;
    bool persist = false;        // survives scene loads
    float volume = 0;            // at this moment
    float targetVolume = 0;      // to which it fades
    float initTargetVolume = 0;  // to which Play() fades
    float fadeInSeconds = 0;
    float fadeOutSeconds = 0;
    float tempFadeSeconds = -1;  // for the fade in progress alone; -1: it takes fadeInSeconds or fadeOutSeconds
    float fadeInterpolater = 0;  // seconds into the fade in progress
    float onFadeStartVolume = 0;
    bool playing = false;
    bool paused = false;
    bool stopping = false;
    bool activated = false;  // was updated at least once

    const std::string& clip() const;
    void Play() { Play(initTargetVolume); }
    void Play(float volume);
    // Fades out first.
    void Stop();
    void Pause();
    void Resume();
    // Each fades to the volume: from the present one, and within the audio's own time, unless the call names others.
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
};

}  // namespace vexa
