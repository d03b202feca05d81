#include "vehicle/effects/CarSoundEffects.h"

#include "core/sound/SoundManager.h"
#include "engine/sound/AudioClip.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarSoundEffects> registered("CarSoundEffects");

static float VolumeNow(const AudioSource& source) { return source.IsPlaying() ? source.Volume : 0; }

// Plays the sound at this volume. A volume of 0 stops it.
static void PlayAt(AudioSource* source, float volume) {
    if (!source) return;
    source->Volume = volume;
    if (volume > 0 && !source->IsPlaying()) source->Play();
    if (volume <= 0 && source->IsPlaying()) source->Stop();
}

void CarSoundEffects::OnStart() {
    if (!Car) return;
    // A sound is computed when it is first asked for. That would stop a race for a moment, so all are asked for here.
    if (SoundManager::SoundsEnabled())
        for (const auto* clips : {&LandingClips, &PopClips})
            for (const std::string& clip : *clips) AudioClip::Find(clip);
    Car->OnDrvCarLanding.Add(this, [this](float, float inTheAir) {
        constexpr float Least = 0.25f, Loudest = 1.5f;  // seconds
        if (inTheAir > Least) PlayNext(LandingClips, MapToClamped(inTheAir, Least, Loudest, 0.35f, 1));
    });
}

void CarSoundEffects::OnFrame() {
    if (!Car) return;
    const bool isOn = SoundManager::SoundsEnabled();
    // Only the player's own car makes the sounds of wind and scrapes. It makes them behind the finish, too, where it
    // rolls out and nobody drives it.
    const bool isOwn = Car->IsLocal;
    const float pace = isOn && isOwn ? Clamp01(Car->speed() / 200) : 0;  // the speed is in km/h
    PlayAt(Wind, pace * pace);
    if (Scrape && isOwn) FollowScrape();
    // The boost and the exhaust are heard from every car that somebody drives.
    const bool isHeard = isOn && Car->canControl();
    const float burn = isHeard && Car->Boost.IsBoosting() ? 1 : 0;
    if (Boost) PlayAt(Boost, MoveTowards(VolumeNow(*Boost), burn, Time::Delta() * 6));
    // TireSoundController plays this sound. It is heard only while the car moves over the ground.
    if (Tires) Tires->Volume = Car->IsGrounded() ? Clamp01(Car->speed() / 70) : 0;
    if (isHeard) PopAfterGas();
}

// A car that leans on something bounces off it again and again. All that is one long scrape, so it fades slowly.
void CarSoundEffects::FollowScrape() {
    static constexpr float Least = 1, Loudest = 25;  // metres a second
    const float rubbing = SoundManager::SoundsEnabled() ? InverseLerp(Least, Loudest, Car->rigid().Rubbing()) : 0;
    const float volume = std::sqrt(rubbing), before = VolumeNow(*Scrape);
    const float changePerSecond = volume > before ? 15 : 2;
    PlayAt(Scrape, MoveTowards(before, volume, Time::Delta() * changePerSecond));
    if (rubbing > 0) Scrape->Pitch = Lerp(0.7f, 1.15f, rubbing);
}

// When the driver of a fast car has held down the gas for a while and then lets go, the exhaust pops.
void CarSoundEffects::PopAfterGas() {
    const bool isOnGas = Car->Inputs().Get().GasInput > 0.3f;
    if (isOnGas) {
        _onGas += Time::Delta();
        return;
    }
    if (_onGas > 1.5f && Car->speed() > 60) PlayNext(PopClips, 0.7f);
    _onGas = 0;
}

// The clips take turns. Drawn at random, they would change the game's random numbers when sounds are on.
void CarSoundEffects::PlayNext(const std::vector<std::string>& clips, float volume) {
    if (!Moments || clips.empty() || !SoundManager::SoundsEnabled()) return;
    Moments->PlayOnce(clips[_next++ % clips.size()], volume);
}

}  // namespace vexa
