/*
 * Finds clips by name for the sound manager, with a separate list of names for each use; race
 * music can also be drawn at random.
 */
#include "core/sound/SoundBank.h"

#include <algorithm>

#include "core/values/TheOne.h"
#include "engine/base/Random.h"

namespace vexa {

static RegisterComponent<SoundBank> registered("SoundBank");

// The list decides first: a clip that is named only in another list gives null here, even if
// AudioClip::Find knows it.
static const AudioClip* ClipIn(const std::vector<std::string>& names, std::string_view name) {
    return std::find(names.begin(), names.end(), name) == names.end() ? nullptr : AudioClip::Find(name);
}

SoundBank* SoundBank::Instance() { return FindTheOne<SoundBank>(); }

const AudioClip* SoundBank::GetAudioFromBank(std::string_view clipName) const { return ClipIn(Audio, clipName); }
const AudioClip* SoundBank::GetAudioFromMenuMusicBank(std::string_view clipName) const {
    return ClipIn(MenuMusic, clipName);
}
const AudioClip* SoundBank::GetAudioFromRaceMusicBank(std::string_view clipName) const {
    return ClipIn(RaceMusic, clipName);
}
const AudioClip* SoundBank::GetRandomAudioFromRaceMusicBank() const {
    // An empty list has nothing to pick from, so it is ruled out first.
    return RaceMusic.empty() ? nullptr : AudioClip::Find(Random::Shared().Pick(RaceMusic));
}

}  // namespace vexa
