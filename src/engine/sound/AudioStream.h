#pragma once

#include <array>
#include <cstdint>

#include "engine/sound/AudioClip.h"

namespace engine {

// Feeds a voice with a long piece bit by bit, so that music takes neither memory nor a long first frame.
class AudioStream {
public:
    static bool IsFor(const AudioClip& clip) { return clip.Length() > 20; }  // seconds

    // Begins at that frame of the clip.
    AudioStream(unsigned source, const AudioClip& clip, std::size_t frame, bool loop);
    ~AudioStream();
    AudioStream(const AudioStream&) = delete;

    // Called once in each frame of the game. Each buffer that has been played gets the next part of the clip. After a
    // frame of many seconds all buffers have run out and the voice has stopped: then it is started again.
    void Feed(bool loop);

private:
    // False at the end of a clip that doesn't loop.
    bool Fill(unsigned buffer, bool loop);

    unsigned _source;
    const AudioClip& _clip;
    std::size_t _next;  // the clip's first frame that is in no buffer yet
    std::array<unsigned, 12> _buffers{};
};

}  // namespace engine
