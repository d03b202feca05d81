/*
 * Plays clips through OpenAL. `Open` starts opening the device on another thread, and until that
 * is done `Follow` returns 0. The caller passes the number that `Follow` returned into its next
 * call, where 0 or an unknown number starts a new voice. Voices of the same clip share one buffer,
 * whose count of voices decides when it may be deleted. `Stop` ends a voice at once, while `Leave`
 * lets it play out.
 */
#include "engine/AudioOutput.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <future>
#include <map>

#include "engine/Application.h"
#include "engine/AudioClip.h"
#include "engine/Log.h"
#include "engine/Time.h"

namespace engine {
namespace {

struct Buffer {
    ALuint Id = 0;
    std::size_t Bytes = 0;
    int Voices = 0;
};

// Music is let go once another piece plays; short sounds stay.
constexpr std::size_t BytesKeptAnyway = 2 << 20;

struct Output {
    std::future<ALCdevice*> Opening;
    ALCdevice* Device = nullptr;
    ALCcontext* Context = nullptr;
    std::map<const AudioClip*, Buffer> Buffers;
    std::map<ALuint, const AudioClip*> Voices;
    std::vector<ALuint> Leaving;
};

Output& State() {
    static auto& state = *new Output;
    return state;
}

bool Use(ALCdevice* device, const ALCint* attributes) {
    Output& output = State();
    // The device is stored even when no context can be made, so that `Close` still closes it.
    output.Device = device;
    output.Context = device ? alcCreateContext(device, attributes) : nullptr;
    if (!output.Context) return false;
    alcMakeContextCurrent(output.Context);
    alDistanceModel(AL_NONE);
    return true;
}

bool IsReady() {
    Output& output = State();
    if (output.Context) return true;
    // Asks without waiting. `get` below empties the future, so the message about a missing sound
    // card comes once for each attempt to open one.
    if (!output.Opening.valid() || output.Opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return false;
    if (Use(output.Opening.get(), nullptr)) return true;
    Log("There is no sound card: the game runs silently");
    return false;
}

void DropMusicNobodyHears() {
    std::erase_if(State().Buffers, [](const auto& entry) {
        const Buffer& buffer = entry.second;
        // A buffer can't be deleted while a source uses it. The limit of 2 MiB is about 24 seconds
        // of mono sound at 44100 Hz, or 12 seconds of stereo.
        if (buffer.Voices > 0 || buffer.Bytes <= BytesKeptAnyway) return false;
        alDeleteBuffers(1, &buffer.Id);
        return true;
    });
}

Buffer& BufferFor(const AudioClip& clip) {
    // An `Id` of 0 marks a clip that isn't loaded yet. References into a map stay valid when other
    // entries come or go, so callers may keep this one.
    Buffer& known = State().Buffers[&clip];
    if (known.Id) return known;
    const std::vector<std::int16_t> samples = clip.ReadSamples();
    known.Bytes = samples.size() * sizeof samples[0];
    alGenBuffers(1, &known.Id);
    alBufferData(known.Id, clip.Channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(known.Bytes), clip.Rate);
    return known;
}

ALuint NewVoice(const AudioOutput::Heard& heard) {
    DropMusicNobodyHears();
    // Clears any earlier error, so that the check below sees only whether a source could be made.
    // The samples are read after that check, so a refused voice costs no loading.
    alGetError();
    ALuint voice = 0;
    alGenSources(1, &voice);
    if (alGetError() != AL_NO_ERROR) return 0;  // the card plays all that it can
    Buffer& buffer = BufferFor(*heard.Clip);
    ++buffer.Voices;
    State().Voices[voice] = heard.Clip;
    alSourcei(voice, AL_BUFFER, static_cast<ALint>(buffer.Id));
    alSourcei(voice, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(voice, AL_SEC_OFFSET, static_cast<float>(heard.Position));
    return voice;
}

void Delete(ALuint voice) {
    Output& output = State();
    alDeleteSources(1, &voice);
    const auto found = output.Voices.find(voice);
    if (found == output.Voices.end()) return;
    --output.Buffers[found->second].Voices;
    output.Voices.erase(found);
}

void DeleteThoseThatEnded() {
    std::erase_if(State().Leaving, [](ALuint voice) {
        // If the voice was already deleted, OpenAL leaves this value untouched, and the entry is
        // dropped as ended.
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
    // Without a screen, or with time driven by hand, no device is opened and `Follow` keeps
    // returning 0.
    if (output.Device || output.Opening.valid() || Application::IsHeadless() || Time::IsDrivenByHand()) return;
    output.Opening = std::async(std::launch::async, [] { return alcOpenDevice(nullptr); });
}

bool AudioOutput::OpenIntoMemory() {
    Close();
    // Pairs of name and value, closed by a 0. `Render` relies on this format: 16-bit stereo, so
    // 441 frames are 882 numbers and last 10 milliseconds.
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
    // Waits for an opening that is still under way, since its device must be closed too. Then
    // sources go before the buffers they use, and the context before its device.
    if (output.Opening.valid()) output.Device = output.Opening.get();
    if (output.Context) {
        while (!output.Voices.empty()) Delete(output.Voices.begin()->first);
        for (const auto& [clip, buffer] : output.Buffers) alDeleteBuffers(1, &buffer.Id);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(output.Context);
    }
    if (output.Device) alcCloseDevice(output.Device);
    output = Output();
}

unsigned AudioOutput::Follow(unsigned voice, const Heard& heard) {
    if (!IsReady()) return 0;
    DeleteThoseThatEnded();
    // A voice too quiet to hear gives its source back. When it grows louder, a new one starts at
    // the position that the caller passes.
    if (heard.Gain < 0.0005f) {
        Stop(voice);
        return 0;
    }
    const bool isNew = !State().Voices.contains(voice);
    if (isNew) voice = NewVoice(heard);
    if (!voice) return 0;
    alSourcei(voice, AL_LOOPING, heard.Loop);
    alSourcef(voice, AL_GAIN, std::min(heard.Gain, 1.0f));
    alSourcef(voice, AL_PITCH, std::clamp(heard.Pitch, 0.05f, 8.0f));
    // OpenAL looks along negative Z, hence the changed sign. Sources are relative to the listener
    // and the distance model is off, so this sets only the direction, and loudness comes from
    // `Gain`.
    alSource3f(voice, AL_POSITION, heard.Direction.X, heard.Direction.Y, -heard.Direction.Z);
    // Played last, so that the first sound already has the right gain, pitch and direction.
    if (isNew) alSourcePlay(voice);
    return voice;
}

void AudioOutput::Stop(unsigned voice) {
    if (!State().Voices.contains(voice)) return;
    alSourceStop(voice);
    Delete(voice);
}

void AudioOutput::Leave(unsigned voice) {
    // The voice stays registered until a later `Follow` finds that it has ended. Its looping isn't
    // changed here, so a looping voice plays on until `Stop` or `Close`.
    if (State().Voices.contains(voice)) State().Leaving.push_back(voice);
}

}  // namespace engine
