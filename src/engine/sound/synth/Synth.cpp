#include "engine/sound/synth/Synth.h"

#include <algorithm>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/sound/synth/Effects.h"
#include "engine/sound/synth/EngineVoice.h"
#include "engine/sound/synth/Voice.h"
#include "engine/sound/synth/Wav.h"

// A sound is made in three steps. Its text is read into a patch. A PatchPlayer plays the patch. What it has played is
// brought to the right loudness, and trimmed. A frame is one value of the sound for each ear; `Rate` of them make a
// second.
namespace engine::synth {
namespace {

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
    // "Like" names a shared text that this one starts from. That may start from a further one, and so on.
    std::set<std::string> known;
    std::string next = json["Like"].AsString();
    while (!next.empty()) {
        const bool isNew = known.insert(next).second;
        if (!isNew) break;  // texts that start from each other would go on for ever
        const Json shared = Files::ReadJson(sounds / "shared" / (next + ".json"));
        json = Merged(shared, json);
        next = shared["Like"].AsString();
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

namespace {

constexpr double LongestTail = 6;  // seconds that a sound may ring after its last note

// Plays a patch: its tracks of music, each with a voice and notes. Each note of a track with `Presses` makes the tracks
// with `Duck` quieter for a moment. A drone is a track with one note, which sounds from the first frame to the last.
//
// A loop is played with a run-up, which is cut off in the end. So what still rings at the loop's end is heard at its
// start, too.
class PatchPlayer {
public:
    PatchPlayer(const Patch& patch, Problems* problems) : _patch(patch) {
        // 0 when the patch has neither a length nor sections.
        const double writtenSeconds = patch.Length > 0 ? patch.Length : SectionBeats(patch) * 60 / patch.Tempo;
        for (const Track& track : patch.Tracks) _notes.push_back(ReadTrack(patch, track, writtenSeconds, problems));
        const double seconds = writtenSeconds > 0 ? writtenSeconds : EndOfLastNote() + LongestTail;
        constexpr std::int64_t Shortest = Rate / 100;
        _span.Loop = patch.Loop;
        _span.Length = std::max(Shortest, static_cast<std::int64_t>(std::llround(seconds * Rate)));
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

    // Frames of the run-up before a loop of that length.
    static std::int64_t RunUpFor(std::int64_t length) {
        const auto enough = static_cast<std::int64_t>(LongestTail * Rate);
        // The run-up of a long loop is only its last part: a whole loop would double the work.
        if (length >= enough) return enough;
        // The run-up of a short loop is the whole loop, as many times over as it takes to be long enough.
        const std::int64_t loops = (enough + length - 1) / length;
        return loops * length;
    }

    // Calls `visit` with each frame at which the note begins. In a loop it also does so in the run-up.
    void ForEachStart(const Note& note, const auto& visit) {
        std::int64_t frame = _span.RunUp + std::llround(note.Start * Rate);
        visit(frame);
        if (!_span.Loop) return;
        for (frame -= _span.Length; frame >= 0; frame -= _span.Length) visit(frame);
    }

    // How strongly the tracks with `Duck` are made quieter at each frame of the sound: 0..1.
    std::vector<float> Pressure() {
        std::vector<float> pressure(_span.Frames());
        for (std::size_t i = 0; i < _patch.Tracks.size(); ++i) {
            if (!_patch.Tracks[i].Presses) continue;
            for (const Note& note : _notes[i]) ForEachStart(note, [&](std::int64_t frame) { Press(frame, pressure); });
        }
        return pressure;
    }

    // Adds the pressure of a note that begins at that frame. It rises quickly, and sinks for three quarters of a beat.
    void Press(std::int64_t frame, std::vector<float>& pressure) const {
        constexpr float FullAfter = 200;                        // frames
        const float length = 0.75f * 60 / _patch.Tempo * Rate;  // frames
        for (std::int64_t i = 0; i < static_cast<std::int64_t>(length); ++i) {
            const auto at = static_cast<std::size_t>(frame + i);
            if (at >= pressure.size()) return;
            const float t = static_cast<float>(i) / length;
            const float value = std::min(1.0f, static_cast<float>(i) / FullAfter) * (1 - t) * (1 - t);
            pressure[at] = std::max(pressure[at], value);
        }
    }

    Stereo PlayTrack(std::size_t index, const std::vector<float>& pressure) {
        const Track& track = _patch.Tracks[index];
        Stereo sound(_span.Frames());
        if (track.Drone)
            PlayDroneOf(track, _notes[index], sound);
        else
            for (const Note& note : _notes[index])
                ForEachStart(note, [&](std::int64_t frame) { PlayNote(track.Voice, note, frame, _span, sound); });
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

    // Plays the track's first note or, when it has none, the C of its octave.
    void PlayDroneOf(const Track& track, const std::vector<Note>& notes, Stereo& sound) const {
        const float pitchOfC = static_cast<float>(12 * (track.Octave + 1));
        constexpr std::uint32_t AnySeed = 5;
        const Note note = notes.empty() ? Note{.Pitch = pitchOfC, .From = pitchOfC, .Seed = AnySeed} : notes[0];
        PlayDrone(track.Voice, note, _span, sound);
    }

    const Patch& _patch;
    std::vector<std::vector<Note>> _notes;  // of each track
    Span _span;
};

void RemoveRumble(Stereo& sound, bool loop) {
    constexpr float DeepestTone = 28;  // hertz
    const FilterShape shape(DeepestTone, /*resonance=*/0);
    for (auto* side : {&sound.Left, &sound.Right}) {
        Filter filter;
        // A loop runs through the filter twice, and the second run is kept. So the loop's end fits its start.
        if (loop)
            for (float sample : *side) filter.Run(shape, sample);
        for (float& sample : *side) sample = filter.Run(shape, sample).High;
    }
}

// Root mean square of the loudest fifth of a second, without the deep part that ears hardly count.
float LoudnessOf(const Stereo& sound) {
    constexpr float DeepBelow = 150;                       // hertz
    constexpr std::size_t Window = Rate / 5, Block = 256;  // frames
    const FilterShape shape(DeepBelow, /*resonance=*/0);
    Filter left, right;
    // For the end of each block, the power of all frames from the start of the sound up to there. The power of a window
    // is the difference between the values at its two ends.
    std::vector<double> powers{0};
    double power = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        const float l = left.Run(shape, sound.Left[i]).High, r = right.Run(shape, sound.Right[i]).High;
        power += (l * l + r * r) / 2;
        const bool isEndOfBlock = i % Block == Block - 1;
        if (isEndOfBlock) powers.push_back(power);
    }
    powers.push_back(power);

    constexpr std::size_t BlocksInWindow = Window / Block;
    double loudest = 0;
    for (std::size_t end = 1; end < powers.size(); ++end) {
        const std::size_t start = end > BlocksInWindow ? end - BlocksInWindow : 0;
        loudest = std::max(loudest, powers[end] - powers[start]);
    }
    return static_cast<float>(std::sqrt(loudest / Window)) + 1e-6f;  // never 0: Make divides by it
}

// The highest gain that each frame may have, so that no peak is too loud. It sinks in a straight line before a peak.
std::vector<float> GainsForPeaks(const Stereo& sound, bool loop) {
    constexpr float Ceiling = 0.89f;
    constexpr std::int64_t Ahead = 64;  // frames before a peak, during which the gain sinks
    const auto size = static_cast<std::int64_t>(sound.Size());
    std::vector<float> gains(sound.Size(), 1);
    for (std::int64_t frame = 0; frame < size; ++frame) {
        const auto at = static_cast<std::size_t>(frame);
        const float peak = std::max(std::fabs(sound.Left[at]), std::fabs(sound.Right[at]));
        if (peak <= Ceiling) continue;
        const float gainAtPeak = Ceiling / peak;
        for (std::int64_t earlier = frame - Ahead; earlier <= frame; ++earlier) {
            if (earlier < 0 && !loop) continue;
            float& gain = gains[static_cast<std::size_t>((earlier + size) % size)];  // a loop's end leads to its start
            // 0 where the gain begins to sink, 1 at the peak.
            const float sunk = static_cast<float>(earlier - frame + Ahead) / Ahead;
            gain = std::min(gain, 1 + (gainAtPeak - 1) * sunk);
        }
    }
    return gains;
}

// Turns single peaks down. After a peak the gain slowly rises again.
void Limit(Stereo& sound, bool loop) {
    const std::vector<float> highest = GainsForPeaks(sound, loop);
    const float rise = 1 - std::exp(-1 / (0.06f * Rate));  // share of the way to 1 that the gain goes in each frame
    float gain = 1;
    const auto moveGain = [&](std::size_t frame) { gain = std::min(highest[frame], gain + (1 - gain) * rise); };
    // A loop begins with the gain that it has at its end.
    if (loop)
        for (std::size_t i = 0; i < sound.Size(); ++i) moveGain(i);
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        moveGain(i);
        sound.Left[i] *= gain;
        sound.Right[i] *= gain;
    }
}

// Cuts what nobody hears any more. The last moment fades out, so that the cut doesn't click.
void TrimEnd(Stereo& sound) {
    constexpr std::size_t Shortest = Rate / 50, LongestFade = Rate / 100;  // frames
    constexpr float Quietest = 0.0008f;
    std::size_t end = sound.Size();
    const auto isSilent = [&](std::size_t frame) {
        return std::max(std::fabs(sound.Left[frame]), std::fabs(sound.Right[frame])) < Quietest;
    };
    while (end > Shortest && isSilent(end - 1)) --end;
    sound.Left.resize(end);
    sound.Right.resize(end);
    const std::size_t fade = std::min(end, LongestFade);
    for (std::size_t i = 0; i < fade; ++i) {
        sound.Left[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
        sound.Right[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
}

}  // namespace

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
    const auto add = [&](float value) {
        made.Samples.push_back(static_cast<std::int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767)));
    };
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        if (made.Channels == 1) {
            add((sound.Left[i] + sound.Right[i]) / 2);
        } else {
            add(sound.Left[i]);
            add(sound.Right[i]);
        }
    }
    return made;
}

bool MakeFile(const Json& text, const std::string& name, const std::filesystem::path& wav) {
    Problems problems;
    const Sound sound = Make(ReadPatch(text, name), &problems);
    for (const std::string& problem : problems) LogWarning(name + ".json: " + problem);
    return WriteWav(sound, TextMark(text), wav);  // the mark tells later whether the text has changed
}

std::vector<float> LevelsOf(const Patch& patch) {
    std::vector<float> levels;
    for (const Stereo& sound : PatchPlayer(patch, nullptr).PlayApart())
        levels.push_back(20 * std::log10(LoudnessOf(sound)));
    return levels;
}

}  // namespace engine::synth
