#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

namespace engine {

// Plays sounds: one that Play begins, which may loop, and beside it any number that PlayOnce begins. The fields may
// change at any moment, and are heard from that frame on. A change of Clip stops the sound that Play has begun. Without
// a sound card, or headless, sounds take as long as ever, but nobody hears them.
class AudioSource : public Component {
public:
    std::string Clip;  // name of the sound; see AudioClip
    bool Loop = false;
    float Volume = 1;
    float Pitch = 1;
    float SpatialBlend = 0;   // 0: heard alike everywhere; 1: heard from the object's place
    float MinDistance = 1;    // metres; full volume up to here
    float MaxDistance = 500;  // metres; silent from here on
    bool IgnoreListenerVolume = false;
    std::string Output = "Master";  // name of the mixer group

    // Plays Clip from the beginning, also when it plays already.
    void Play();

    // The functions from here to SetPlayTime are only about the sound that Play has begun, not those of PlayOnce.
    void Stop();
    void Pause();
    void Unpause();
    // False when paused, stopped or at the end. The game's own time says when a clip ends, not the sound card.
    bool IsPlaying() const;
    // Seconds into the clip.
    float PlayTime() const;
    void SetPlayTime(float seconds);

    // Plays a clip once, whatever else this source plays.
    void PlayOnce(std::string_view clip, float volume = 1);

    // The frame calls this before OnFrame: moves the sounds of all sources on by the time that has passed.
    static void AdvanceAll();
    // The frame calls this after OnLateFrame: passes on to the sound card what the game has begun, changed or moved.
    static void FollowAll();

    AudioSource();
    ~AudioSource() override;
    void OnEnabled() override;
    void OnDisabled() override;

    static void Describe(auto& type) {
        type.Field("Clip", &AudioSource::Clip);
        type.Field("Loop", &AudioSource::Loop);
        type.Field("Volume", &AudioSource::Volume);
        type.Field("Pitch", &AudioSource::Pitch);
        type.Field("SpatialBlend", &AudioSource::SpatialBlend);
        type.Field("MinDistance", &AudioSource::MinDistance);
        type.Field("MaxDistance", &AudioSource::MaxDistance);
        type.Field("IgnoreListenerVolume", &AudioSource::IgnoreListenerVolume);
        type.Field("Output", &AudioSource::Output);
    }

private:
    struct Playback;
    std::unique_ptr<Playback> _playback;
};

}  // namespace engine
