#include "engine/sound/synth/Synth.h"

#include <algorithm>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/sound/synth/Effects.h"
#include "engine/sound/synth/EngineVoice.h"
#include "engine/sound/synth/Voice.h"
#include "engine/sound/synth/Wav.h"

namespace engine::synth {
namespace {

constexpr double LongestTail = 6;  // seconds that a sound may ring after its last note

// `base` with `changes` laid over it, field by field.
Json Merged(const Json& base, const Json& changes) {
    if (!base.IsObject() || !changes.IsObject()) return changes;
    Json merged = base;
    for (const auto& [name, value] : changes.Fields()) {
        auto& fields = merged.Fields();
        const auto found = std::find_if(fields.begin(), fields.end(), [&](const auto& f) { return f.first == name; });
        if (found == fields.end())
            fields.emplace_back(name, value);
        else
            found->second = Merged(found->second, value);
    }
    return merged;
}

// Plays a patch: its tracks of music, each with a voice and notes. A track with Duck gets quieter at each note of a
// track that Presses.
class PatchPlayer {
public:
    PatchPlayer(const Patch& patch, Problems* problems) : _patch(patch) {
        // Seconds; 0 when neither a length nor sections are given.
        const double written = patch.Length > 0 ? patch.Length : SectionBeats(patch) * 60 / patch.Tempo;
        for (const Track& track : patch.Tracks) _notes.push_back(ReadTrack(patch, track, written, problems));
        const double seconds = written > 0 ? written : EndOfLastNote() + LongestTail;
        _span.Loop = patch.Loop;
        _span.Length = std::max<std::int64_t>(Rate / 100, std::llround(seconds * Rate));
        // The run-up is played first and then cut off: what rings on at the loop's end is heard at its start, too.
        if (patch.Loop) _span.RunUp = RunUpFor(_span.Length);
    }

    Stereo Play() {
        const std::vector<float> pressure = Pressure();
        Stereo sum(_span.Frames());
        for (std::size_t i = 0; i < _patch.Tracks.size(); ++i) sum.Add(PlayTrack(i, pressure));
        if (_patch.Engine) PlayEngine(*_patch.Engine, _span, sum);
        for (const Effect& effect : _patch.Effects) Apply(effect, _patch.Tempo, _span, sum);
        const auto start = static_cast<std::ptrdiff_t>(_span.RunUp);
        sum.Left.erase(sum.Left.begin(), sum.Left.begin() + start);
        sum.Right.erase(sum.Right.begin(), sum.Right.begin() + start);
        return sum;
    }

    // Each track by itself.
    std::vector<Stereo> PlayApart() {
        const std::vector<float> pressure = Pressure();
        std::vector<Stereo> sounds;
        for (std::size_t i = 0; i < _patch.Tracks.size(); ++i) sounds.push_back(PlayTrack(i, pressure));
        return sounds;
    }

private:
    double EndOfLastNote() const {
        double last = 0;
        for (std::size_t i = 0; i < _notes.size(); ++i)
            for (const Note& note : _notes[i])
                last = std::max(last, note.Start + note.Hold + _patch.Tracks[i].Voice.Shape.Release);
        return last;
    }

    // The run-up of a short loop is a number of whole loops: so the waves of a drone begin where the loop begins.
    static std::int64_t RunUpFor(std::int64_t length) {
        const auto wanted = static_cast<std::int64_t>(LongestTail * Rate);
        return length >= wanted ? wanted : (wanted + length - 1) / length * length;
    }

    Stereo PlayNotes(const Track& track, const std::vector<Note>& notes) {
        Stereo sound(_span.Frames());
        if (track.Drone) {
            const float lowest = static_cast<float>(12 * (track.Octave + 1));  // the C of the track's octave
            const Note note = notes.empty() ? Note{.Pitch = lowest, .From = lowest, .Seed = 5} : notes[0];
            PlayDrone(track.Voice, note, _span, sound);
            return sound;
        }
        for (const Note& note : notes)
            ForEachPlace(note, [&](std::int64_t frame) { PlayNote(track.Voice, note, frame, _span, sound); });
        return sound;
    }

    Stereo PlayTrack(std::size_t index, const std::vector<float>& pressure) {
        const Track& track = _patch.Tracks[index];
        Stereo sound = PlayNotes(track, _notes[index]);
        for (const Effect& effect : track.Effects) Apply(effect, _patch.Tempo, _span, sound);
        const float left = Decibels(track.Gain) * std::min(1.0f, 1 - track.Pan);
        const float right = Decibels(track.Gain) * std::min(1.0f, 1 + track.Pan);
        for (std::size_t frame = 0; frame < sound.Size(); ++frame) {
            const float gain = 1 - track.Duck * pressure[frame];
            sound.Left[frame] *= gain * left;
            sound.Right[frame] *= gain * right;
        }
        return sound;
    }

    // In a loop a note also sounds in the run-up.
    void ForEachPlace(const Note& note, const auto& visit) {
        std::int64_t frame = _span.RunUp + std::llround(note.Start * Rate);
        visit(frame);
        if (!_span.Loop) return;
        for (frame -= _span.Length; frame >= 0; frame -= _span.Length) visit(frame);
    }

    // How strongly the tracks that press do so, at each frame of the sound: 0..1.
    std::vector<float> Pressure() {
        std::vector<float> pressure(_span.Frames());
        for (std::size_t i = 0; i < _patch.Tracks.size(); ++i) {
            if (!_patch.Tracks[i].Presses) continue;
            for (const Note& note : _notes[i]) ForEachPlace(note, [&](std::int64_t frame) { Press(frame, pressure); });
        }
        return pressure;
    }
    void Press(std::int64_t frame, std::vector<float>& pressure) const {
        const float length = 0.75f * 60 / _patch.Tempo * Rate;  // frames in three quarters of a beat
        for (std::int64_t i = 0; i < static_cast<std::int64_t>(length); ++i) {
            const auto at = static_cast<std::size_t>(frame + i);
            if (at >= pressure.size()) return;
            const float t = static_cast<float>(i) / length;
            // Rises within 200 frames, and sinks until the length is over.
            const float value = std::min(1.0f, static_cast<float>(i) / 200) * (1 - t) * (1 - t);
            pressure[at] = std::max(pressure[at], value);
        }
    }

    const Patch& _patch;
    std::vector<std::vector<Note>> _notes;  // of each track
    Span _span;
};

void RemoveRumble(Stereo& sound, bool loop) {
    constexpr float DeepestTone = 28;  // Hz
    const FilterShape shape(DeepestTone, 0);
    for (auto* side : {&sound.Left, &sound.Right}) {
        Filter filter;
        // The filter hears a loop once before, so that both ends meet.
        if (loop)
            for (float sample : *side) filter.Run(shape, sample);
        for (float& sample : *side) sample = filter.Run(shape, sample).High;
    }
}

// Root mean square of the loudest fifth of a second, without the deep part that ears hardly count.
float LoudnessOf(const Stereo& sound) {
    constexpr float DeepBelow = 150;  // Hz
    const FilterShape shape(DeepBelow, 0);
    Filter left, right;
    constexpr std::size_t window = Rate / 5;
    std::vector<double> powers{0};  // the sum up to each 256th frame
    double power = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        const float l = left.Run(shape, sound.Left[i]).High, r = right.Run(shape, sound.Right[i]).High;
        power += (l * l + r * r) / 2;
        if (i % 256 == 255) powers.push_back(power);
    }
    powers.push_back(power);
    double loudest = 0;
    constexpr std::size_t steps = window / 256;
    for (std::size_t i = 1; i < powers.size(); ++i)
        loudest = std::max(loudest, powers[i] - powers[i > steps ? i - steps : 0]);
    return static_cast<float>(std::sqrt(loudest / window)) + 1e-6f;  // never 0: Make divides by it
}

// Turns single peaks down just before they come; in a loop, the gain at the end goes on at the beginning.
void Limit(Stereo& sound, bool loop) {
    constexpr float ceiling = 0.89f;
    constexpr std::int64_t ahead = 64;                     // frames in which the gain comes down
    const float back = 1 - std::exp(-1 / (0.06f * Rate));  // share of the way to 1 that the gain goes in each frame
    const auto size = static_cast<std::int64_t>(sound.Size());
    std::vector<float> wanted(sound.Size(), 1);
    for (std::int64_t i = 0; i < size; ++i) {
        const auto at = static_cast<std::size_t>(i);
        const float peak = std::max(std::fabs(sound.Left[at]), std::fabs(sound.Right[at]));
        if (peak <= ceiling) continue;
        for (std::int64_t j = i - ahead; j <= i; ++j) {
            if (!loop && j < 0) continue;
            float& gain = wanted[static_cast<std::size_t>((j + size) % size)];
            // The gain comes down in a straight line.
            const float share = static_cast<float>(j - i + ahead) / ahead;
            gain = std::min(gain, 1 + (ceiling / peak - 1) * share);
        }
    }
    // In a loop, the first pass only finds the gain at the end.
    float gain = 1;
    for (int pass = loop ? 0 : 1; pass < 2; ++pass)
        for (std::size_t i = 0; i < sound.Size(); ++i) {
            gain = std::min(wanted[i], gain + (1 - gain) * back);
            if (pass == 0) continue;
            sound.Left[i] *= gain;
            sound.Right[i] *= gain;
        }
}

// Cuts what nobody hears any more. The last moment fades out, so that the cut doesn't click.
void TrimEnd(Stereo& sound) {
    std::size_t end = sound.Size();
    while (end > Rate / 50 && std::max(std::fabs(sound.Left[end - 1]), std::fabs(sound.Right[end - 1])) < 0.0008f)
        --end;
    sound.Left.resize(end);
    sound.Right.resize(end);
    const std::size_t fade = std::min<std::size_t>(end, Rate / 100);
    for (std::size_t i = 0; i < fade; ++i) {
        sound.Left[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
        sound.Right[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
}

}  // namespace

std::filesystem::path FindText(const std::filesystem::path& sounds, const std::string& name) {
    std::error_code error;
    for (const auto& folder : std::filesystem::directory_iterator(sounds, error)) {
        const std::filesystem::path text = folder.path() / (name + ".json");
        if (std::filesystem::exists(text, error)) return text;
    }
    return {};
}

Json ReadText(const std::filesystem::path& sounds, const std::string& name) {
    Json json = Files::ReadJson(FindText(sounds, name));
    std::set<std::string> known;
    for (std::string base = json["Like"].AsString(); !base.empty() && known.insert(base).second;) {
        const Json other = Files::ReadJson(sounds / "shared" / (base + ".json"));
        json = Merged(other, json);
        base = other["Like"].AsString();
    }
    if (!json["Tracks"].IsArray()) return json;
    const Json instruments = Files::ReadJson(sounds / "shared" / "instruments.json");
    Json tracks = json["Tracks"];
    for (Json& track : tracks.Items()) {
        const std::string& instrument = track["Instrument"].AsString();
        if (instrument.empty()) continue;
        if (instruments[instrument].IsNull())
            LogWarning(name + ".json: there is no instrument \"" + instrument + "\"");
        else
            track = Merged(instruments[instrument], track);
    }
    json.Set("Tracks", std::move(tracks));
    return json;
}

Patch ReadPatch(const Json& text, const std::string& name) {
    Problems problems;
    Patch patch = FromJson<Patch>(text, &problems);
    for (const std::string& problem : problems) LogWarning(name + ".json: " + problem);
    return patch;
}

bool MakeFile(const Json& text, const std::string& name, const std::filesystem::path& wav) {
    Problems problems;
    const Sound sound = Make(ReadPatch(text, name), &problems);
    for (const std::string& problem : problems) LogWarning(name + ".json: " + problem);
    return WriteWav(sound, TextMark(text), wav);
}

std::vector<float> LevelsOf(const Patch& patch) {
    std::vector<float> levels;
    for (const Stereo& sound : PatchPlayer(patch, nullptr).PlayApart())
        levels.push_back(20 * std::log10(LoudnessOf(sound)));
    return levels;
}

Sound Make(const Patch& patch, Problems* problems) {
    Stereo sound = PatchPlayer(patch, problems).Play();
    RemoveRumble(sound, patch.Loop);
    const float gain = Decibels(patch.Loudness) / LoudnessOf(sound);
    for (auto* side : {&sound.Left, &sound.Right})
        for (float& sample : *side) sample *= gain;
    Limit(sound, patch.Loop);
    if (!patch.Loop) TrimEnd(sound);

    Sound made;
    made.Channels = patch.Channels == 1 ? 1 : 2;
    made.Samples.reserve(sound.Size() * static_cast<std::size_t>(made.Channels));
    const auto toSample = [](float value) {
        return static_cast<std::int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
    };
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        if (made.Channels == 1) {
            made.Samples.push_back(toSample((sound.Left[i] + sound.Right[i]) / 2));
        } else {
            made.Samples.push_back(toSample(sound.Left[i]));
            made.Samples.push_back(toSample(sound.Right[i]));
        }
    }
    return made;
}

}  // namespace engine::synth
