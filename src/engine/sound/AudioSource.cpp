#include "engine/sound/AudioSource.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "engine/base/Time.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Mixer.h"

namespace engine {

static RegisterComponent<AudioSource> registered("AudioSource");

namespace {

std::vector<AudioSource*>& Sources() {
    static std::vector<AudioSource*> sources;
    return sources;
}

constexpr bool NoLoop = false;

// A clip that plays.
struct Sound {
    const AudioClip* Clip = nullptr;
    double Position = 0;  // seconds
    float Volume = 1;
    unsigned Voice = 0;  // its number in AudioOutput; 0: none
    // Until the sound has been heard, its Position stays the same. Otherwise a short click could be over before the
    // first frame that can play it.
    bool WasHeard = false;

    // False once the sound is over.
    bool Advance(double seconds, bool loop) {
        if (!WasHeard) return true;
        Position += seconds;
        const double length = Clip->Length();
        if (Position < length) return true;
        if (!loop) return false;
        Position = length > 0 ? std::fmod(Position, length) : 0;
        return true;
    }
};

}  // namespace

struct AudioSource::Playback {
    std::optional<Sound> Main;  // begun by Play
    bool IsPaused = false;
    std::vector<Sound> Others;  // begun by PlayOnce

    void StopMain() {
        if (Main) AudioOutput::Stop(Main->Voice);
        Main.reset();
        IsPaused = false;
    }

    // True when the game has set another Clip since Play. Then the sound that plays is to stop.
    bool IsClipReplaced(const AudioSource& source) const { return Main && Main->Clip->Name != source.Clip; }

    // Moves the sounds of all sources on by the time of this frame, and removes those that are over.
    static void AdvanceAll() {
        for (AudioSource* source : Sources()) {
            const double seconds = static_cast<double>(Time::UnscaledDelta()) * std::max(0.0f, source->Pitch);
            Playback& playback = *source->_playback;
            if (playback.Main && !playback.IsPaused && !playback.Main->Advance(seconds, source->Loop)) {
                AudioOutput::LetEnd(playback.Main->Voice);  // the sound card may be a moment behind the game
                playback.Main.reset();
            }
            std::erase_if(playback.Others, [seconds](Sound& sound) {
                if (sound.Advance(seconds, NoLoop)) return false;
                AudioOutput::LetEnd(sound.Voice);
                return true;
            });
        }
    }

    // Tells AudioOutput how each sound of all sources is to be heard now.
    static void SendAll() {
        const bool hasOutput = AudioOutput::FindCard();
        for (AudioSource* source : Sources()) {
            Playback& playback = *source->_playback;
            if (playback.IsClipReplaced(*source)) playback.StopMain();
            if (!playback.Main && playback.Others.empty()) continue;
            if (!hasOutput) {
                // Nobody can hear the sounds now. They count as heard, so that they still move on and come to their
                // end.
                if (playback.Main && !playback.IsPaused) playback.Main->WasHeard = true;
                for (Sound& sound : playback.Others) sound.WasHeard = true;
                continue;
            }
            const AudioOutput::Heard fromSource = playback.HowHeard(*source);
            const auto send = [&](Sound& sound, bool loop) {
                AudioOutput::Heard heard = fromSource;
                heard.Clip = sound.Clip;
                heard.Position = sound.Position;
                heard.Loop = loop;
                heard.Gain *= sound.Volume;
                sound.Voice = AudioOutput::Follow(sound.Voice, heard);
                sound.WasHeard = true;
            };
            if (playback.Main && !playback.IsPaused) send(*playback.Main, source->Loop);
            for (Sound& sound : playback.Others) send(sound, NoLoop);
        }
    }

    AudioOutput::Heard HowHeard(const AudioSource& source) const {
        AudioOutput::Heard heard;
        heard.Pitch = source.Pitch;
        heard.Gain = source.Volume * Mixer::Active().TotalVolume(source.Output);
        if (!source.IgnoreListenerVolume) heard.Gain *= AudioListener::Volume();
        const Object* ears = AudioListener::Current();
        if (source.SpatialBlend <= 0 || !ears) return heard;

        const Vector3 way = ears->Rotation().Inverse() * (source.Owner().Position() - ears->Position());
        const float distance = Length(way);
        // `air` makes the sound weaker with the distance, as in open air. That alone would never make it silent, so
        // `edge` goes down to 0 at MaxDistance.
        const float air = source.MinDistance / std::max(distance, source.MinDistance);
        const float edge = 1 - InverseLerp(source.MinDistance, source.MaxDistance, distance);
        heard.Gain *= Lerp(1.0f, air * std::sqrt(edge), source.SpatialBlend);
        // A sound that comes nearer than 3 metres moves towards the middle, instead of jumping from ear to ear.
        const float side = source.SpatialBlend * InverseLerp(0, 3, distance);
        heard.Direction = Vector3::Forward * (1 - side) + Normalized(way) * side;
        return heard;
    }
};

AudioSource::AudioSource() : _playback(std::make_unique<Playback>()) {
    AudioOutput::Open();
    Sources().push_back(this);
}

AudioSource::~AudioSource() { std::erase(Sources(), this); }

void AudioSource::AdvanceAll() { Playback::AdvanceAll(); }
void AudioSource::FollowAll() { Playback::SendAll(); }

void AudioSource::OnEnabled() {
    if (!Clip.empty()) AudioClip::Find(Clip);  // read now: once the sound starts, reading would hold up the frame
}

void AudioSource::OnDisabled() {
    Stop();
    for (const Sound& sound : _playback->Others) AudioOutput::Stop(sound.Voice);
    _playback->Others.clear();
}

void AudioSource::Play() {
    Stop();
    if (Clip.empty() || !IsActive()) return;
    if (const AudioClip* clip = AudioClip::Find(Clip)) _playback->Main = Sound{.Clip = clip};
}

void AudioSource::Stop() { _playback->StopMain(); }

void AudioSource::Pause() {
    if (!_playback->Main || _playback->IsPaused) return;
    _playback->IsPaused = true;
    AudioOutput::Stop(_playback->Main->Voice);  // after Unpause, a new voice goes on where this one was
}

void AudioSource::Unpause() { _playback->IsPaused = false; }

bool AudioSource::IsPlaying() const {
    return _playback->Main && !_playback->IsPaused && !_playback->IsClipReplaced(*this);
}

float AudioSource::PlayTime() const { return _playback->Main ? static_cast<float>(_playback->Main->Position) : 0; }

void AudioSource::SetPlayTime(float seconds) {
    if (!_playback->Main) return;
    _playback->Main->Position = std::clamp(seconds, 0.0f, _playback->Main->Clip->Length());
    AudioOutput::Stop(_playback->Main->Voice);  // a new voice then begins at that position
}

void AudioSource::PlayOnce(std::string_view clip, float volume) {
    if (!IsActive()) return;
    if (const AudioClip* found = AudioClip::Find(clip)) _playback->Others.push_back({.Clip = found, .Volume = volume});
}

}  // namespace engine
