// Makes the game's sounds from their texts: synth FOLDER NAME OUT.wav
#include <cstdio>

#include "engine/Log.h"
#include "engine/synth/Synth.h"
#include "engine/synth/Wav.h"

int main(int argc, char** argv) {
    if (argc != 4) {
        std::fprintf(stderr, "usage: synth FOLDER NAME OUT.wav\n");
        return 2;
    }
    const engine::synth::Patch patch = engine::synth::ReadPatch(argv[1], argv[2]);
    engine::Problems problems;
    const engine::synth::Sound sound = engine::synth::Make(patch, &problems);
    for (const std::string& problem : problems) engine::LogWarning(std::string(argv[2]) + ".json: " + problem);
    return engine::synth::WriteWav(sound, argv[3]) ? 0 : 1;
}
