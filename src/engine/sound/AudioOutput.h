#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

struct AudioClip;

// Sends the sounds of all audio sources to the sound card. The sources don't wait for the card: they run on when it is
// missing or answers late.
class AudioOutput {
public:
    // From now on, sounds go to the system's default card, whenever there is one. Does nothing when the program runs
    // headless, or when Time is driven by hand.
    static void Open();
    // Sounds go to the caller of Render instead of a card. False if the sound library can't do that.
    static bool OpenIntoMemory();
    // The next samples, left and right in turns.
    static std::vector<std::int16_t> Render(int samplesPerSide);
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
        Vector3 Direction;  // from the listener to the sound, in the listener's axes; zero for a sound without a place
    };
    // Call this in each frame for each sound. It starts a voice that plays the sound, or updates the voice. It returns
    // the voice's number, or 0 while the sound can't be heard. `voice` is the number that the last call for this sound
    // returned; for a new sound it is 0.
    static unsigned Follow(unsigned voice, const Heard& heard);
    static void Stop(unsigned voice);
    // The voice plays on to its end, and nobody follows it any more.
    static void LetEnd(unsigned voice);
};

}  // namespace engine
