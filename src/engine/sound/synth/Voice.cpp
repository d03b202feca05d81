#include "engine/sound/synth/Voice.h"

#include <algorithm>

namespace engine::synth {
namespace {

// A block is a few frames of sound. Values that change slowly are worked out once for each block. Within the block they
// go evenly to the next value.
constexpr int Block = 16;  // frames
constexpr float BlockSeconds = static_cast<float>(Block) / Rate;

// Rises from 0 to 1 while t goes from 0 to 1: fast at first, then ever more slowly, as a capacitor charges.
float FastThenSlow(float t) {
    static const float end = 1 - std::exp(-4.5f);
    return t >= 1 ? 1 : (1 - std::exp(-4.5f * t)) / end;
}

// The level `time` seconds after the start of a note that is held for `hold` seconds. When the note isn't held any
// more, it fades from the level that it has then.
float LevelAt(const Envelope& shape, float time, float hold) {
    const auto levelWhileHeld = [&shape](float t) {
        if (t < shape.Attack) return t / shape.Attack;
        const float decayed = shape.Decay > 0 ? FastThenSlow((t - shape.Attack) / shape.Decay) : 1;
        return 1 + (shape.Sustain - 1) * decayed;
    };
    if (time <= hold) return levelWhileHeld(time);
    return shape.Release > 0 ? levelWhileHeld(hold) * (1 - FastThenSlow((time - hold) / shape.Release)) : 0;
}

float Hertz(float pitch) { return 440 * std::exp2((pitch - 69) / 12); }

// A wave repeats itself with each turn. `phase` is the place in the turn, from 0 to 1, and `step` is how far the phase
// goes in a frame.

// Subtracted from a saw, this rounds the jump between two turns. A sharp jump would add tones that don't belong to the
// note.
float Corner(float phase, float step) {
    if (phase < step) {
        const float t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        const float t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

float Saw(float phase, float step) { return 2 * phase - 1 - Corner(phase, step); }

float WaveAt(Wave wave, float phase, float step, float width) {
    switch (wave) {
        case Wave::Sine:
            return SineOfTurns(phase);
        case Wave::Triangle:
            return 1 - 4 * std::fabs(phase - 0.5f);
        case Wave::Saw:
            return Saw(phase, step);
        case Wave::Pulse: {  // the difference between two saws, one of them shifted by the width
            const float other = phase + width;
            return Saw(phase, step) - Saw(other >= 1 ? other - 1 : other, step) + 2 * width - 1;
        }
        default:
            return 0;
    }
}

// An oscillator may sound like several that play together: each of them is a strand, a little out of tune with the
// others, and nearer to one ear.
struct Strand {
    float Phase = 0;            // its place in the turn, 0..1
    float Step = 0;             // turns in a frame
    float Cents = 0;            // above the oscillator's pitch
    float Left = 1, Right = 1;  // its level for each ear
};

// `width` is how far the strands spread to both sides, 0..1.
std::vector<Strand> MakeStrands(const Oscillator& settings, float width, std::uint32_t seed) {
    const int count = settings.Unison;
    if (count <= 1) return {Strand()};
    std::vector<Strand> strands;
    for (int i = 0; i < count; ++i) {
        const float place = 2 * static_cast<float>(i) / static_cast<float>(count - 1) - 1;  // from -1 to 1
        const float pan = place * width * (i % 2 ? -1.0f : 1.0f);  // neighbours go to opposite sides
        const float share = 1 / std::sqrt(static_cast<float>(count));
        Strand strand;
        strand.Phase = 0.5f + 0.5f * NoiseAt(seed, static_cast<std::uint32_t>(i));
        strand.Cents = place * settings.Detune / 2;
        strand.Left = share * std::sqrt(1 - pan);
        strand.Right = share * std::sqrt(1 + pan);
        strands.push_back(strand);
    }
    return strands;
}

struct RunningOscillator {
    const Oscillator* Settings;
    std::uint32_t Seed;  // of its noise
    std::vector<Strand> Strands;
    float Level = 0;
    float LevelStep = 0;  // by which the level changes in each frame of the block
};

struct RunningFilter {
    const VoiceFilter* Settings;
    FilterShape Shape;
    Filter Left, Right;
};

float Pick(FilterKind kind, const Filter::Out& out, float in) {
    switch (kind) {
        case FilterKind::Low:
            return out.Low;
        case FilterKind::Band:
            return out.Band;
        case FilterKind::High:
            return out.High;
        default:  // Peak
            return in + out.Band;
    }
}

// Plays one note. A drone is a note that sounds through a whole loop, and goes on without a break where the loop begins
// anew. Other notes rise at their start, bend their pitch and open their filters: a drone doesn't.
class NotePlayer {
public:
    NotePlayer(const Voice& voice, const Note& note, const Span& span, bool isDrone)
        : _voice(voice), _note(note), _span(span), _isDrone(isDrone) {
        std::uint32_t seed = note.Seed * 31;
        for (const Oscillator& oscillator : voice.Oscillators) {
            seed += 7;
            _oscillators.push_back({&oscillator, seed, MakeStrands(oscillator, voice.Width, seed)});
        }
        for (const VoiceFilter& filter : voice.Filters) _filters.push_back({&filter, {}, {}, {}});
    }

    // Adds the note to `out`. The note begins at `frame`.
    void Play(std::int64_t frame, Stereo& out) {
        constexpr float Endless = 1e9f;  // seconds
        const auto size = static_cast<std::int64_t>(out.Size());
        const float hold = _isDrone ? Endless : _note.Hold;
        const float end = hold + _voice.Shape.Release;
        // A drone begins at its full level, which makes a click. The click is cut off later: the first seconds of `out`
        // are only a run-up to the loop.
        float amplitude = _isDrone ? 1 : 0;
        for (float time = 0; time < end && frame < size; time += BlockSeconds) {
            const float wobble = WobbleAt(frame);
            // Vibrato and wah grow slowly, but the tremolo has its full depth at once.
            const float grown = wobble * WobbleDepth(time);
            PrepareOscillators(time, hold, grown);
            PrepareFilters(time, hold, grown);
            const float endOfBlock = time + BlockSeconds;
            const float level = _isDrone ? 1 : LevelAt(_voice.Shape, endOfBlock, hold);
            const float tremolo = 1 - _voice.Wobble.Tremolo * (0.5f + 0.5f * wobble);
            const float amplitudeAtEnd = level * tremolo * _note.Velocity;
            const float step = (amplitudeAtEnd - amplitude) / Block;
            for (int i = 0; i < Block; ++i, ++frame) {
                amplitude += step;
                float left = 0, right = 0;
                MakeFrame(frame, left, right);
                // A note begins before the sound does when its track's Scatter has a `From` below 0.
                const bool isInside = frame >= 0 && frame < size;
                if (!isInside) continue;
                out.Left[static_cast<std::size_t>(frame)] += left * amplitude;
                out.Right[static_cast<std::size_t>(frame)] += right * amplitude;
            }
        }
    }

private:
    // The wobble is a slow sine, from -1 to 1. All notes share one, so that it carries through a whole piece. Fit
    // changes its rate a little, so that it goes on evenly where a loop begins anew.
    float WobbleAt(std::int64_t frame) const {
        const double turns = _span.Fit(_voice.Wobble.Rate) * static_cast<double>(frame) / Rate;
        return SineOfTurns(static_cast<float>(turns - std::floor(turns)));
    }

    // How far vibrato and wah have grown since the note began, 0..1.
    float WobbleDepth(float time) const {
        const float delay = _voice.Wobble.Delay;
        return delay > 0 && !_isDrone ? std::min(1.0f, time / delay) : 1;
    }

    float PitchAt(float time, float wobble) const {
        float pitch = _note.Pitch + wobble * _voice.Wobble.Vibrato / 100;
        if (_note.From != _note.Pitch) pitch += (_note.From - _note.Pitch) * std::exp(-3 * time / _voice.Glide);
        if (_voice.Bend != 0 && !_isDrone) pitch += _voice.Bend * std::exp(-3 * time / _voice.BendTime);
        return pitch;
    }

    // Works out the pitch and level of each oscillator for the next block.
    void PrepareOscillators(float time, float hold, float wobble) {
        const float pitch = PitchAt(time, wobble), endOfBlock = time + BlockSeconds;
        // The pitch of a drone without vibrato is changed a little, so that whole waves fit into the loop.
        const bool isSteady = _isDrone && _voice.Wobble.Vibrato == 0;
        for (RunningOscillator& running : _oscillators) {
            const Oscillator& settings = *running.Settings;
            const float base = settings.Hertz > 0 ? settings.Hertz : Hertz(pitch + settings.Semitones) * settings.Ratio;
            for (Strand& strand : running.Strands) {
                double hertz = base * std::exp2(strand.Cents / 1200);
                if (isSteady) hertz = _span.Fit(hertz);
                // No wave can turn more than half round in a frame.
                strand.Step = std::min(0.45f, static_cast<float>(hertz / Rate));
            }
            const float level = settings.Level * (settings.Shape ? LevelAt(*settings.Shape, endOfBlock, hold) : 1);
            if (time == 0 && !settings.Shape) running.Level = level;  // without a shape, the level is full at once
            running.LevelStep = (level - running.Level) / Block;
        }
    }

    void PrepareFilters(float time, float hold, float wobble) {
        for (RunningFilter& running : _filters) {
            const VoiceFilter& settings = *running.Settings;
            float octaves = settings.Tracking * (_note.Pitch - 60) / 12 + wobble * _voice.Wobble.Wah;
            if (settings.Sweep != 0 && !_isDrone) octaves += settings.Sweep * LevelAt(settings.Shape, time, hold);
            running.Shape = FilterShape(settings.Cutoff * std::exp2(octaves), settings.Resonance);
        }
    }

    // Sums up all oscillators for the next frame, and filters the sum.
    void MakeFrame(std::int64_t frame, float& left, float& right) {
        // An oscillator with a Modulation has its phase shifted by the value of the oscillator before it.
        float previous = 0;
        for (RunningOscillator& running : _oscillators) {
            running.Level += running.LevelStep;
            const bool isNoise = running.Settings->Wave == Wave::Noise;
            previous = isNoise ? AddNoise(running, frame, left, right)
                               : AddStrands(running, previous * running.Settings->Modulation, left, right);
        }
        ++_played;
        if (_voice.Drive > 0) {
            left = Saturate(left * (1 + _voice.Drive));
            right = Saturate(right * (1 + _voice.Drive));
        }
        for (RunningFilter& running : _filters) {
            left = Pick(running.Settings->Kind, running.Left.Run(running.Shape, left), left);
            right = Pick(running.Settings->Kind, running.Right.Run(running.Shape, right), right);
        }
    }

    float AddNoise(const RunningOscillator& running, std::int64_t frame, float& left, float& right) const {
        // A drone's noise comes round with the loop.
        const auto index = static_cast<std::uint32_t>(_isDrone ? frame % _span.Length : _played);
        const float value = NoiseAt(running.Seed, index) * running.Level;
        const float other = NoiseAt(running.Seed + 3, index) * running.Level;
        left += value;
        right += value + (other - value) * _voice.Width;
        return value;
    }

    // `shift` is added to the phase of each strand, in turns.
    static float AddStrands(RunningOscillator& running, float shift, float& left, float& right) {
        const Oscillator& settings = *running.Settings;
        float sum = 0;
        for (Strand& strand : running.Strands) {
            float phase = strand.Phase + shift;
            if (shift != 0) phase -= std::floor(phase);
            const float value = WaveAt(settings.Wave, phase, strand.Step, settings.Width) * running.Level;
            strand.Phase += strand.Step;
            if (strand.Phase >= 1) strand.Phase -= 1;
            left += value * strand.Left;
            right += value * strand.Right;
            sum += value;
        }
        return sum;
    }

    const Voice& _voice;
    const Note& _note;
    const Span& _span;
    const bool _isDrone;
    std::vector<RunningOscillator> _oscillators;
    std::vector<RunningFilter> _filters;
    std::int64_t _played = 0;  // frames of this note
};

}  // namespace

void PlayNote(const Voice& voice, const Note& note, std::int64_t frame, const Span& span, Stereo& out) {
    NotePlayer(voice, note, span, /*isDrone=*/false).Play(frame, out);
}

void PlayDrone(const Voice& voice, const Note& note, const Span& span, Stereo& out) {
    NotePlayer(voice, note, span, /*isDrone=*/true).Play(0, out);
}

}  // namespace engine::synth
