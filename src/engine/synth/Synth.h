#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <vector>

#include "engine/synth/Patch.h"

namespace engine::synth {

struct Sound {
    int Channels = 1;
    std::vector<std::int16_t> Samples;  // left and right in turns
};

// Reads NAME.json of that folder with all that it starts from. Problems go to the log.
Patch ReadPatch(const std::filesystem::path& folder, std::string_view name);
Sound Make(const Patch& patch, Problems* problems = nullptr);
// Decibels of each track at its loudest, as ears weigh it: for whoever mixes them.
std::vector<float> LevelsOf(const Patch& patch);

}  // namespace engine::synth
