#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "engine/sound/AudioClip.h"

namespace vexa {

// The clips that the sound manager may play, sorted by their use. Each call gives null for an unknown name.
class SoundBank : public Component {
public:
    std::vector<std::string> Audio;  // effects and interface sounds
    std::vector<std::string> MenuMusic;
    std::vector<std::string> RaceMusic;

    // The loaded bank; null when there is none.
    static SoundBank* Instance();

    const AudioClip* GetAudioFromBank(std::string_view clipName) const;
    const AudioClip* GetAudioFromMenuMusicBank(std::string_view clipName) const;
    const AudioClip* GetAudioFromRaceMusicBank(std::string_view clipName) const;
    const AudioClip* GetRandomAudioFromRaceMusicBank() const;  // null without race music

    static void Describe(auto& type) {
        type.Field("Audio", &SoundBank::Audio);
        type.Field("MenuMusic", &SoundBank::MenuMusic);
        type.Field("RaceMusic", &SoundBank::RaceMusic);
    }
};

}  // namespace vexa
