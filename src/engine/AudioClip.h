#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A sound in memory. Components and content name clips ("UI_main_btn_press_01"); only the engine touches samples.
// content/sounds/NAME.json is the text that a clip is synthesised from.
class AudioClip {
public:
    std::string Name;
    int Rate = 44100;
    int Channels = 1;  // 1 or 2, interleaved
    std::vector<std::int16_t> Samples;

    float Length() const { return static_cast<float>(Samples.size()) / static_cast<float>(Rate * Channels); }

    // Loaded at the first call and kept. Null, after one message, when there is no such sound.
    static const AudioClip* Find(std::string_view name);
    static bool Exists(std::string_view name);
};

}  // namespace engine
