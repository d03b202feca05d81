#include "engine/sound/AudioStream.h"

#include <AL/al.h>

namespace engine {

// The size of one buffer. All buffers of a stream together last over four seconds, which is longer than a scene takes
// to load.
static constexpr std::size_t FramesInBuffer = 16384;

AudioStream::AudioStream(unsigned source, const AudioClip& clip, std::size_t frame, bool loop)
    : _source(source), _clip(clip), _next(frame) {
    alGenBuffers(static_cast<ALsizei>(_buffers.size()), _buffers.data());
    for (const unsigned buffer : _buffers)
        if (Fill(buffer, loop)) alSourceQueueBuffers(_source, 1, &buffer);
}

AudioStream::~AudioStream() {
    alSourceStop(_source);
    alSourcei(_source, AL_BUFFER, 0);  // takes the buffers out of its queue: only then can they be deleted
    alDeleteBuffers(static_cast<ALsizei>(_buffers.size()), _buffers.data());
}

bool AudioStream::Fill(unsigned buffer, bool loop) {
    if (_next >= _clip.Frames) {
        if (!loop) return false;
        _next = 0;
    }
    const std::vector<std::int16_t> samples = _clip.ReadSamples(_next, FramesInBuffer);
    if (samples.empty()) return false;
    _next += samples.size() / static_cast<std::size_t>(_clip.Channels);
    alBufferData(buffer, _clip.Channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof samples[0]), _clip.Rate);
    return true;
}

void AudioStream::Feed(bool loop) {
    ALint played = 0;
    alGetSourcei(_source, AL_BUFFERS_PROCESSED, &played);
    if (played == 0) return;
    for (; played > 0; --played) {
        unsigned buffer = 0;
        alSourceUnqueueBuffers(_source, 1, &buffer);
        if (Fill(buffer, loop)) alSourceQueueBuffers(_source, 1, &buffer);
    }
    ALint state = AL_PLAYING;
    alGetSourcei(_source, AL_SOURCE_STATE, &state);
    if (state == AL_STOPPED) alSourcePlay(_source);  // the buffers had run dry; at the clip's end this does nothing
}

}  // namespace engine
