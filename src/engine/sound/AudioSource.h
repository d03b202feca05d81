#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

namespace engine {

// Plays one clip at a time. The fields may change at any moment and are heard from that frame on; a change
// of Clip silences what plays. Without a sound card, or headless, everything but the sound itself is the same.
class AudioSource : public Component {
public:
    std::string Clip;  // name of the sound; see AudioClip
    bool Loop = false;
    float Volume = 1;
    float Pitch = 1;
    float SpatialBlend = 0;   // 0: the same everywhere; 1: from the object's place
    float MinDistance = 1;    // metres; full volume up to here
    float MaxDistance = 500;  // metres; silent from here on
    bool IgnoreListenerVolume = false;
    std::string Output = "Master";  // name of the mixer group

    // Plays from the beginning, also when it plays already.
    void Play();
    void Stop();
    void Pause();
    void Unpause();
    // False when paused, stopped or at the end. The game's own time says when a clip ends, not the sound card.
    bool IsPlaying() const;
    // Seconds into the clip.
    float PlayTime() const;
    void SetPlayTime(float seconds);

    // Plays a clip beside what this source plays, at this source's place, until it ends.
    void PlayOnce(std::string_view clip, float volume = 1);

    // Before OnFrame: moves all sounds on.
    static void AdvanceAll();
    // After OnLateFrame: passes on what the game has changed.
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
