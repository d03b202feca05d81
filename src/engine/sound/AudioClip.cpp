#include "engine/sound/AudioClip.h"

#include <unistd.h>

#include <algorithm>
#include <map>
#include <memory>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/sound/synth/Synth.h"
#include "engine/sound/synth/Wav.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

// The computed sounds lie in SOUNDS_FOLDER, beside the program. CMakeLists.txt sets it.
fs::path SoundFile(std::string_view name) { return fs::path(SOUNDS_FOLDER) / (std::string(name) + ".wav"); }

// Computes the sound from the text in content/sounds that describes it, unless its file was made from that same text.
bool MakeUpToDate(const std::string& name) {
    const fs::path sounds = Files::Content() / "sounds";
    if (!Files::IsSafeName(name) || synth::FindText(sounds, name).empty()) return false;
    const Json text = synth::ReadText(sounds, name);
    if (synth::MarkKeptIn(SoundFile(name)) == synth::TextMark(text)) return true;
    Log("Making the sound " + name);
    // Another game may be making it, too. So each writes a file of its own, and the last one stays.
    const fs::path own = SoundFile(name + "-" + std::to_string(getpid()));
    std::error_code failure;
    if (synth::MakeFile(text, name, own)) fs::rename(own, SoundFile(name), failure);
    return fs::exists(SoundFile(name)) && !failure;
}

}  // namespace

std::vector<std::int16_t> AudioClip::ReadSamples(std::size_t from, std::size_t frames) const {
    const std::size_t framesLeft = from < Frames ? Frames - from : 0;
    return synth::ReadSamples(SoundFile(Name), *this, from, std::min(frames, framesLeft));
}

const AudioClip* AudioClip::Find(std::string_view name) {
    static std::map<std::string, std::unique_ptr<AudioClip>, std::less<>> clips;
    const auto known = clips.find(name);
    if (known != clips.end()) return known->second.get();
    auto& clip = clips[std::string(name)];
    AudioClip found{.Name = std::string(name)};
    if (MakeUpToDate(found.Name) && synth::ReadWavHeader(SoundFile(name), found))
        clip = std::make_unique<AudioClip>(std::move(found));
    else
        LogError("There is no sound \"" + std::string(name) + "\"");
    return clip.get();
}

}  // namespace engine
