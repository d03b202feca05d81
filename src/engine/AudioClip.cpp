/*
 * Finds sounds by name and keeps their descriptions, while the samples are read from the finished
 * WAV file on request. The first search for a name compares the age of that file with its text and
 * the shared parts, and synthesises it again if needed. Later searches return the stored result,
 * even if it was a failure.
 */
#include "engine/AudioClip.h"

#include <algorithm>
#include <future>
#include <map>
#include <memory>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/synth/Synth.h"
#include "engine/synth/Wav.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

fs::path SoundFile(std::string_view name) { return fs::path(SOUNDS_FOLDER) / (std::string(name) + ".wav"); }

fs::file_time_type ChangeOf(const fs::path& file) {
    // A file that is missing or can't be examined counts as the oldest possible, so a missing
    // sound is always older than its text.
    std::error_code error;
    const auto time = fs::last_write_time(file, error);
    return error ? fs::file_time_type::min() : time;
}

fs::file_time_type ChangeOfSharedParts(const fs::path& folder) {
    // A change to one shared part makes every sound older than it out of date. Without the folder,
    // the result is the oldest time and forces nothing.
    fs::file_time_type latest = fs::file_time_type::min();
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(folder / "shared", error))
        latest = std::max(latest, ChangeOf(entry.path()));
    return latest;
}

constexpr float LongestToWaitFor = 10;  // seconds of sound

bool Make(const fs::path& folder, const std::string& name) {
    return synth::WriteWav(synth::Make(synth::ReadPatch(folder, name)), SoundFile(name));
}

// Makes the sound from its text when the finished one is missing or older.
bool MakeUpToDate(std::string_view name) {
    const fs::path folder = Files::Content() / "sounds";
    const fs::path text = folder / (std::string(name) + ".json");
    const fs::path sound = SoundFile(name);
    if (!Files::IsSafeName(name) || !fs::exists(text)) return false;
    const auto made = ChangeOf(sound);
    if (made >= ChangeOf(text) && made >= ChangeOfSharedParts(folder)) return true;
    Log("Making the sound " + std::string(name));
    AudioClip earlier;
    if (synth::ReadWavHeader(sound, earlier) && earlier.Length() > LongestToWaitFor) {
        // Music takes seconds to make: its earlier form plays until the next start.
        static std::vector<std::future<bool>> made;
        // The future is kept because destroying one from `std::async` waits for its task, which
        // would hold up the game here.
        made.push_back(std::async(std::launch::async, Make, folder, std::string(name)));
        return true;
    }
    return Make(folder, std::string(name));
}

}  // namespace

std::vector<std::int16_t> AudioClip::ReadSamples(std::size_t from, std::size_t frames) const {
    // Limits the request to what is left: of 100 frames, 50 asked for from 90 give 10, and from
    // 120 give none. The inner minimum keeps the unsigned subtraction from wrapping around.
    return synth::ReadSamples(SoundFile(Name), *this, from, std::min(frames, Frames - std::min(from, Frames)));
}

const AudioClip* AudioClip::Find(std::string_view name) {
    static std::map<std::string, std::unique_ptr<AudioClip>, std::less<>> clips;
    const auto known = clips.find(name);
    if (known != clips.end()) return known->second.get();
    // The empty entry is made before the attempt, so a failed name stays null and is neither tried
    // nor logged again. Clips live behind pointers in the map, so a returned address stays valid.
    auto& clip = clips[std::string(name)];
    AudioClip found{.Name = std::string(name)};
    if (MakeUpToDate(name) && synth::ReadWavHeader(SoundFile(name), found))
        clip = std::make_unique<AudioClip>(std::move(found));
    else
        LogError("There is no sound \"" + std::string(name) + "\"");
    return clip.get();
}

}  // namespace engine
