#include "engine/sound/synth/Effects.h"

#include <algorithm>

// A sound has Rate frames in a second, and a frame has a sample for the left side and one for the right. Each function
// below sends a whole sound through one effect. What comes out is called wet, and the sound as it was, dry. The
// effect's Mix tells how much of the wet sound is heard: in place of the dry one, or, for echoes, beside it.
namespace engine::synth {
namespace {

void Mix(float& dry, float wet, float mix) { dry += (wet - dry) * mix; }

// Makes quiet samples louder and loud ones quieter. Samples of 0.5 and -0.5 stay as they are. The higher the effect's
// Amount, the nearer all other samples come to these two values.
void Drive(const Effect& effect, Stereo& sound) {
    const float push = 1 + effect.Amount;
    const float level = 1 / Saturate(push * 0.5f) * 0.5f;  // brings a pushed sample of 0.5 back to 0.5
    for (auto* side : {&sound.Left, &sound.Right})
        for (float& sample : *side) Mix(sample, Saturate(sample * push) * level, effect.Mix);
}

// Low, High and Band keep only what lies below, above or around the cutoff. Peak raises what lies around it.
void FilterAll(const Effect& effect, Stereo& sound) {
    const FilterShape shape(effect.Cutoff, effect.Resonance);
    const float lift = Decibels(effect.Amount) - 1;  // only for Peak
    for (auto* side : {&sound.Left, &sound.Right}) {
        Filter filter;
        for (float& sample : *side) {
            const Filter::Out out = filter.Run(shape, sample);
            // Just at the cutoff, Band is 1 / K times as high as the sound: K makes up for that.
            float wet = out.Low;
            if (effect.Kind == EffectKind::High) wet = out.High;
            if (effect.Kind == EffectKind::Band) wet = out.Band * shape.K;
            if (effect.Kind == EffectKind::Peak) wet = sample + out.Band * shape.K * lift;
            Mix(sample, wet, effect.Mix);
        }
    }
}

// Mixes in a copy that is some milliseconds late. Its lateness sways all the time, and differs between the sides.
void Chorus(const Effect& effect, const Span& span, Stereo& sound) {
    // The copy is `middle` frames late, and up to `depth` frames more or less.
    const float depth = effect.Time * 0.001f * Rate, middle = 0.009f * Rate + depth;
    DelayLine left(middle + 2 * depth), right(middle + 2 * depth);
    // Sways per frame. When the sound is a loop, Fit changes the rate a little, so that the loop ends with a whole
    // sway.
    const double rate = span.Fit(effect.Rate) / Rate;
    double turns = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i, turns += rate) {
        const auto phase = static_cast<float>(turns - std::floor(turns));
        left.Write(sound.Left[i]);
        right.Write(sound.Right[i]);
        Mix(sound.Left[i], left.Read(middle + depth * SineOfTurns(phase)), effect.Mix);
        Mix(sound.Right[i], right.Read(middle + depth * SineOfTurns(phase + 0.25f)), effect.Mix);
    }
}

// Adds echoes: first on the left, then on the right, then fainter on the left again, and so on.
void Delay(const Effect& effect, float tempo, Stereo& sound) {
    // From one echo to the next. `effect.Time` is in beats, and `tempo` in beats a minute.
    const float frames = std::max(2.0f, effect.Time * 60 / tempo * Rate);
    DelayLine left(frames), right(frames);
    // Each echo loses more of its highest and lowest tones.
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

// Adds the echoes of a room. They run round in eight delay lines, which feed each other.
void Reverb(const Effect& effect, const Span& span, Stereo& sound) {
    constexpr int Lines = 8;
    // In frames. No two have a common divisor, so that their echoes don't fall together.
    constexpr float lengths[Lines] = {1423, 1637, 1877, 2137, 2399, 2719, 3089, 3517};
    std::vector<DelayLine> lines;
    // The share of an echo that is left after one way through each line. After `effect.Time` seconds, a thousandth of
    // the echo is left.
    float keep[Lines];
    for (int i = 0; i < Lines; ++i) {
        lines.emplace_back(lengths[i] + 16);  // the lengths sway by less than these 16 frames
        keep[i] = std::pow(0.001f, lengths[i] / Rate / std::max(0.05f, effect.Time));
    }
    // High tones die sooner than low ones. For this, `damped` slowly follows what comes out of each line. In each frame
    // it comes nearer by this share of the difference.
    const float follows = 1 - std::exp(-6.2832f * effect.Cutoff / Rate);
    float damped[Lines] = {};
    constexpr float Late = 0.018f * Rate;  // frames from the sound to the beginning of its echoes
    DelayLine lateSound(0.02f * Rate);
    const FilterShape lowCut(140, 0);
    Filter cutLeft, cutRight;
    // The lengths of the lines sway a little all the time, so that no tone of the lines themselves is heard. `rate` is
    // in sways per frame. When the sound is a loop, Fit changes the rate a little, so that the loop ends with a whole
    // sway.
    const double rate = span.Fit(0.5) / Rate;
    double turns = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i, turns += rate) {
        float out[Lines], sum = 0;
        const float sway = SineOfTurns(static_cast<float>(turns - std::floor(turns)));
        for (int line = 0; line < Lines; ++line) {
            const float value = lines[static_cast<std::size_t>(line)].Read(lengths[line] + (line % 2 ? 6 : -6) * sway);
            damped[line] += (value - damped[line]) * follows;
            out[line] = damped[line] * keep[line];
            sum += out[line];
        }
        lateSound.Write((sound.Left[i] + sound.Right[i]) * 0.5f);
        const float in = lateSound.Read(Late);
        // Each line gets back what has come out of it, less a share of the sum of all lines. So the lines feed each
        // other, and together they stay as loud as they were. The new sound `in` is added to that.
        for (int line = 0; line < Lines; ++line)
            lines[static_cast<std::size_t>(line)].Write(out[line] - sum * (2.0f / Lines) + (line % 2 ? in : -in));
        const float left = out[0] - out[2] + out[4] - out[6], right = out[1] - out[3] + out[5] - out[7];
        sound.Left[i] += cutLeft.Run(lowCut, left).High * effect.Mix * 0.5f;
        sound.Right[i] += cutRight.Run(lowCut, right).High * effect.Mix * 0.5f;
    }
}

// Turns down what is louder than a threshold. An Amount of 1 brings it down to the threshold, a smaller one less far.
void Compress(const Effect& effect, Stereo& sound) {
    const float threshold = 0.1f;
    // `level` slowly follows how loud the sound is. In each frame it comes nearer by a share of the difference: by
    // `rise` when the sound is louder than `level`, and by `fall` when it is quieter.
    const float rise = 1 - std::exp(-1 / (0.006f * Rate)), fall = 1 - std::exp(-1 / (0.14f * Rate));
    float level = 0;
    for (std::size_t i = 0; i < sound.Size(); ++i) {
        const float now = std::max(std::fabs(sound.Left[i]), std::fabs(sound.Right[i]));
        level += (now - level) * (now > level ? rise : fall);
        const float gain = level > threshold ? std::pow(threshold / level, effect.Amount) : 1;
        sound.Left[i] *= 1 + (gain - 1) * effect.Mix;
        sound.Right[i] *= 1 + (gain - 1) * effect.Mix;
    }
}

// Lets a body ring, as if the sound struck it. Its modes are the tones in which it rings; high ones die sooner.
void Modes(const Effect& effect, Stereo& sound) {
    for (auto* side : {&sound.Left, &sound.Right}) {
        std::vector<float> wet(side->size());
        for (std::size_t mode = 0; mode < effect.Frequencies.size(); ++mode) {
            const float hertz = effect.Frequencies[mode] * (side == &sound.Left ? 1 : 1.003f);  // sounds wider
            const float decay = effect.Time * std::sqrt(effect.Frequencies[0] / hertz);         // seconds
            constexpr float LogOfThousandth = -6.9f;  // a thousandth of the ringing is left after `decay`
            const float keep = std::exp(LogOfThousandth / (decay * Rate));  // share that is left after a frame
            const float turn = 6.2831853f * hertz / Rate;                   // radians in a frame
            // A sine that dies away needs no sine for each frame: its next value follows from the last two.
            const float byLast = 2 * keep * std::cos(turn), byOneBefore = -keep * keep;
            // A lasting tone at the mode's pitch becomes `Gain` times as strong. Without `strike`, it would become
            // 1 / (2 * (1 - keep) * sin(turn)) times as strong.
            constexpr float Gain = 7;
            const float strike = (1 - keep) * std::sin(turn) * (2 * Gain);
            float last = 0, oneBefore = 0;
            for (std::size_t i = 0; i < side->size(); ++i) {
                const float now = (*side)[i] * strike + byLast * last + byOneBefore * oneBefore;
                oneBefore = last;
                last = now;
                wet[i] += now;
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
