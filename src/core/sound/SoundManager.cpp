#include "core/sound/SoundManager.h"

#include <functional>

#include "core/sound/SoundBank.h"
#include "core/values/Settings.h"
#include "engine/base/Preferences.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/Mixer.h"

namespace vexa {

static RegisterComponent<SoundManager> registered("SoundManager");

namespace {

constexpr const char* MixerName = "Vexa2AudioMixer";
constexpr const char* BarFill = "UI_main_fill_barfill_loop";
constexpr const char* BarFillEnding = "UI_main_fill_barfill_loop_ending";
constexpr const char* MenuTheme = "Menu_Music_1";
// The game's own music loops, and goes on in the next scene.
constexpr bool Loops = true, Persists = true;
constexpr float FadeInSeconds = 2, FadeOutSeconds = 1;

using Table = SoundManager::Table;

bool initialized = false;
bool soundsEnabled = true;
int audioCounter = 0;
Table menuMusicAudio, raceMusicAudio, soundsAudio, UISoundsAudio;
Ref<SoundManager> manager;

Audio* FindIn(const Table& table, int id) {
    const auto found = table.find(id);
    return found == table.end() ? nullptr : found->second.get();
}

Audio* FindIn(const Table& table, std::string_view clip) {
    for (const auto& [id, audio] : table)
        if (audio->clip() == clip) return audio.get();
    return nullptr;
}

Audio* FindFirst(std::initializer_list<const Table*> tables, const auto& key) {
    for (const Table* table : tables)
        if (Audio* found = FindIn(*table, key)) return found;
    return nullptr;
}

void ForEach(std::initializer_list<Table*> tables, const std::function<void(Audio&)>& call) {
    for (Table* table : tables)
        for (const auto& [id, audio] : *table) call(*audio);
}

// With -1 seconds, the audio fades out as it was told when it began.
void StopWithin(Audio& audio, float fadeOutSeconds) {
    if (fadeOutSeconds > 0) audio.fadeOutSeconds = fadeOutSeconds;
    audio.Stop();
}

// The two sources for music stay; a source made for a single sound is removed with that sound.
void Release(Audio& audio) {
    AudioSource* source = audio.audioSource;
    if (!source) return;
    source->Stop();
    if (audio.audioType != Audio::AudioType::Music) source->Owner().Remove(*source);
}

void ReleaseIf(Table& table, const auto& isOver) {
    std::erase_if(table, [&](const auto& entry) {
        if (!isOver(*entry.second)) return false;
        Release(*entry.second);
        return true;
    });
}

// Drops a piece that still fades out on this source: the end of its fade would stop the new piece.
void TakeOver(const AudioSource* source) {
    for (Table* table : {&menuMusicAudio, &raceMusicAudio})
        ReleaseIf(*table, [source](const Audio& audio) { return audio.audioSource.Get() == source; });
}

Audio& AddAudio(Table& table, AudioSource& source, Audio::AudioType type, const AudioClip& clip, float volume,
                bool loop, Object& place) {
    auto made = std::make_unique<Audio>();
    Audio& audio = *made;
    audio.audioID = audioCounter++;
    audio.audioType = type;
    audio.audioSource = &source;
    audio.initClip = clip.Name;
    audio.sourceTransform = &place;
    audio.loop = loop;
    audio.initTargetVolume = volume;
    source.Clip = clip.Name;
    source.Loop = loop;
    source.Volume = 0;
    source.SpatialBlend = &place == &manager->Owner() ? 0 : 1;  // on another object, it is heard from there
    table[audio.audioID] = std::move(made);
    return audio;
}

// Seconds in which the new music fades in and later out, and in which the music before it fades out.
struct Fades {
    float In, Out, Before;
};

int PlayMusic(Table& table, AudioSource* source, const AudioClip* clip, std::string_view name, float volume, bool loop,
              bool persist, Fades fades, Object* place) {
    if (!clip || !source) {
        LogError("Sound Manager: Audio clip is null, cannot play music " + std::string(name));
        return -1;
    }
    if (SoundManager::ignoreDuplicateMusic)
        if (const Audio* same = FindIn(table, clip->Name)) return same->audioID;
    SoundManager::StopAllMusic(fades.Before);
    TakeOver(source);
    Audio& audio =
        AddAudio(table, *source, Audio::AudioType::Music, *clip, volume, loop, place ? *place : manager->Owner());
    audio.persist = persist;
    audio.fadeInSeconds = fades.In;
    audio.fadeOutSeconds = fades.Out;
    audio.Play();
    audio.SetVolume(SoundManager::MusicEnabled() ? volume : 0);
    SoundManager::IsRaceMusicPlaying = &table == &raceMusicAudio;
    return audio.audioID;
}

int PlayEffect(Table& table, std::string_view name, float volume, bool loop, bool ignoresDuplicates, Object* place) {
    Object& home = SoundManager::Instance().Owner();  // comes first: the manager brings the bank
    const SoundBank* bank = SoundBank::Instance();
    const AudioClip* clip = bank ? bank->GetAudioFromBank(name) : nullptr;
    if (!clip) {
        LogError("Sound Manager: Audio clip is null, cannot play music " + std::string(name));
        return -1;
    }
    if (ignoresDuplicates)
        if (const Audio* same = FindIn(table, name)) return same->audioID;
    // PlaySound goes through this group, too.
    const Mixer::Group* group = Mixer::Active().FindGroup(SoundManager::MIXER_UI);
    if (!group) {
        LogError("Sound Manager: the mixer has no group for interface sounds");
        return -1;
    }
    if (!place) place = &home;
    auto& source = place->Add<AudioSource>();
    source.Output = group->Name;
    const auto type = &table == &UISoundsAudio ? Audio::AudioType::UISound : Audio::AudioType::Sound;
    Audio& audio = AddAudio(table, source, type, *clip, volume, loop, *place);
    audio.Play();
    audio.SetVolume(SoundManager::SoundsEnabled() ? volume : 0);
    // The volume counts from the sound's first moment, not only from the next frame on.
    audio.volume = audio.targetVolume;
    audio.ApplyVolume();
    return audio.audioID;
}

}  // namespace

SoundManager& SoundManager::Instance() {
    if (!manager) manager = World::Instance().FindFirst<SoundManager>();
    if (!manager) Instantiate("widgets/SoundManager");  // its OnCreated sets `manager`
    if (manager->_sceneCount != World::Instance().SceneCount()) manager->OnSceneLoaded();
    return *manager;
}

void SoundManager::OnCreated() {
    if (manager && manager.Get() != this) {
        Owner().Destroy();
        return;
    }
    manager = this;
    Owner().Persist();
    _sceneCount = World::Instance().SceneCount();
    Init();
}

void SoundManager::Init() {
    if (!initialized) {
        initialized = true;
        soundsEnabled = Settings::SOUNDS.IsOn();
        ignoreDuplicateMusic = false;
        ignoreDuplicateSounds = false;
        ignoreDuplicateUISounds = true;
        if (!Preferences::Has(VolumeKey)) Preferences::Set(VolumeKey, 1);
        globalVolume = static_cast<float>(Preferences::GetInt(VolumeKey));
        AudioListener::SetVolume(globalVolume);
    }
    if (Mixer::Active().Groups.empty()) Mixer::Load(MixerName);
}

int SoundManager::PlayMenuMusic(std::string_view clipName, float volume, bool loop, bool persist, float fadeInSeconds,
                                float fadeOutSeconds, float currentMusicfadeOutSeconds) {
    SoundManager& self = Instance();
    const SoundBank* bank = SoundBank::Instance();
    return PlayMusic(menuMusicAudio, self.inspMusicAudioSource,
                     bank ? bank->GetAudioFromMenuMusicBank(clipName) : nullptr, clipName, volume, loop, persist,
                     {fadeInSeconds, fadeOutSeconds, currentMusicfadeOutSeconds}, nullptr);
}

int SoundManager::PlayRaceMusic(float volume, bool loop, bool persist, float fadeInSeconds, float fadeOutSeconds,
                                float currentMusicfadeOutSeconds, Object* sourceTransform) {
    if (IsRaceMusicPlaying) return 0;  // no id: nothing new plays
    SoundManager& self = Instance();
    const SoundBank* bank = SoundBank::Instance();
    return PlayMusic(raceMusicAudio, self.inspRaceMusicAudioSource,
                     bank ? bank->GetRandomAudioFromRaceMusicBank() : nullptr, "of a race", volume, loop, persist,
                     {fadeInSeconds, fadeOutSeconds, currentMusicfadeOutSeconds}, sourceTransform);
}

void SoundManager::StartMenuTheme(float fadeInSeconds) {
    PlayMenuMusic(MenuTheme, MusicVolume, Loops, Persists, fadeInSeconds, FadeOutSeconds, FadeOutSeconds);
}

void SoundManager::StartRaceMusic() {
    PlayRaceMusic(MusicVolume, Loops, Persists, FadeInSeconds, FadeOutSeconds, FadeOutSeconds);
}

int SoundManager::PlaySound(std::string_view clipName, float volume, bool loop, Object* sourceTransform) {
    return PlayEffect(soundsAudio, clipName, volume, loop, ignoreDuplicateSounds, sourceTransform);
}

int SoundManager::PlayUISound(std::string_view clipName, float volume, bool loop) {
    return PlayEffect(UISoundsAudio, clipName, volume, loop, ignoreDuplicateUISounds, nullptr);
}

int SoundManager::PlayUISoundWithDuplicates(std::string_view clipName, float volume, bool loop) {
    constexpr bool ignoresDuplicates = false;
    return PlayEffect(UISoundsAudio, clipName, volume, loop, ignoresDuplicates, nullptr);
}

void SoundManager::StopBarFillLoop() {
    if (Audio* filling = FindIn(UISoundsAudio, BarFill)) filling->Stop();
    PlaySound(BarFillEnding);
}

void SoundManager::StopAllBarFillLoop() {
    bool anyStopped = false;
    ForEach({&UISoundsAudio}, [&](Audio& audio) {
        if (audio.clip() != BarFill) return;
        audio.Stop();
        anyStopped = true;
    });
    if (anyStopped) PlaySound(BarFillEnding);
}

// Only ever fades a clip out, which then runs on silently.
void SoundManager::SetClipVolume(std::string_view clipName) {
    Audio* audio = GetAudio(clipName);
    if (!audio) return;
    audio->fadeOutSeconds = 2;
    audio->SetVolume(0);
}

void SoundManager::TurnVolume(bool up) {
    const float wanted = MusicEnabled() ? (up ? MusicVolume : MusicVolumeLow) : 0;
    ForEach({&raceMusicAudio, &menuMusicAudio}, [wanted](Audio& audio) {
        audio.fadeOutSeconds = 0.5f;
        audio.SetVolume(wanted);
    });
}

void SoundManager::ToggleMuteMusic(bool musicOn) {
    Settings::MUSIC.Set(musicOn);
    StopAllMusic();
    if (!musicOn) return;
    // Music that began while it was switched off runs silently: it needs no fade.
    for (Table* table : {&menuMusicAudio, &raceMusicAudio}) ReleaseIf(*table, [](const Audio&) { return true; });
    StartMenuTheme();
}

void SoundManager::ToggleMuteSounds(bool soundsOn) {
    Settings::SOUNDS.Set(soundsOn);
    soundsEnabled = soundsOn;
}

void SoundManager::ToggleMuteGlobalSounds(bool soundsOn) {
    globalVolume = soundsOn ? 1 : 0;
    AudioListener::SetVolume(globalVolume);
}

bool SoundManager::MusicEnabled() { return Settings::MUSIC.IsOn(); }

bool SoundManager::SoundsEnabled() { return soundsEnabled; }

void SoundManager::StopAll(float fadeOutSeconds) {
    StopAllMusic(fadeOutSeconds);
    StopAllSounds();
    StopAllUISounds();
}

void SoundManager::StopAllMusic(float fadeOutSeconds) {
    IsRaceMusicPlaying = false;
    ForEach({&menuMusicAudio, &raceMusicAudio}, [=](Audio& audio) { StopWithin(audio, fadeOutSeconds); });
}

void SoundManager::StopAllSounds() { ForEach({&soundsAudio}, &Audio::Stop); }
void SoundManager::StopAllUISounds() { ForEach({&UISoundsAudio}, &Audio::Stop); }

void SoundManager::FadeUISound(std::string_view clip, float fadeOutSeconds) {
    ForEach({&UISoundsAudio}, [=](Audio& audio) {
        if (audio.clip() == clip) StopWithin(audio, fadeOutSeconds);
    });
}

void SoundManager::FadeAllUISounds(float fadeOutSeconds) {
    ForEach({&UISoundsAudio}, [=](Audio& audio) { StopWithin(audio, fadeOutSeconds); });
}

void SoundManager::PauseAll() {
    ForEach({&menuMusicAudio, &raceMusicAudio, &soundsAudio, &UISoundsAudio}, &Audio::Pause);
}
void SoundManager::PauseAllMusic() { ForEach({&menuMusicAudio, &raceMusicAudio}, &Audio::Pause); }
void SoundManager::PauseAllSounds() { ForEach({&soundsAudio}, &Audio::Pause); }
void SoundManager::PauseAllUISounds() { ForEach({&UISoundsAudio}, &Audio::Pause); }
void SoundManager::ResumeAll() {
    ForEach({&menuMusicAudio, &raceMusicAudio, &soundsAudio, &UISoundsAudio}, &Audio::Resume);
}
void SoundManager::ResumeAllMusic() { ForEach({&menuMusicAudio, &raceMusicAudio}, &Audio::Resume); }
void SoundManager::ResumeAllSounds() { ForEach({&soundsAudio}, &Audio::Resume); }
void SoundManager::ResumeAllUISounds() { ForEach({&UISoundsAudio}, &Audio::Resume); }

Audio* SoundManager::GetAudio(int audioID) {
    return FindFirst({&menuMusicAudio, &raceMusicAudio, &soundsAudio, &UISoundsAudio}, audioID);
}
// Race music is found by GetRaceMusicAudio only.
Audio* SoundManager::GetAudio(std::string_view audioClip) {
    return FindFirst({&menuMusicAudio, &soundsAudio, &UISoundsAudio}, audioClip);
}
Audio* SoundManager::GetMenuMusicAudio(int audioID) { return FindIn(menuMusicAudio, audioID); }
Audio* SoundManager::GetMusicAudio(std::string_view audioClip) { return FindIn(menuMusicAudio, audioClip); }
Audio* SoundManager::GetRaceMusicAudio(int audioID) { return FindIn(raceMusicAudio, audioID); }
Audio* SoundManager::GetRaceMusicAudio(std::string_view audioClip) { return FindIn(raceMusicAudio, audioClip); }
Audio* SoundManager::GetSoundAudio(int audioID) { return FindIn(soundsAudio, audioID); }
Audio* SoundManager::GetSoundAudio(std::string_view audioClip) { return FindIn(soundsAudio, audioClip); }
Audio* SoundManager::GetUISoundAudio(int audioID) { return FindIn(UISoundsAudio, audioID); }
Audio* SoundManager::GetUISoundAudio(std::string_view audioClip) { return FindIn(UISoundsAudio, audioClip); }

void SoundManager::OnFrame() {
    Instance();  // ends the last scene's sounds as soon as a new scene is open
    for (Table* table : {&menuMusicAudio, &raceMusicAudio, &soundsAudio, &UISoundsAudio}) {
        for (const auto& [id, audio] : *table) {
            audio->Update();
            if (audio->audioType == Audio::AudioType::Music && audio->audioSource)
                audio->audioSource->IgnoreListenerVolume = true;  // that is the volume of sounds
        }
        ReleaseIf(*table, [](const Audio& audio) { return !audio.playing && !audio.paused; });
    }
}

void SoundManager::OnSceneLoaded() {
    _sceneCount = World::Instance().SceneCount();
    // Music that was never updated has only just been started: it belongs to the new scene.
    for (Table* table : {&menuMusicAudio, &raceMusicAudio})
        ReleaseIf(*table, [](const Audio& audio) { return !audio.persist && audio.activated; });
    for (Table* table : {&soundsAudio, &UISoundsAudio}) ReleaseIf(*table, [](const Audio&) { return true; });
}

}  // namespace vexa
