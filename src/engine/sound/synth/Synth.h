#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/sound/synth/Patch.h"

namespace engine::synth {

struct Sound {
    int Channels = 1;
    std::vector<std::int16_t> Samples;  // left and right in turns
};

// The path of a sound's text: the file NAME.json in one of the folders of `sounds`. Empty when there is none.
std::filesystem::path FindText(const std::filesystem::path& sounds, const std::string& name);
// Reads the text called `name`. What it doesn't say itself is filled in from the text that its "Like" names, and from
// the instruments of its tracks.
Json ReadText(const std::filesystem::path& sounds, const std::string& name);
// Problems go to the log, under that name.
Patch ReadPatch(const Json& text, const std::string& name);
Sound Make(const Patch& patch, Problems* problems = nullptr);
// Makes the sound of a text that ReadText has completed, and writes it to the file `wav`. Problems go to the log, under
// that name. False when the file can't be written.
bool MakeFile(const Json& text, const std::string& name, const std::filesystem::path& wav);

// How loud each track of the patch sounds to the ear at its loudest moment, in decibels. These levels help to balance
// the tracks when a sound is composed.
std::vector<float> LevelsOf(const Patch& patch);

}  // namespace engine::synth
