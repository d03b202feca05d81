#include "core/sound/Audio.h"

#include "core/sound/SoundManager.h"

namespace vexa {

// When tempFadeSeconds has this value, the fade takes fadeInSeconds or fadeOutSeconds.
static constexpr float UsualTime = -1;

const std::string& Audio::clip() const { return audioSource ? audioSource->Clip : initClip; }

// From now on, each Update brings the volume nearer to the wanted one.
void Audio::FadeTo(float wantedVolume, float startVolume) {
    targetVolume = wantedVolume;
    onFadeStartVolume = startVolume;
    fadeInterpolater = 0;
}

// Called only once for each Audio, so never while it is stopping.
void Audio::Play(float wantedVolume) {
    if (!audioSource) {
        if (!sourceTransform) return;
        audioSource = &sourceTransform->Add<AudioSource>();
        audioSource->Clip = initClip;
        audioSource->Loop = loop;
        audioSource->Volume = 0;
    }
    audioSource->Play();
    playing = true;
    FadeTo(wantedVolume, volume);
}

// The source is stopped by Update, at the end of the fade.
void Audio::Stop() {
    stopping = true;
    tempFadeSeconds = UsualTime;  // SetVolume may have set the time of an earlier fade
    FadeTo(0, volume);
}

void Audio::Pause() {
    if (audioSource) audioSource->Pause();
    paused = true;
}

void Audio::Resume() {
    if (audioSource) audioSource->Unpause();
    paused = false;
}

void Audio::SetVolume(float wantedVolume) {
    const bool isLower = wantedVolume < targetVolume;
    SetVolume(wantedVolume, isLower ? fadeOutSeconds : fadeInSeconds);
}

void Audio::SetVolume(float wantedVolume, float fadeSeconds) { SetVolume(wantedVolume, fadeSeconds, volume); }

void Audio::SetVolume(float wantedVolume, float fadeSeconds, float startVolume) {
    tempFadeSeconds = fadeSeconds;
    FadeTo(wantedVolume, startVolume);
}

void Audio::Set3DMinDistance(float min) {
    if (audioSource) audioSource->MinDistance = min;
}

void Audio::Set3DMaxDistance(float max) {
    if (audioSource) audioSource->MaxDistance = max;
}

void Audio::Set3DDistances(float min, float max) {
    Set3DMinDistance(min);
    Set3DMaxDistance(max);
}

void Audio::Update() {
    if (!audioSource) {
        // The object from which the sound came is gone, and its source with it.
        playing = paused = false;
        return;
    }
    activated = true;  // from now on, music ends when the next scene is loaded, unless it persists
    GoOnFading();
    ApplyVolume();
    const bool hasFadedOut = stopping && volume == 0;
    if (hasFadedOut) {
        audioSource->Stop();
        stopping = paused = false;
    }
    playing = audioSource->IsPlaying();
}

void Audio::GoOnFading() {
    if (volume == targetVolume) {
        tempFadeSeconds = UsualTime;
        return;
    }
    fadeInterpolater += Time::Delta();
    float fadeSeconds = tempFadeSeconds;
    if (fadeSeconds == UsualTime) fadeSeconds = volume < targetVolume ? fadeInSeconds : fadeOutSeconds;
    const float done = fadeSeconds > 0 ? fadeInterpolater / fadeSeconds : 1;  // the part of the fade that is over, 0..1
    volume = done >= 1 ? targetVolume : Lerp(onFadeStartVolume, targetVolume, done);
}

void Audio::ApplyVolume() {
    if (!audioSource) return;
    float factor = 1;  // music stays as it is: the global volumes are for sounds
    if (audioType == AudioType::Sound) factor = SoundManager::globalSoundsVolume * SoundManager::globalVolume;
    if (audioType == AudioType::UISound) factor = SoundManager::globalUISoundsVolume * SoundManager::globalVolume;
    audioSource->Volume = volume * factor;
}

}  // namespace vexa
