#pragma once

#include <filesystem>

#include "engine/sound/AudioClip.h"
#include "engine/sound/synth/Synth.h"

namespace engine::synth {

// A number that stands for the text that a sound is made from. It is kept with the sound and tells when the text has
// changed.
std::uint64_t TextMark(const Json& text);
// The TextMark that is kept in a sound's file; 0 when the file is missing, incomplete or of another kind.
std::uint64_t MarkKeptIn(const std::filesystem::path& file);

// False when the file can't be written. A missing folder is made.
bool WriteWav(const Sound& sound, std::uint64_t textMark, const std::filesystem::path& file);
// Sets the clip's rate, channels and length. False when the file is missing, incomplete or of another kind.
bool ReadWavHeader(const std::filesystem::path& file, AudioClip& clip);
// Reads `frames` frames, beginning with frame number `from`. A frame has one sample for each channel. Returns an empty
// list when they can't be read.
std::vector<std::int16_t> ReadSamples(const std::filesystem::path& file, const AudioClip& clip, std::size_t from,
                                      std::size_t frames);

}  // namespace engine::synth
