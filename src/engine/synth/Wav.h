#pragma once

#include <filesystem>

#include "engine/AudioClip.h"
#include "engine/synth/Synth.h"

namespace engine::synth {

// The folder is made when it is missing.
bool WriteWav(const Sound& sound, const std::filesystem::path& file);
// False when the file is missing or isn't whole, plain 16-bit sound.
bool ReadWav(const std::filesystem::path& file, Sound& sound);
// Fills in what the clip says about the sound, without reading it.
bool ReadWavHeader(const std::filesystem::path& file, AudioClip& clip);

}  // namespace engine::synth
