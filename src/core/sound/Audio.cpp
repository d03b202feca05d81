#include "core/sound/Audio.h"

#include "core/sound/SoundManager.h"

namespace vexa {

const std::string& Audio::clip() const { return audioSource ? audioSource->Clip : initClip; }

void Audio::Play(float wantedVolume) {
    if (!audioSource) {
        if (!sourceTransform) return;
        audioSource = &sourceTransform->Add<AudioSource>();
        audioSource->Clip = initClip;
        audioSource->Loop = loop;
        audioSource->Volume = 0;
    }
    audioSource->Play();
    fadeInterpolater = 0;
    onFadeStartVolume = volume;
    playing = true;
    targetVolume = wantedVolume;
}

void Audio::Stop() {
    targetVolume = 0;
    stopping = true;
    fadeInterpolater = 0;
    onFadeStartVolume = volume;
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
    SetVolume(wantedVolume, wantedVolume < targetVolume ? fadeOutSeconds : fadeInSeconds);
}

void Audio::SetVolume(float wantedVolume, float fadeSeconds) { SetVolume(wantedVolume, fadeSeconds, volume); }

void Audio::SetVolume(float wantedVolume, float fadeSeconds, float startVolume) {
    targetVolume = wantedVolume;
    tempFadeSeconds = fadeSeconds;
    fadeInterpolater = 0;
    onFadeStartVolume = startVolume;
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
        // The object that carried the sound is gone.
        playing = paused = false;
        return;
    }
    activated = true;
    if (volume == targetVolume) {
        tempFadeSeconds = -1;
    } else {
        fadeInterpolater += Time::Delta();
        const float usual = volume < targetVolume ? fadeInSeconds : fadeOutSeconds;
        const float fadeSeconds = tempFadeSeconds != -1 ? tempFadeSeconds : usual;
        const float done = fadeSeconds > 0 ? fadeInterpolater / fadeSeconds : 1;
        volume = done >= 1 ? targetVolume : Lerp(onFadeStartVolume, targetVolume, done);
    }
    ApplyVolume();
    if (volume == 0 && stopping) {
        audioSource->Stop();
        stopping = paused = false;
    }
    playing = audioSource->IsPlaying();
}

void Audio::ApplyVolume() {
    if (!audioSource) return;
    float factor = 1;  // for music: the global volumes are those of sounds
    if (audioType == AudioType::Sound) factor = SoundManager::globalSoundsVolume * SoundManager::globalVolume;
    if (audioType == AudioType::UISound) factor = SoundManager::globalUISoundsVolume * SoundManager::globalVolume;
    audioSource->Volume = volume * factor;
}

}  // namespace vexa
