#include "engine/sound/AudioOutput.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <map>
#include <memory>

#include "engine/base/Application.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioStream.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr const char* Silence = "There is no sound card: the game runs silently";

struct Output {
    bool WasOpened = false;  // or there was nothing to open
    bool IsMuted = false;
    std::future<bool> Opening;
    ALCdevice* Device = nullptr;
    ALCcontext* Context = nullptr;
    std::map<const AudioClip*, ALuint> Buffers;
    std::map<ALuint, std::unique_ptr<AudioStream>> Voices;  // null for a short sound, which is in a buffer
    std::vector<ALuint> Leaving;
};

Output& State() {
    static auto& state = *new Output;
    return state;
}

bool Use(ALCdevice* device, const ALCint* attributes) {
    Output& output = State();
    output.Device = device;
    output.Context = device ? alcCreateContext(device, attributes) : nullptr;
    if (!output.Context) return false;
    alcMakeContextCurrent(output.Context);
    alDistanceModel(AL_NONE);
    return true;
}

// The system's sound library fills the terminal with complaints when it looks for a card in vain.
bool HasSoundCard() {
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    const bool hasServer = std::getenv("PULSE_SERVER") || (runtime && fs::exists(fs::path(runtime) / "pulse"));
    return hasServer || std::getenv("ALSOFT_DRIVERS") || fs::exists("/proc/asound/card0");
}

bool IsReady() {
    Output& output = State();
    if (!output.Opening.valid()) return output.Context;
    if (output.Opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    if (output.Opening.get()) return true;
    Log(Silence);
    return false;
}

ALuint BufferFor(const AudioClip& clip) {
    ALuint& buffer = State().Buffers[&clip];
    if (buffer) return buffer;
    const std::vector<std::int16_t> samples = clip.ReadSamples(0, clip.Frames);
    alGenBuffers(1, &buffer);
    alBufferData(buffer, clip.Channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof samples[0]), clip.Rate);
    return buffer;
}

ALuint NewVoice(const AudioOutput::Heard& heard) {
    alGetError();
    ALuint voice = 0;
    alGenSources(1, &voice);
    if (alGetError() != AL_NO_ERROR) return 0;  // the card plays all that it can
    alSourcei(voice, AL_SOURCE_RELATIVE, AL_TRUE);
    std::unique_ptr<AudioStream>& stream = State().Voices[voice];
    if (AudioStream::IsFor(*heard.Clip)) {
        const auto frame = static_cast<std::size_t>(heard.Position * heard.Clip->Rate);
        stream = std::make_unique<AudioStream>(voice, *heard.Clip, frame);
    } else {
        alSourcei(voice, AL_BUFFER, static_cast<ALint>(BufferFor(*heard.Clip)));
        alSourcef(voice, AL_SEC_OFFSET, static_cast<float>(heard.Position));
    }
    return voice;
}

void Delete(ALuint voice) {
    State().Voices.erase(voice);  // before its source: a stream takes its buffers back
    alDeleteSources(1, &voice);
}

void DeleteThoseThatEnded() {
    std::erase_if(State().Leaving, [](ALuint voice) {
        ALint state = AL_STOPPED;
        alGetSourcei(voice, AL_SOURCE_STATE, &state);
        if (state == AL_PLAYING) return false;
        Delete(voice);
        return true;
    });
}

}  // namespace

void AudioOutput::Open() {
    Output& output = State();
    if (output.WasOpened || Application::IsHeadless() || Time::IsDrivenByHand()) return;
    output.WasOpened = true;
    if (!HasSoundCard()) {
        Log(Silence);
        return;
    }
    output.Opening = std::async(std::launch::async, [] { return Use(alcOpenDevice(nullptr), nullptr); });
}

bool AudioOutput::OpenIntoMemory() {
    Close();
    State().WasOpened = true;
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_SHORT_SOFT,
                                 ALC_FREQUENCY,
                                 44100,
                                 ALC_HRTF_SOFT,
                                 ALC_FALSE,
                                 0};
    return Use(alcLoopbackOpenDeviceSOFT(nullptr), attributes);
}

std::vector<std::int16_t> AudioOutput::Render(int frames) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(frames) * 2);
    alcRenderSamplesSOFT(State().Device, samples.data(), frames);
    return samples;
}

void AudioOutput::Close() {
    Output& output = State();
    if (output.Opening.valid()) output.Opening.wait();
    if (output.Context) {
        while (!output.Voices.empty()) Delete(output.Voices.begin()->first);
        for (const auto& [clip, buffer] : output.Buffers) alDeleteBuffers(1, &buffer);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(output.Context);
    }
    if (output.Device) alcCloseDevice(output.Device);
    output = Output();
}

void AudioOutput::SetMuted(bool muted) { State().IsMuted = muted; }

unsigned AudioOutput::Follow(unsigned voice, const Heard& heard) {
    if (!IsReady()) return 0;
    DeleteThoseThatEnded();
    if (heard.Gain < 0.0005f || State().IsMuted) {
        Stop(voice);
        return 0;
    }
    const bool isNew = !State().Voices.contains(voice);
    if (isNew) voice = NewVoice(heard);
    if (!voice) return 0;
    AudioStream* stream = State().Voices[voice].get();
    if (stream)
        stream->Feed(heard.Loop);
    else
        alSourcei(voice, AL_LOOPING, heard.Loop);
    alSourcef(voice, AL_GAIN, std::min(heard.Gain, 1.0f));
    alSourcef(voice, AL_PITCH, std::clamp(heard.Pitch, 0.05f, 8.0f));
    alSource3f(voice, AL_POSITION, heard.Direction.X, heard.Direction.Y, -heard.Direction.Z);
    if (isNew) alSourcePlay(voice);
    return voice;
}

void AudioOutput::Stop(unsigned voice) {
    if (!State().Voices.contains(voice)) return;
    alSourceStop(voice);
    Delete(voice);
}

void AudioOutput::Leave(unsigned voice) {
    if (State().Voices.contains(voice)) State().Leaving.push_back(voice);
}

}  // namespace engine
