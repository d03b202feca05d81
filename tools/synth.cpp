// Makes a sound from its text, or says how loud its tracks are.
#include <malloc.h>

#include <cstdio>
#include <cstring>

#include "engine/sound/synth/Synth.h"

using namespace engine;

int main(int argc, char** argv) {
    // Lets the program keep the memory of a finished track for the next one. The system would have to clear new memory.
    mallopt(M_TRIM_THRESHOLD, 2000000000);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    if (argc != 4) {
        std::fprintf(stderr, "usage: synth FOLDER NAME OUT.wav\n       synth FOLDER NAME --levels\n");
        return 2;
    }
    const std::string name = argv[2];
    const Json text = synth::ReadText(argv[1], name);
    if (std::strcmp(argv[3], "--levels") != 0) return synth::MakeFile(text, name, argv[3]) ? 0 : 1;

    const synth::Patch patch = synth::ReadPatch(text, name);
    const std::vector<float> levels = synth::LevelsOf(patch);
    for (std::size_t i = 0; i < levels.size(); ++i)
        std::printf("%6.1f dB  track %zu %s\n", static_cast<double>(levels[i]), i + 1,
                    patch.Tracks[i].Instrument.c_str());
    return 0;
}
