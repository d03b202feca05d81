#include "engine/sound/AudioOutput.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <map>
#include <memory>

#include "engine/base/Application.h"
#include "engine/base/Time.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioStream.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds ShortestWait{1}, LongestWait{16};  // until WatchCard looks for the card again

struct Voice {
    ALuint Source = 0;
    std::unique_ptr<AudioStream> Stream;  // none for a short sound, which is in a buffer
};

struct Output {
    bool IsWanted = false;  // set by Open: sounds are to go to the system's card
    bool IsMuted = false;
    std::future<bool> Opening;  // of the card, on a thread of its own
    ALCdevice* Device = nullptr;
    ALCcontext* Context = nullptr;
    Clock::time_point NextLook;
    std::chrono::seconds WaitToLook = ShortestWait;
    std::map<const AudioClip*, ALuint> Buffers;
    // By numbers that aren't used again before Close. The sound library's own numbers begin anew with each card.
    std::map<unsigned, Voice> Voices;
    unsigned LastVoice = 0;
    std::vector<unsigned> Ending;  // voices that play to their end and are deleted then
};

Output& State() {
    static auto& state = *new Output;
    return state;
}

// Sends all sounds to this device from now on. `device` is null when it couldn't be opened. After a failure, LeaveCard
// must close what is open.
bool PlayOn(ALCdevice* device, const ALCint* attributes) {
    Output& output = State();
    output.Device = device;
    output.Context = device ? alcCreateContext(device, attributes) : nullptr;
    if (!output.Context) return false;
    alcMakeContextCurrent(output.Context);
    alDistanceModel(AL_NONE);  // AudioSource works out how distance dampens a sound
    return true;
}

void Delete(unsigned voice) {
    Output& output = State();
    const ALuint source = output.Voices[voice].Source;
    output.Voices.erase(voice);  // first: its stream takes its buffers out of the source
    alDeleteSources(1, &source);
}

void LeaveCard() {
    Output& output = State();
    if (output.Context) {
        while (!output.Voices.empty()) Delete(output.Voices.begin()->first);
        for (const auto& [clip, buffer] : output.Buffers) alDeleteBuffers(1, &buffer);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(output.Context);
    }
    if (output.Device) alcCloseDevice(output.Device);
    output.Buffers.clear();
    output.Ending.clear();
    output.Context = nullptr;
    output.Device = nullptr;
}

// True when a sound server listens at this socket.
bool IsServerAt(const fs::path& socketFile) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    const std::string path = socketFile;
    if (path.size() >= sizeof address.sun_path) return false;
    std::ranges::copy(path, address.sun_path);
    const int link = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const bool answers = connect(link, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    close(link);
    return answers;
}

// True when the sound library would find something to play on. The library itself isn't asked, because it fills the
// terminal with complaints when it finds nothing.
bool HasSoundCard() {
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    const bool hasServer = std::getenv("PULSE_SERVER") || (runtime && IsServerAt(fs::path(runtime) / "pulse/native"));
    const bool isDriverChosen = std::getenv("ALSOFT_DRIVERS");  // the player has told the library what to play on
    return hasServer || isDriverChosen || fs::exists("/proc/asound/card0");
}

bool IsConnected(ALCdevice* device) {
    ALCint isConnected = ALC_TRUE;
    if (alcIsExtensionPresent(device, "ALC_EXT_disconnect")) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
    return isConnected;
}

// Looks from time to time whether the sound card is still there. When no card is open, begins to open one.
void WatchCard() {
    Output& output = State();
    const Clock::time_point now = Clock::now();
    if (now < output.NextLook) return;
    if (output.Context && !IsConnected(output.Device)) LeaveCard();
    const bool isCardOpen = output.Context;
    output.WaitToLook = isCardOpen ? ShortestWait : std::min(2 * output.WaitToLook, LongestWait);
    output.NextLook = now + output.WaitToLook;
    if (isCardOpen || !HasSoundCard()) return;
    output.Opening = std::async(std::launch::async, [] { return PlayOn(alcOpenDevice(nullptr), nullptr); });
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

unsigned NewVoice(const AudioOutput::Heard& heard) {
    alGetError();  // forgets earlier errors
    ALuint source = 0;
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) return 0;  // the card can't play more sounds at once
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    const unsigned voice = ++State().LastVoice;
    State().Voices[voice].Source = source;
    if (AudioStream::IsFor(*heard.Clip)) {
        const auto frame = static_cast<std::size_t>(heard.Position * heard.Clip->Rate);
        State().Voices[voice].Stream = std::make_unique<AudioStream>(source, *heard.Clip, frame, heard.Loop);
    } else {
        alSourcei(source, AL_BUFFER, static_cast<ALint>(BufferFor(*heard.Clip)));
        alSourcef(source, AL_SEC_OFFSET, static_cast<float>(heard.Position));
    }
    return voice;
}

void DeleteEndedVoices() {
    std::erase_if(State().Ending, [](unsigned voice) {
        ALint state = AL_STOPPED;
        alGetSourcei(State().Voices[voice].Source, AL_SOURCE_STATE, &state);
        if (state == AL_PLAYING) return false;
        Delete(voice);
        return true;
    });
}

}  // namespace

void AudioOutput::Open() {
    if (State().IsWanted || State().Context || Application::IsHeadless() || Time::IsDrivenByHand()) return;
    State().IsWanted = true;
    FindCard();
}

bool AudioOutput::OpenIntoMemory() {
    Close();
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_SHORT_SOFT,
                                 ALC_FREQUENCY,
                                 44100,
                                 ALC_HRTF_SOFT,
                                 ALC_FALSE,
                                 0};
    return PlayOn(alcLoopbackOpenDeviceSOFT(nullptr), attributes);
}

std::vector<std::int16_t> AudioOutput::Render(int samplesPerSide) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(samplesPerSide) * 2);
    alcRenderSamplesSOFT(State().Device, samples.data(), samplesPerSide);
    return samples;
}

void AudioOutput::Close() {
    Output& output = State();
    if (output.Opening.valid()) output.Opening.wait();
    LeaveCard();
    output = Output();
}

void AudioOutput::SetMuted(bool muted) { State().IsMuted = muted; }

bool AudioOutput::FindCard() {
    Output& output = State();
    if (output.Opening.valid()) {
        const bool isReady = output.Opening.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        if (!isReady) return false;
        const bool hasOpened = output.Opening.get();
        if (!hasOpened) LeaveCard();
    }
    if (output.IsWanted) WatchCard();
    const bool isOpening = output.Opening.valid();
    if (isOpening) return false;  // another thread is writing Context
    return output.Context;
}

unsigned AudioOutput::Follow(unsigned voice, const Heard& heard) {
    if (!FindCard()) return 0;
    DeleteEndedVoices();
    if (heard.Gain < 0.0005f || State().IsMuted) {
        Stop(voice);
        return 0;
    }
    const bool isNew = !State().Voices.contains(voice);
    const unsigned used = isNew ? NewVoice(heard) : voice;
    if (!used) return 0;
    const auto& [source, stream] = State().Voices[used];
    if (stream)
        stream->Feed(heard.Loop);
    else
        alSourcei(source, AL_LOOPING, heard.Loop);
    alSourcef(source, AL_GAIN, std::min(heard.Gain, 1.0f));
    alSourcef(source, AL_PITCH, std::clamp(heard.Pitch, 0.05f, 8.0f));
    // The sound library looks along -z.
    alSource3f(source, AL_POSITION, heard.Direction.X, heard.Direction.Y, -heard.Direction.Z);
    if (isNew) alSourcePlay(source);
    return used;
}

void AudioOutput::Stop(unsigned voice) {
    if (!State().Voices.contains(voice)) return;
    alSourceStop(State().Voices[voice].Source);
    Delete(voice);
}

void AudioOutput::LetEnd(unsigned voice) {
    if (State().Voices.contains(voice)) State().Ending.push_back(voice);
}

}  // namespace engine
