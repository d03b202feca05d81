#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A sound, known by its name, such as "UI_main_btn_press_01". The file NAME.json in content/sounds describes it. The
// game computes the sound from that text and keeps it beside the program. When the text has changed, the sound is
// computed anew.
struct AudioClip {
    std::string Name;
    int Rate = 44100;
    int Channels = 1;        // 1 or 2
    std::size_t Frames = 0;  // a frame is one sample for each channel

    float Length() const { return static_cast<float>(Frames) / static_cast<float>(Rate); }
    // Reads `frames` frames from the disk, beginning at the frame number `from`. At the end of the sound there may be
    // fewer. With two channels, the result holds a sample for the left side, then one for the right side, and so on.
    std::vector<std::int16_t> ReadSamples(std::size_t from, std::size_t frames) const;

    // Looks for each name only once. Null, after one message, when there is no such sound.
    static const AudioClip* Find(std::string_view name);
};

}  // namespace engine
