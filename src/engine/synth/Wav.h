#pragma once

#include <filesystem>

#include "engine/AudioClip.h"
#include "engine/synth/Synth.h"

namespace engine::synth {

// The folder is made when it is missing.
bool WriteWav(const Sound& sound, const std::filesystem::path& file);
// Fills in what the clip says about the sound. False when the file is missing or isn't whole, plain 16-bit sound.
bool ReadWavHeader(const std::filesystem::path& file, AudioClip& clip);
std::vector<std::int16_t> ReadSamples(const std::filesystem::path& file, const AudioClip& clip, std::size_t from,
                                      std::size_t frames);

}  // namespace engine::synth
