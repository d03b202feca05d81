#pragma once

#include <filesystem>

#include "engine/sound/AudioClip.h"
#include "engine/sound/synth/Synth.h"

namespace engine::synth {

// A number that stands for the text that a sound is made from. It is kept with the sound and tells when the text has
// changed.
std::uint64_t TextMark(const Json& text);
// The number that is kept with a sound; 0 when the file holds no whole sound.
std::uint64_t MarkKeptIn(const std::filesystem::path& file);

// False when the file can't be written. A missing folder is made.
bool WriteWav(const Sound& sound, std::uint64_t textMark, const std::filesystem::path& file);
// Sets the clip's rate, channels and length. False when the file is missing or isn't whole, plain 16-bit sound.
bool ReadWavHeader(const std::filesystem::path& file, AudioClip& clip);
// The samples of so many frames, beginning with frame `from`; empty when they can't be read.
std::vector<std::int16_t> ReadSamples(const std::filesystem::path& file, const AudioClip& clip, std::size_t from,
                                      std::size_t frames);

}  // namespace engine::synth
