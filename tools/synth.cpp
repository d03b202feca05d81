// Makes a sound from its text, or says how loud its tracks are.
#include <malloc.h>

#include <cstdio>
#include <cstring>

#include "engine/Log.h"
#include "engine/synth/Synth.h"
#include "engine/synth/Wav.h"

using namespace engine;

int main(int argc, char** argv) {
    // Whole tracks come and go: memory that stays is not cleared by the system each time.
    mallopt(M_TRIM_THRESHOLD, 2000000000);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    if (argc != 4) {
        std::fprintf(stderr, "usage: synth FOLDER NAME OUT.wav\n       synth FOLDER NAME --levels\n");
        return 2;
    }
    const synth::Patch patch = synth::ReadPatch(argv[1], argv[2]);
    if (std::strcmp(argv[3], "--levels") == 0) {
        const std::vector<float> levels = synth::LevelsOf(patch);
        for (std::size_t i = 0; i < levels.size(); ++i)
            std::printf("%6.1f dB  track %zu %s\n", static_cast<double>(levels[i]), i + 1,
                        patch.Tracks[i].Instrument.c_str());
        return 0;
    }
    Problems problems;
    const synth::Sound sound = synth::Make(patch, &problems);
    for (const std::string& problem : problems) LogWarning(std::string(argv[2]) + ".json: " + problem);
    return synth::WriteWav(sound, argv[3]) ? 0 : 1;
}
