#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

struct AudioClip;

// Carries what the sources play to the sound card. The sources run by themselves: this only follows them, so
// that a missing card, or one that answers late or is gone for a while, changes nothing else.
class AudioOutput {
public:
    // Plays on the system's default card from now on, whenever there is one, unless the program runs headless or by
    // hand-driven time.
    static void Open();
    // Sounds go to the caller of Render instead of a card. False if the sound library can't do that.
    static bool OpenIntoMemory();
    // The next frames, left and right in turns.
    static std::vector<std::int16_t> Render(int frames);
    static void Close();
    // Uses a card that has opened meanwhile; without one, looks for one from time to time. Returns whether the sounds
    // have somewhere to go: to a card, or to a caller of Render.
    static bool FindCard();
    // While the game is out of sight: everything goes on, music too, but nothing is heard.
    static void SetMuted(bool muted);

    // How one sound is to be heard in this frame.
    struct Heard {
        const AudioClip* Clip = nullptr;
        double Position = 0;  // seconds; where a new voice begins
        bool Loop = false;
        float Gain = 0;
        float Pitch = 1;
        Vector3 Direction;  // from the listener, in its own axes; zero is everywhere
    };
    // Call in each frame for each sound. `voice` is the number that the last call returned for it, at first 0. Makes
    // the sound's voice, or changes it, and returns its number: 0 while nothing is to be heard.
    static unsigned Follow(unsigned voice, const Heard& heard);
    static void Stop(unsigned voice);
    // The voice plays on to its end, and nobody follows it any more.
    static void LetEnd(unsigned voice);
};

}  // namespace engine
