#include "engine/sound/synth/EngineVoice.h"

#include <algorithm>

namespace engine::synth {
namespace {

// Sound is made frame by frame, Rate frames a second. In an engine, a cycle is two turns of the crank, 720 degrees: in
// it each cylinder fires once. Its burnt gas bursts through a pipe of its own into the exhaust that all cylinders
// share. One also hears the air that the cylinders draw in, the clicks of their valves, and the whine of gears.

constexpr float GasSpeed = 480;  // metres a second in a hot pipe

// A pipe. Its open end sends a part of the sound back, duller and with the sign reversed.
class Pipe {
public:
    // `reflection` is the part that comes back, 0..1.
    Pipe(float metres, float reflection)
        : _frames(std::max(2.0f, 2 * metres / GasSpeed * Rate)), _reflection(reflection), _line(_frames) {}
    float Run(float in) {
        _echo += (_line.Read(_frames) - _echo) * 0.45f;  // _echo follows the returning sound slowly: so it is duller
        const float out = in - _echo * _reflection;
        _line.Write(out);
        return out;
    }

private:
    float _frames;  // how many frames the sound takes to the open end and back
    float _reflection;
    DelayLine _line;
    float _echo = 0;  // the sound that comes back from the open end
};

// Counts round a ring of `length` places: after length - 1 comes 0 again, and before 0 comes length - 1.
std::uint32_t OnRing(std::int64_t number, std::int64_t length) {
    return static_cast<std::uint32_t>((number % length + length) % length);
}

// Adds `value` to a frame of the sound. Does nothing for a frame before the sound's beginning or after its end.
void AddTo(std::vector<float>& sound, std::int64_t frame, float value) {
    if (frame >= 0 && frame < static_cast<std::int64_t>(sound.size())) sound[static_cast<std::size_t>(frame)] += value;
}

class RunningEngine {
public:
    RunningEngine(const Engine& engine, const Span& span, std::size_t frames)
        : _engine(engine), _span(span), _pressure(frames), _intake(frames), _clicks(frames) {
        // For a loop, `Fit` changes the speed a little, so that the loop holds whole cycles.
        const double cyclesInSecond = span.Fit(engine.Rpm / 60.0 / 2);
        _cycle = Rate / cyclesInSecond;
        _cyclesInLoop = std::max<std::int64_t>(1, std::llround(static_cast<double>(span.Length) / _cycle));
    }

    void Play(Stereo& out) {
        const std::vector<float> firing =
            _engine.Firing.empty() ? std::vector<float>{0, 180, 360, 540} : _engine.Firing;
        std::vector<float> sum(out.Size());
        for (std::size_t i = 0; i < firing.size(); ++i) {
            std::fill(_pressure.begin(), _pressure.end(), 0.0f);
            RunCylinder(static_cast<int>(i), firing[i]);
            const float metres = _engine.Pipes.empty() ? 0.6f : _engine.Pipes[i % _engine.Pipes.size()];
            Pipe ownPipe(metres, 0.35f);
            // Pulses take longer through a longer pipe. So the engine's beat is uneven when its pipes differ, even if
            // the cylinders fire at equal intervals.
            const auto delay = static_cast<std::size_t>(metres / GasSpeed * Rate);
            for (std::size_t frame = 0; frame + delay < sum.size(); ++frame)
                sum[frame + delay] += ownPipe.Run(_pressure[frame]);
        }
        Blend(sum, out);
    }

private:
    // Adds what one cylinder does, cycle after cycle. It fires at `degrees` of each cycle.
    void RunCylinder(int cylinder, float degrees) {
        const auto frames = static_cast<double>(_pressure.size()), runUp = static_cast<double>(_span.RunUp);
        // No two cylinders are equally strong, and neither are two cycles of the same cylinder. How much a cycle
        // differs is a random value, which NoiseAt makes from the cycle's number. These numbers repeat with the loop,
        // so that its end fits its beginning.
        const auto seed = static_cast<std::uint32_t>(cylinder) + 40;  // 40 is arbitrary, as are the numbers added below
        constexpr std::uint32_t wholeCylinder = 9999;                 // in place of a cycle's number; no cycle has it
        const float cylinderStrength = 1 + _engine.Uneven * 0.6f * NoiseAt(seed, wholeCylinder);
        // Cycle 0 begins at the end of the run-up. The cycles before it have negative numbers. Nobody hears
        // them, as the run-up is cut off in the end. But they make the pipes ring.
        const auto firstCycle = static_cast<std::int64_t>(-runUp / _cycle) - 1;
        for (std::int64_t cycle = firstCycle;; ++cycle) {
            const double start = runUp + (static_cast<double>(cycle) + degrees / 720) * _cycle;
            if (start >= frames) break;
            const std::uint32_t number = OnRing(cycle, _cyclesInLoop);
            const float strength = cylinderStrength * (1 + _engine.Uneven * NoiseAt(seed, number));
            const double late = _cycle * 0.004 * _engine.Uneven * NoiseAt(seed + 20, number);  // negative: early
            AddPulse(start + late, strength);
            AddIntake(start + late + _cycle * 0.5, strength);
            // The valve for burnt gas falls shut at the end of the pulse, and the valve for air at the end of the
            // intake.
            AddClick(start + _cycle * 0.19, 0.6f + 0.4f * NoiseAt(seed + 30, number));
            AddClick(start + _cycle * 0.69, 0.6f + 0.4f * NoiseAt(seed + 31, number));
        }
    }

    // The valve for burnt gas opens: the pressure shoots up, falls again, and for a moment becomes a pull.
    void AddPulse(double start, float strength) {
        const auto cycle = static_cast<float>(_cycle);
        // These times are in frames.
        const float length = cycle * 0.2f, fall = cycle * (0.05f - 0.025f * _engine.Sharpness);
        const float rise = cycle * (0.014f - 0.012f * _engine.Sharpness);
        for (auto frame = static_cast<std::int64_t>(std::ceil(start)); frame < start + length; ++frame) {
            const auto t = static_cast<float>(static_cast<double>(frame) - start);
            const float fadeIn = 1 - std::exp(-t / rise);
            const float fadeOut = 1 - t / length;
            const float pushAndPull = 1.4f * std::exp(-t / fall) - 0.4f * std::exp(-t / (fall * 2.2f));
            const float pressure = fadeIn * pushAndPull * fadeOut;
            const float rush = _engine.Breath * 2.2f * std::fabs(pressure) * HissAt(5, frame);
            AddTo(_pressure, frame, strength * (pressure + rush));
        }
    }

    // The cylinder draws in air.
    void AddIntake(double start, float strength) {
        const double length = _cycle * 0.2;
        for (auto frame = static_cast<std::int64_t>(std::ceil(start)); frame < start + length; ++frame) {
            const auto t = static_cast<float>((static_cast<double>(frame) - start) / length);  // 0..1
            const float hump = 4 * t * (1 - t);
            const float rush = 0.8f * HissAt(6, frame);
            AddTo(_intake, frame, -(strength * hump * hump * (1 + rush)));
        }
    }

    void AddClick(double start, float strength) {
        const auto first = static_cast<std::int64_t>(start);
        for (std::int64_t i = 0; i < 90; ++i) {
            const float fade = std::exp(-static_cast<float>(i) / 22);
            AddTo(_clicks, first + i, strength * fade * HissAt(7, first + i));
        }
    }

    // Noise, from -1 to 1. Each seed gives another noise. In a loop, the noise is the same each time round.
    float HissAt(std::uint32_t seed, std::int64_t frame) const {
        return NoiseAt(seed, OnRing(frame - _span.RunUp, _span.Length));
    }

    // Sends the sum of all cylinders through the exhaust, and adds the engine's other noises.
    void Blend(const std::vector<float>& sum, Stereo& out) {
        Pipe exhaust(_engine.Exhaust, _engine.Reflection);
        Pipe airbox(0.35f, 0.6f);
        Filter intakeTone, clickTone;
        // The frequency of each filter in hertz, and how much it rings there, 0..1.
        const FilterShape intakeShape(420, 0.45f), clickShape(3400, 0.3f);
        const double whineInFrame = _span.Fit(_engine.Rpm / 60.0 * _engine.WhineRatio) / Rate;  // turns of the gears
        std::vector<float> mixed(sum.size());
        float power = 0;
        for (std::size_t i = 0; i < sum.size(); ++i) {
            float value = exhaust.Run(sum[i]);
            value += _engine.Intake * 0.8f * intakeTone.Run(intakeShape, airbox.Run(_intake[i])).Low;
            value += _engine.Rattle * 2.5f * clickTone.Run(clickShape, _clicks[i]).Band;

            const double turns = whineInFrame * static_cast<double>(i);
            const auto phase = static_cast<float>(turns - std::floor(turns));
            value += _engine.Whine * 0.25f * (SineOfTurns(phase) + 0.4f * SineOfTurns(2 * phase)) *
                     (0.75f + 0.25f * std::fabs(sum[i]));
            mixed[i] = value;
            power += value * value;
        }
        // Every engine is brought to the same loudness here. Otherwise the effects that its Patch may name, such as a
        // distortion, would change a louder engine more than a quiet one.
        const float gain = 0.3f / std::sqrt(power / static_cast<float>(sum.size()) + 1e-9f);
        for (std::size_t i = 0; i < sum.size(); ++i) {
            out.Left[i] += mixed[i] * gain;
            out.Right[i] += mixed[i] * gain;
        }
    }

    const Engine& _engine;
    const Span& _span;
    double _cycle = 0;  // frames in a cycle
    std::int64_t _cyclesInLoop = 1;
    // These sounds are filled first, and then blended.
    std::vector<float> _pressure;         // of the burnt gas of one cylinder: filled anew for each cylinder
    std::vector<float> _intake, _clicks;  // of all cylinders together
};

}  // namespace

void PlayEngine(const Engine& engine, const Span& span, Stereo& out) {
    RunningEngine(engine, span, out.Size()).Play(out);
}

}  // namespace engine::synth
