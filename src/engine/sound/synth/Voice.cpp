#include "engine/sound/synth/Voice.h"

#include <algorithm>

namespace engine::synth {
namespace {

// Frames in a block. Slow values are worked out once for each block, and change evenly within it.
constexpr int Block = 16;
constexpr float BlockSeconds = static_cast<float>(Block) / Rate;

// Rises from 0 to 1 as a capacitor charges, while t goes from 0 to 1.
float Bent(float t) {
    static const float end = 1 - std::exp(-4.5f);
    return t >= 1 ? 1 : (1 - std::exp(-4.5f * t)) / end;
}

// The level `time` seconds after the start of a note that is held for `hold` seconds.
float LevelAt(const Envelope& shape, float time, float hold) {
    const auto held = [&shape](float t) {
        if (t < shape.Attack) return t / shape.Attack;
        const float decayed = shape.Decay > 0 ? Bent((t - shape.Attack) / shape.Decay) : 1;
        return 1 + (shape.Sustain - 1) * decayed;
    };
    if (time <= hold) return held(time);
    return shape.Release > 0 ? held(hold) * (1 - Bent((time - hold) / shape.Release)) : 0;
}

float Hertz(float pitch) { return 440 * std::exp2((pitch - 69) / 12); }

// Rounds the corner that a wave jumps at, so that it doesn't alias.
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
            return Saw(phase, step) - Saw(other >= 1 ? other - 1 : other, step) + 1 - 2 * width;
        }
        default:
            return 0;
    }
}

// One of the strands that sound together for an oscillator of the patch: see Oscillator::Unison.
struct Strand {
    float Phase = 0;
    float Cents = 0;
    float Step = 0;  // turns in a frame
    float Left = 1, Right = 1;
};

struct RunningOscillator {
    const Oscillator* Of;
    std::vector<Strand> Strands;
    float Level = 0, LevelStep = 0;
    std::uint32_t Seed = 0;
};

struct RunningFilter {
    const VoiceFilter* Of;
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

class NotePlayer {
public:
    NotePlayer(const Voice& voice, const Note& note, const Span& span, bool drone)
        : _voice(voice), _note(note), _span(span), _drone(drone) {
        std::uint32_t seed = note.Seed * 31;
        for (const Oscillator& oscillator : voice.Oscillators) {
            seed += 7;
            RunningOscillator running{&oscillator, {}, 0, 0, seed};
            const int count = std::max(1, oscillator.Unison);
            for (int i = 0; i < count; ++i) {
                Strand strand;
                const float side = count == 1 ? 0 : 2 * static_cast<float>(i) / static_cast<float>(count - 1) - 1;
                strand.Cents = side * oscillator.Detune / 2;
                strand.Phase = count == 1 ? 0 : 0.5f + 0.5f * NoiseAt(seed, static_cast<std::uint32_t>(i));
                // Neighbours go to opposite sides.
                const float pan = side * voice.Width * (i % 2 ? -1.0f : 1.0f);
                const float share = 1 / std::sqrt(static_cast<float>(count));
                strand.Left = share * std::sqrt(1 - pan);
                strand.Right = share * std::sqrt(1 + pan);
                running.Strands.push_back(strand);
            }
            _oscillators.push_back(std::move(running));
        }
        for (const VoiceFilter& filter : voice.Filters) _filters.push_back({&filter, {}, {}, {}});
    }

    void Play(std::int64_t frame, Stereo& out) {
        const float hold = _drone ? 1e9f : _note.Hold;  // seconds; a drone is held as long as the sound lasts
        const float end = hold + _voice.Shape.Release;
        float amplitude = _drone ? 1 : 0;  // a drone's sudden start lies in the run-up, which isn't heard
        for (float time = 0; time < end && frame < static_cast<std::int64_t>(out.Size()); time += BlockSeconds) {
            const float level = _drone ? 1 : LevelAt(_voice.Shape, time + BlockSeconds, hold);
            Prepare(time, hold, frame);
            const float wave = SineOfTurns(_wobbleTurns);  // tremolo has its full depth at once, unlike vibrato
            const float tremolo = 1 - _voice.Wobble.Tremolo * (0.5f + 0.5f * wave);
            const float target = level * tremolo * _note.Velocity;
            const float step = (target - amplitude) / Block;
            for (int i = 0; i < Block; ++i, ++frame) {
                amplitude += step;
                float left = 0, right = 0;
                AddFrame(frame, left, right);
                if (frame < 0 || frame >= static_cast<std::int64_t>(out.Size())) continue;  // beyond the sound's ends
                out.Left[static_cast<std::size_t>(frame)] += left * amplitude;
                out.Right[static_cast<std::size_t>(frame)] += right * amplitude;
            }
        }
    }

private:
    // Works out the slow values of the next block.
    void Prepare(float time, float hold, std::int64_t frame) {
        const Wobble& wobble = _voice.Wobble;
        // All notes share one wobble, so that a slow one carries through a whole piece. Fit changes its rate a little,
        // so that it goes on evenly where a loop begins anew.
        const double turns = _span.Fit(wobble.Rate) * static_cast<double>(frame) / Rate;
        _wobbleTurns = static_cast<float>(turns - std::floor(turns));
        const float depth = wobble.Delay > 0 && !_drone ? std::min(1.0f, time / wobble.Delay) : 1;
        const float wave = SineOfTurns(_wobbleTurns) * depth;

        float pitch = _note.Pitch + wave * wobble.Vibrato / 100;
        if (_note.From != _note.Pitch) pitch += (_note.From - _note.Pitch) * std::exp(-3 * time / _voice.Glide);
        if (_voice.Bend != 0 && !_drone) pitch += _voice.Bend * std::exp(-3 * time / _voice.BendTime);

        for (RunningOscillator& running : _oscillators) {
            const Oscillator& of = *running.Of;
            const float base = of.Hertz > 0 ? of.Hertz : Hertz(pitch + of.Semitones) * of.Ratio;
            for (Strand& strand : running.Strands) {
                double hertz = base * std::exp2(strand.Cents / 1200);
                if (_drone && wobble.Vibrato == 0) hertz = _span.Fit(hertz);
                // No wave can turn more than half round in a frame.
                strand.Step = std::min(0.45f, static_cast<float>(hertz / Rate));
            }
            const float level = of.Level * (of.Shape ? LevelAt(*of.Shape, time + BlockSeconds, hold) : 1);
            if (time == 0 && !of.Shape) running.Level = level;  // without a shape, it doesn't rise from 0
            running.LevelStep = (level - running.Level) / Block;
        }
        for (RunningFilter& running : _filters) {
            const VoiceFilter& of = *running.Of;
            float octaves = of.Tracking * (_note.Pitch - 60) / 12 + wave * wobble.Wah;
            if (of.Sweep != 0 && !_drone) octaves += of.Sweep * LevelAt(of.Shape, time, hold);
            running.Shape = FilterShape(of.Cutoff * std::exp2(octaves), of.Resonance);
        }
    }

    // Adds the next frame of all oscillators, and filters it.
    void AddFrame(std::int64_t frame, float& left, float& right) {
        float push = 0;  // what the oscillator before gave
        for (RunningOscillator& running : _oscillators) {
            const Oscillator& of = *running.Of;
            running.Level += running.LevelStep;
            const float shift = push * of.Modulation;
            push = 0;
            if (of.Wave == Wave::Noise) {
                // A drone's noise comes round with the loop.
                const std::int64_t index = _drone ? frame % _span.Length : _played;
                const float value = NoiseAt(running.Seed, static_cast<std::uint32_t>(index)) * running.Level;
                const float other = NoiseAt(running.Seed + 3, static_cast<std::uint32_t>(index)) * running.Level;
                left += value;
                right += value + (other - value) * _voice.Width;
                push = value;
                continue;
            }
            for (Strand& strand : running.Strands) {
                float phase = strand.Phase + shift;
                if (shift != 0) phase -= std::floor(phase);
                const float value = WaveAt(of.Wave, phase, strand.Step, of.Width) * running.Level;
                strand.Phase += strand.Step;
                if (strand.Phase >= 1) strand.Phase -= 1;
                left += value * strand.Left;
                right += value * strand.Right;
                push += value;
            }
        }
        ++_played;
        if (_voice.Drive > 0) {
            left = Saturate(left * (1 + _voice.Drive));
            right = Saturate(right * (1 + _voice.Drive));
        }
        for (RunningFilter& running : _filters) {
            left = Pick(running.Of->Kind, running.Left.Run(running.Shape, left), left);
            right = Pick(running.Of->Kind, running.Right.Run(running.Shape, right), right);
        }
    }

    const Voice& _voice;
    const Note& _note;
    const Span& _span;
    bool _drone;
    std::vector<RunningOscillator> _oscillators;
    std::vector<RunningFilter> _filters;
    float _wobbleTurns = 0;
    std::int64_t _played = 0;  // frames
};

}  // namespace

void PlayNote(const Voice& voice, const Note& note, std::int64_t frame, const Span& span, Stereo& out) {
    constexpr bool isDrone = false;
    NotePlayer(voice, note, span, isDrone).Play(frame, out);
}

void PlayDrone(const Voice& voice, const Note& note, const Span& span, Stereo& out) {
    constexpr bool isDrone = true;
    NotePlayer(voice, note, span, isDrone).Play(0, out);
}

}  // namespace engine::synth
