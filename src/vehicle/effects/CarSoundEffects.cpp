#include "vehicle/effects/CarSoundEffects.h"

#include "core/sound/SoundManager.h"
#include "engine/sound/AudioClip.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarSoundEffects> registered("CarSoundEffects");

static void Follow(AudioSource* source, float volume) {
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
    Car->OnDrvCarLanding.Add(this, [this](float, float seconds) {
        if (seconds > 0.25f) PlayNext(LandingClips, MapToClamped(seconds, 0.25f, 1.5f, 0.35f, 1));
    });
}

void CarSoundEffects::OnFrame() {
    if (!Car) return;
    // Boosts and pops come from any car that is being driven, wind only from the player's own, also while it rolls out.
    // The car's speed is in km/h.
    const bool heard = SoundManager::SoundsEnabled() && Car->canControl();
    const float pace = SoundManager::SoundsEnabled() && Car->IsLocal ? Clamp01(Car->speed() / 200) : 0;
    Follow(Wind, pace * pace);
    if (Scrape && Car->IsLocal) FollowScrape();
    const float burn = heard && Car->Boost.IsBoosting() ? 1 : 0;
    if (Boost) Follow(Boost, MoveTowards(Boost->IsPlaying() ? Boost->Volume : 0, burn, Time::Delta() * 6));
    // TireSoundController plays this sound. It is heard only while the car moves over the ground.
    if (Tires) Tires->Volume = Car->IsGrounded() ? Clamp01(Car->speed() / 70) : 0;
    if (heard) PopWhenLifted();
}

// A car that leans on something bounces off it again and again: that is one long scrape.
void CarSoundEffects::FollowScrape() {
    static constexpr float Least = 1, Loudest = 25;  // metres a second
    const float rubbing = SoundManager::SoundsEnabled() ? InverseLerp(Least, Loudest, Car->rigid().Rubbing()) : 0;
    const float volume = std::sqrt(rubbing), before = Scrape->IsPlaying() ? Scrape->Volume : 0;
    Follow(Scrape, MoveTowards(before, volume, Time::Delta() * (volume > before ? 15 : 2)));
    if (rubbing > 0) Scrape->Pitch = Lerp(0.7f, 1.15f, rubbing);
}

// The exhaust pops when the driver lifts off the gas after a long push.
void CarSoundEffects::PopWhenLifted() {
    const float gas = Car->Inputs().Get().GasInput;
    if (gas > 0.3f) {
        _pushed += Time::Delta();
        return;
    }
    if (_pushed > 1.5f && Car->speed() > 60) PlayNext(PopClips, 0.7f);
    _pushed = 0;
}

// The clips take turns. Drawn at random, they would change the game's random numbers when sounds are on.
void CarSoundEffects::PlayNext(const std::vector<std::string>& clips, float volume) {
    if (!Moments || clips.empty() || !SoundManager::SoundsEnabled()) return;
    Moments->PlayOnce(clips[_next++ % clips.size()], volume);
}

}  // namespace vexa
