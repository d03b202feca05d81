#include "engine/sound/synth/Effects.h"

#include <algorithm>

namespace engine::synth {
namespace {

void Mix(float& dry, float wet, float mix) { dry += (wet - dry) * mix; }

// A sample of 0.5 keeps its height; the more the sound is driven, the nearer the others come to it.
void Drive(const Effect& effect, Stereo& sound) {
    const float push = 1 + effect.Amount, level = 1 / Saturate(push * 0.5f) * 0.5f;
    for (auto* side : {&sound.Left, &sound.Right})
        for (float& sample : *side) Mix(sample, Saturate(sample * push) * level, effect.Mix);
}

void FilterAll(const Effect& effect, Stereo& sound) {
    const FilterShape shape(effect.Cutoff, effect.Resonance);
    const float lift = Decibels(effect.Amount) - 1;
    for (auto* side : {&sound.Left, &sound.Right}) {
        Filter filter;
        for (float& sample : *side) {
            const Filter::Out out = filter.Run(shape, sample);
            float wet = out.Low;
            if (effect.Kind == EffectKind::High) wet = out.High;
            if (effect.Kind == EffectKind::Band) wet = out.Band * shape.K;
            if (effect.Kind == EffectKind::Peak) wet = sample + out.Band * shape.K * lift;
            Mix(sample, wet, effect.Mix);
        }
    }
}

// Adds a copy that is some milliseconds late, now more, now less, and on each side at another time.
void Chorus(const Effect& effect, const Span& span, Stereo& sound) {
    const float depth = effect.Time * 0.001f * Rate, middle = 0.009f * Rate + depth;
    DelayLine left(middle + 2 * depth), right(middle + 2 * depth);
    const double rate = span.Fit(effect.Rate) / Rate;  // turns per frame; a loop holds whole turns
    double turns = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i, turns += rate) {
        const auto phase = static_cast<float>(turns - std::floor(turns));
        left.Write(sound.Left[i]);
        right.Write(sound.Right[i]);
        Mix(sound.Left[i], left.Read(middle + depth * SineOfTurns(phase)), effect.Mix);
        Mix(sound.Right[i], right.Read(middle + depth * SineOfTurns(phase + 0.25f)), effect.Mix);
    }
}

// Echoes that change sides.
void Delay(const Effect& effect, float tempo, Stereo& sound) {
    const float frames = std::max(2.0f, effect.Time * 60 / tempo * Rate);
    DelayLine left(frames), right(frames);
    const FilterShape damping(effect.Cutoff, 0), lowCut(180, 0);
    Filter dampLeft, dampRight, cutLeft, cutRight;
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        const float backLeft = left.Read(frames), backRight = right.Read(frames);
        const float in = (sound.Left[i] + sound.Right[i]) * 0.5f;
        left.Write(cutLeft.Run(lowCut, dampLeft.Run(damping, in + backRight * effect.Feedback).Low).High);
        right.Write(cutRight.Run(lowCut, dampRight.Run(damping, backLeft).Low).High);
        sound.Left[i] += backLeft * effect.Mix;
        sound.Right[i] += backRight * effect.Mix;
    }
}

// Eight delay lines that feed each other.
void Reverb(const Effect& effect, const Span& span, Stereo& sound) {
    constexpr int Lines = 8;
    // In frames. No two have a common divisor, so that their echoes don't fall together.
    constexpr float lengths[Lines] = {1423, 1637, 1877, 2137, 2399, 2719, 3089, 3517};
    std::vector<DelayLine> lines;
    float keep[Lines], damped[Lines] = {};
    for (int i = 0; i < Lines; ++i) {
        lines.emplace_back(lengths[i] + 16);
        // What is left after one way through the line: a thousandth after the effect's whole time.
        keep[i] = std::pow(0.001f, lengths[i] / Rate / std::max(0.05f, effect.Time));
    }
    const float follows = 1 - std::exp(-6.2832f * effect.Cutoff / Rate);  // share of a change that the damping lets by
    // The echoes begin a moment after the sound.
    DelayLine before(0.02f * Rate);
    const FilterShape lowCut(140, 0);
    Filter cutLeft, cutRight;
    const double rate = span.Fit(0.5) / Rate;
    double turns = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i, turns += rate) {
        float out[Lines], sum = 0;
        // The lines get a little longer and shorter all the time, so that no tone of their own is heard.
        const float sway = SineOfTurns(static_cast<float>(turns - std::floor(turns)));
        for (int line = 0; line < Lines; ++line) {
            const float value = lines[static_cast<std::size_t>(line)].Read(lengths[line] + (line % 2 ? 6 : -6) * sway);
            damped[line] += (value - damped[line]) * follows;
            out[line] = damped[line] * keep[line];
            sum += out[line];
        }
        before.Write((sound.Left[i] + sound.Right[i]) * 0.5f);
        const float in = before.Read(0.018f * Rate);
        // This exchange between the lines neither adds to the sound nor takes from it.
        for (int line = 0; line < Lines; ++line)
            lines[static_cast<std::size_t>(line)].Write(out[line] - sum * (2.0f / Lines) + (line % 2 ? in : -in));
        const float left = out[0] - out[2] + out[4] - out[6], right = out[1] - out[3] + out[5] - out[7];
        sound.Left[i] += cutLeft.Run(lowCut, left).High * effect.Mix * 0.5f;
        sound.Right[i] += cutRight.Run(lowCut, right).High * effect.Mix * 0.5f;
    }
}

// Turns down what is louder than the threshold; an Amount of 1 brings it down to the threshold.
void Compress(const Effect& effect, Stereo& sound) {
    // Shares of a change that the measured level follows in each frame.
    const float rise = 1 - std::exp(-1 / (0.006f * Rate)), fall = 1 - std::exp(-1 / (0.14f * Rate));
    const float threshold = 0.1f;
    float level = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        const float now = std::max(std::fabs(sound.Left[i]), std::fabs(sound.Right[i]));
        level += (now - level) * (now > level ? rise : fall);
        const float gain = level > threshold ? std::pow(threshold / level, effect.Amount) : 1;
        sound.Left[i] *= 1 + (gain - 1) * effect.Mix;
        sound.Right[i] *= 1 + (gain - 1) * effect.Mix;
    }
}

// The ringing of a body that the sound strikes; high modes die sooner.
void Modes(const Effect& effect, Stereo& sound) {
    for (auto* side : {&sound.Left, &sound.Right}) {
        std::vector<float> wet(side->size());
        for (std::size_t mode = 0; mode < effect.Frequencies.size(); ++mode) {
            const float hertz = effect.Frequencies[mode] * (side == &sound.Left ? 1 : 1.003f);  // sounds wider
            const float decay = effect.Time * std::sqrt(effect.Frequencies[0] / hertz);
            // After `decay` seconds a thousandth of the ringing is left.
            const float radius = std::exp(-6.9f / (decay * Rate)), angle = 6.2831853f * hertz / Rate;
            const float b1 = 2 * radius * std::cos(angle), b2 = -radius * radius;
            const float gain = (1 - radius) * std::sin(angle) * 14;
            float y1 = 0, y2 = 0;  // the last two values: the next one of a sine that dies away follows from them
            for (std::size_t i = 0; i < side->size(); ++i) {
                const float y = (*side)[i] * gain + b1 * y1 + b2 * y2;
                y2 = y1;
                y1 = y;
                wet[i] += y;
            }
        }
        for (std::size_t i = 0; i < side->size(); ++i) Mix((*side)[i], wet[i], effect.Mix);
    }
}

}  // namespace

void Apply(const Effect& effect, float tempo, const Span& span, Stereo& sound) {
    switch (effect.Kind) {
        case EffectKind::Drive:
            return Drive(effect, sound);
        case EffectKind::Chorus:
            return Chorus(effect, span, sound);
        case EffectKind::Delay:
            return Delay(effect, tempo, sound);
        case EffectKind::Reverb:
            return Reverb(effect, span, sound);
        case EffectKind::Compress:
            return Compress(effect, sound);
        case EffectKind::Modes:
            return Modes(effect, sound);
        default:
            return FilterAll(effect, sound);
    }
}

}  // namespace engine::synth
