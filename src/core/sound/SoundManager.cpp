#include "core/sound/SoundManager.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>

#include "core/sound/SoundBank.h"
#include "core/values/Settings.h"
#include "engine/base/Preferences.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/Mixer.h"

// An Audio is one sound that plays or fades out. It lies in one of four tables by its id, and is heard from an
// AudioSource. All music of the menu shares one lasting source, and all music of races another. Any other sound has a
// source of its own, which is removed when the sound ends.
namespace vexa {

static RegisterComponent<SoundManager> registered("SoundManager");

namespace {

constexpr const char* MixerName = "Vexa2AudioMixer";
constexpr const char* BarFill = "UI_main_fill_barfill_loop";
constexpr const char* BarFillEnding = "UI_main_fill_barfill_loop_ending";
constexpr const char* MenuTheme = "Menu_Music_1";
constexpr float FadeInSeconds = 2, FadeOutSeconds = 1;

using Table = std::map<int, std::unique_ptr<Audio>>;

bool initialized = false;
bool soundsEnabled = true;
int audioCounter = 0;  // the next id
Table menuMusicAudio, raceMusicAudio, soundsAudio, UISoundsAudio;
constexpr std::array<Table*, 2> MusicTables{&menuMusicAudio, &raceMusicAudio};
constexpr std::array<Table*, 4> AllTables{&menuMusicAudio, &raceMusicAudio, &soundsAudio, &UISoundsAudio};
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

// When `fadeOutSeconds` is 0 or less, the sound keeps its own fadeOutSeconds.
void StopWithin(Audio& audio, float fadeOutSeconds) {
    if (fadeOutSeconds > 0) audio.fadeOutSeconds = fadeOutSeconds;
    audio.Stop();
}

void StopAllIn(Table& table, float fadeOutSeconds = 0) {
    for (const auto& [id, audio] : table) StopWithin(*audio, fadeOutSeconds);
}

void PauseAllIn(Table& table) {
    for (const auto& [id, audio] : table) audio->Pause();
}

void ResumeAllIn(Table& table) {
    for (const auto& [id, audio] : table) audio->Resume();
}

void Release(Audio& audio) {
    AudioSource* source = audio.audioSource;
    if (!source) return;
    source->Stop();
    const bool isLastingSource = audio.audioType == Audio::AudioType::Music;
    if (!isLastingSource) source->Owner().Remove(*source);
}

void ReleaseIf(Table& table, const auto& isToGo) {
    for (auto entry = table.begin(); entry != table.end();) {
        if (isToGo(*entry->second)) {
            Release(*entry->second);
            entry = table.erase(entry);
        } else {
            ++entry;
        }
    }
}

void ReleaseAll(Table& table) {
    ReleaseIf(table, [](const Audio&) { return true; });
}

Audio::AudioType AudioTypeOf(const Table& table) {
    if (&table == &soundsAudio) return Audio::AudioType::Sound;
    if (&table == &UISoundsAudio) return Audio::AudioType::UISound;
    return Audio::AudioType::Music;
}

Audio& AddAudio(Table& table, AudioSource& source, const AudioClip& clip, float volume, bool loop, Object& place) {
    auto made = std::make_unique<Audio>();
    Audio& audio = *made;
    audio.audioID = audioCounter++;
    audio.audioType = AudioTypeOf(table);
    audio.audioSource = &source;
    audio.initClip = clip.Name;
    audio.sourceTransform = &place;
    audio.loop = loop;
    audio.initTargetVolume = volume;
    source.Clip = clip.Name;
    source.Loop = loop;
    source.Volume = 0;
    // A sound on the manager's own object is equally loud everywhere. A sound on any other object is heard from there.
    const bool isSameEverywhere = &place == &manager->Owner();
    source.SpatialBlend = isSameEverywhere ? 0 : 1;
    table[audio.audioID] = std::move(made);
    return audio;
}

struct MusicSettings {
    float Volume;
    bool Loops;
    bool Persists;  // goes on in the next scene
    float FadeInSeconds, FadeOutSeconds;
    float OldMusicFadeOutSeconds;  // for the music that this piece replaces
};

// `name` is only for the log. The music is heard from `place`, or everywhere when that is null.
int PlayMusic(Table& table, AudioSource* source, const AudioClip* clip, std::string_view name,
              const MusicSettings& settings, Object* place) {
    if (!clip || !source) {
        LogError("Sound Manager: Audio clip is null, cannot play music " + std::string(name));
        return -1;
    }
    if (SoundManager::ignoreDuplicateMusic)
        if (const Audio* same = FindIn(table, clip->Name)) return same->audioID;
    SoundManager::StopAllMusic(settings.OldMusicFadeOutSeconds);
    // A piece that still fades out on this source is removed now: the end of its fade would stop the new piece.
    for (Table* music : MusicTables)
        ReleaseIf(*music, [source](const Audio& audio) { return audio.audioSource.Get() == source; });

    Audio& audio = AddAudio(table, *source, *clip, settings.Volume, settings.Loops, place ? *place : manager->Owner());
    audio.persist = settings.Persists;
    audio.fadeInSeconds = settings.FadeInSeconds;
    audio.fadeOutSeconds = settings.FadeOutSeconds;
    audio.Play();
    // Music that is switched off runs silently.
    audio.SetVolume(SoundManager::MusicEnabled() ? settings.Volume : 0);
    SoundManager::IsRaceMusicPlaying = &table == &raceMusicAudio;
    return audio.audioID;
}

// Plays an effect or a sound of the interface.
int PlayEffect(Table& table, std::string_view name, float volume, bool loop, bool ignoresDuplicates, Object* place) {
    Object& home = SoundManager::Instance().Owner();  // comes first, as it may load the sound bank
    const SoundBank* bank = SoundBank::Instance();
    const AudioClip* clip = bank ? bank->GetAudioFromBank(name) : nullptr;
    if (!clip) {
        LogError("Sound Manager: Audio clip is null, cannot play music " + std::string(name));
        return -1;
    }
    if (ignoresDuplicates)
        if (const Audio* same = FindIn(table, name)) return same->audioID;
    // All effects go through the mixer's group for interface sounds, also those that PlaySound plays.
    const Mixer::Group* group = Mixer::Active().FindGroup(SoundManager::MIXER_UI);
    if (!group) {
        LogError("Sound Manager: the mixer has no group for interface sounds");
        return -1;
    }
    if (!place) place = &home;
    auto& source = place->Add<AudioSource>();
    source.Output = group->Name;
    Audio& audio = AddAudio(table, source, *clip, volume, loop, *place);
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
                     bank ? bank->GetAudioFromMenuMusicBank(clipName) : nullptr, clipName,
                     {volume, loop, persist, fadeInSeconds, fadeOutSeconds, currentMusicfadeOutSeconds}, nullptr);
}

int SoundManager::PlayRaceMusic(float volume, bool loop, bool persist, float fadeInSeconds, float fadeOutSeconds,
                                float currentMusicfadeOutSeconds, Object* sourceTransform) {
    constexpr int AlreadyPlaying = 0;  // not an id, although the first audio's id is 0, too
    if (IsRaceMusicPlaying) return AlreadyPlaying;
    SoundManager& self = Instance();
    const SoundBank* bank = SoundBank::Instance();
    constexpr std::string_view nameForLog = "of a race";
    return PlayMusic(raceMusicAudio, self.inspRaceMusicAudioSource,
                     bank ? bank->GetRandomAudioFromRaceMusicBank() : nullptr, nameForLog,
                     {volume, loop, persist, fadeInSeconds, fadeOutSeconds, currentMusicfadeOutSeconds},
                     sourceTransform);
}

void SoundManager::StartMenuTheme(float fadeInSeconds) {
    constexpr bool Loops = true, Persists = true;
    PlayMenuMusic(MenuTheme, MusicVolume, Loops, Persists, fadeInSeconds, FadeOutSeconds, FadeOutSeconds);
}

void SoundManager::StartRaceMusic() {
    constexpr bool Loops = true, Persists = true;
    PlayRaceMusic(MusicVolume, Loops, Persists, FadeInSeconds, FadeOutSeconds, FadeOutSeconds);
}

int SoundManager::PlaySound(std::string_view clipName, float volume, bool loop, Object* sourceTransform) {
    return PlayEffect(soundsAudio, clipName, volume, loop, ignoreDuplicateSounds, sourceTransform);
}

int SoundManager::PlayUISound(std::string_view clipName, float volume, bool loop) {
    return PlayEffect(UISoundsAudio, clipName, volume, loop, ignoreDuplicateUISounds, nullptr);
}

int SoundManager::PlayUISoundWithDuplicates(std::string_view clipName, float volume, bool loop) {
    return PlayEffect(UISoundsAudio, clipName, volume, loop, /*ignoresDuplicates=*/false, nullptr);
}

void SoundManager::StopBarFillLoop() {
    // Each bar that fills plays a sound of its own. A sound that is stopping belongs to a bar that is full already.
    const auto filling = std::ranges::find_if(
        UISoundsAudio, [](const auto& entry) { return entry.second->clip() == BarFill && !entry.second->stopping; });
    if (filling != UISoundsAudio.end()) filling->second->Stop();
    PlaySound(BarFillEnding);
}

void SoundManager::StopAllBarFillLoop() {
    bool anyStopped = false;
    for (const auto& [id, audio] : UISoundsAudio) {
        if (audio->clip() != BarFill) continue;
        audio->Stop();
        anyStopped = true;
    }
    if (anyStopped) PlaySound(BarFillEnding);
}

// In spite of its name, this always fades the clip out. The clip then runs on silently.
void SoundManager::SetClipVolume(std::string_view clipName) {
    Audio* audio = GetAudio(clipName);
    if (!audio) return;
    audio->fadeOutSeconds = 2;
    audio->SetVolume(0);
}

void SoundManager::TurnVolume(bool up) {
    float wanted = up ? MusicVolume : MusicVolumeLow;
    if (!MusicEnabled()) wanted = 0;
    for (Table* table : MusicTables) {
        for (const auto& [id, audio] : *table) {
            audio->fadeOutSeconds = 0.5f;  // used if the music gets quieter; it gets louder within fadeInSeconds
            audio->SetVolume(wanted);
        }
    }
}

void SoundManager::ToggleMuteMusic(bool musicOn) {
    Settings::MUSIC.Set(musicOn);
    StopAllMusic();
    if (!musicOn) return;
    // Until now all music was silent, so it needs no fade.
    for (Table* table : MusicTables) ReleaseAll(*table);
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
    for (Table* table : MusicTables) StopAllIn(*table, fadeOutSeconds);
}

void SoundManager::StopAllSounds() { StopAllIn(soundsAudio); }
void SoundManager::StopAllUISounds() { StopAllIn(UISoundsAudio); }

void SoundManager::FadeUISound(std::string_view clip, float fadeOutSeconds) {
    for (const auto& [id, audio] : UISoundsAudio)
        if (audio->clip() == clip) StopWithin(*audio, fadeOutSeconds);
}

void SoundManager::FadeAllUISounds(float fadeOutSeconds) { StopAllIn(UISoundsAudio, fadeOutSeconds); }

void SoundManager::PauseAll() {
    PauseAllMusic();
    PauseAllSounds();
    PauseAllUISounds();
}
void SoundManager::PauseAllMusic() {
    for (Table* table : MusicTables) PauseAllIn(*table);
}
void SoundManager::PauseAllSounds() { PauseAllIn(soundsAudio); }
void SoundManager::PauseAllUISounds() { PauseAllIn(UISoundsAudio); }

void SoundManager::ResumeAll() {
    ResumeAllMusic();
    ResumeAllSounds();
    ResumeAllUISounds();
}
void SoundManager::ResumeAllMusic() {
    for (Table* table : MusicTables) ResumeAllIn(*table);
}
void SoundManager::ResumeAllSounds() { ResumeAllIn(soundsAudio); }
void SoundManager::ResumeAllUISounds() { ResumeAllIn(UISoundsAudio); }

Audio* SoundManager::GetAudio(int audioID) {
    for (const Table* table : AllTables)
        if (Audio* found = FindIn(*table, audioID)) return found;
    return nullptr;
}
// Leaves out race music, which only GetRaceMusicAudio finds by its clip.
Audio* SoundManager::GetAudio(std::string_view audioClip) {
    for (const Table* table : {&menuMusicAudio, &soundsAudio, &UISoundsAudio})
        if (Audio* found = FindIn(*table, audioClip)) return found;
    return nullptr;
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
    for (Table* table : AllTables) {
        for (const auto& [id, audio] : *table) {
            audio->Update();
            // The listener's volume doesn't count for music.
            if (audio->audioType == Audio::AudioType::Music && audio->audioSource)
                audio->audioSource->IgnoreListenerVolume = true;
        }
        ReleaseIf(*table, [](const Audio& audio) { return !audio.playing && !audio.paused; });
    }
}

void SoundManager::OnSceneLoaded() {
    _sceneCount = World::Instance().SceneCount();
    for (Table* table : MusicTables) {
        ReleaseIf(*table, [](const Audio& audio) {
            const bool isOfNewScene = !audio.activated;  // started just now
            return !isOfNewScene && !audio.persist;
        });
    }
    ReleaseAll(soundsAudio);
    ReleaseAll(UISoundsAudio);
}

}  // namespace vexa
