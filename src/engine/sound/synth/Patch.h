#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/text/Describe.h"

// What the files in content/sounds say. Times are in seconds and levels are factors, unless a comment names another
// unit.
namespace engine::synth {

// How a level rises, sinks and dies away while a note sounds, in seconds; Sustain is the level that a held note keeps.
// The curve bends as a capacitor's charge does.
struct Envelope {
    float Attack = 0.003f;
    float Decay = 0.2f;
    float Sustain = 1;
    float Release = 0.05f;

    static void Describe(auto& type) {
        type.Field("Attack", &Envelope::Attack);
        type.Field("Decay", &Envelope::Decay);
        type.Field("Sustain", &Envelope::Sustain);
        type.Field("Release", &Envelope::Release);
    }
};

enum class Wave { Sine, Triangle, Saw, Pulse, Noise };
inline std::span<const std::string_view> NamesOf(Wave) {
    static constexpr std::string_view names[] = {"sine", "triangle", "saw", "pulse", "noise"};
    return names;
}

struct Oscillator {
    engine::synth::Wave Wave = Wave::Sine;
    float Level = 1;
    float Ratio = 1;                // factor on the note's frequency
    float Semitones = 0;            // above the note
    float Hertz = 0;                // a fixed frequency for all notes; 0: the note's frequency
    float Width = 0.5f;             // Pulse: share of each period in which the wave is up
    int Unison = 1;                 // how many copies of the oscillator sound together ...
    float Detune = 0;               // ... and how many cents lie between the lowest and the highest of them
    float Modulation = 0;           // how far the voice's previous oscillator shifts the phase of this one, in periods
    std::optional<Envelope> Shape;  // how this oscillator's level changes in a note, besides the voice's own Shape

    static void Describe(auto& type) {
        type.Field("Wave", &Oscillator::Wave);
        type.Field("Level", &Oscillator::Level);
        type.Field("Ratio", &Oscillator::Ratio);
        type.Field("Semitones", &Oscillator::Semitones);
        type.Field("Hertz", &Oscillator::Hertz);
        type.Field("Width", &Oscillator::Width);
        type.Field("Unison", &Oscillator::Unison);
        type.Field("Detune", &Oscillator::Detune);
        type.Field("Modulation", &Oscillator::Modulation);
        type.Field("Shape", &Oscillator::Shape);
    }
};

enum class FilterKind { Low, Band, High, Peak };
inline std::span<const std::string_view> NamesOf(FilterKind) {
    static constexpr std::string_view names[] = {"low", "band", "high", "peak"};
    return names;
}

struct VoiceFilter {
    FilterKind Kind = FilterKind::Low;
    float Cutoff = 20000;    // hertz
    float Resonance = 0.1f;  // 0..1
    // How far the cutoff follows the note's pitch. With 0, it is `Cutoff` for all notes. With 1, it is `Cutoff` for C4,
    // and an octave higher for a note that is an octave higher.
    float Tracking = 0;
    float Sweep = 0;  // octaves by which the cutoff rises while Shape is at its highest
    Envelope Shape{0.003f, 0.3f, 0, 0.2f};

    static void Describe(auto& type) {
        type.Field("Kind", &VoiceFilter::Kind);
        type.Field("Cutoff", &VoiceFilter::Cutoff);
        type.Field("Resonance", &VoiceFilter::Resonance);
        type.Field("Tracking", &VoiceFilter::Tracking);
        type.Field("Sweep", &VoiceFilter::Sweep);
        type.Field("Shape", &VoiceFilter::Shape);
    }
};

// A slow sine that moves pitch, volume and filters.
struct Wobble {
    float Rate = 5;     // hertz
    float Delay = 0;    // seconds until vibrato and wah have their full depth; the tremolo has it at once
    float Vibrato = 0;  // cents
    float Tremolo = 0;  // 0..1
    float Wah = 0;      // octaves by which the cutoff of every filter moves up and down

    static void Describe(auto& type) {
        type.Field("Rate", &Wobble::Rate);
        type.Field("Delay", &Wobble::Delay);
        type.Field("Vibrato", &Wobble::Vibrato);
        type.Field("Tremolo", &Wobble::Tremolo);
        type.Field("Wah", &Wobble::Wah);
    }
};

// How an instrument sounds: the sum of its oscillators, sent through one filter after the other.
struct Voice {
    std::vector<Oscillator> Oscillators;
    std::vector<VoiceFilter> Filters;
    Envelope Shape;
    engine::synth::Wobble Wobble;
    float Bend = 0;          // how many semitones above its own pitch a note starts ...
    float BendTime = 0.05f;  // ... and seconds until it has nearly reached its pitch
    float Glide = 0.06f;     // seconds in which a note slides to the next
    float Drive = 0;         // saturation before the filters
    float Width = 0.7f;      // how far unison oscillators spread to the left and right, 0..1

    static void Describe(auto& type) {
        type.Field("Oscillators", &Voice::Oscillators);
        type.Field("Filters", &Voice::Filters);
        type.Field("Shape", &Voice::Shape);
        type.Field("Wobble", &Voice::Wobble);
        type.Field("Bend", &Voice::Bend);
        type.Field("BendTime", &Voice::BendTime);
        type.Field("Glide", &Voice::Glide);
        type.Field("Drive", &Voice::Drive);
        type.Field("Width", &Voice::Width);
    }
};

enum class EffectKind { Drive, Low, High, Band, Peak, Chorus, Delay, Reverb, Compress, Modes };
inline std::span<const std::string_view> NamesOf(EffectKind) {
    static constexpr std::string_view names[] = {"drive",  "low",   "high",   "band",     "peak",
                                                 "chorus", "delay", "reverb", "compress", "modes"};
    return names;
}

// Each kind reads the fields that mean something to it.
struct Effect {
    EffectKind Kind = EffectKind::Low;
    // How much of the effect is heard, 0..1. At 1 nothing is left of the sound as it was before the effect. Delay and
    // Reverb are different: they keep that sound, and Mix is how loud their echoes are.
    float Mix = 1;
    float Amount = 1;        // Drive: how strong; Peak: decibels; Compress: how far loud sounds are turned down, 0..1
    float Cutoff = 1000;     // hertz; Delay and Reverb dampen their echoes above it
    float Resonance = 0.1f;  // of filters, 0..1
    float Rate = 0.6f;       // of Chorus, in hertz
    // Delay: beats between two echoes. Reverb and Modes: seconds until the sound has died away. Chorus: its depth in
    // milliseconds.
    float Time = 0.5f;
    float Feedback = 0.4f;           // Delay: how much of each echo is echoed again, 0..1
    std::vector<float> Frequencies;  // Modes: the tones of a struck body, in hertz

    static void Describe(auto& type) {
        type.Field("Kind", &Effect::Kind);
        type.Field("Mix", &Effect::Mix);
        type.Field("Amount", &Effect::Amount);
        type.Field("Cutoff", &Effect::Cutoff);
        type.Field("Resonance", &Effect::Resonance);
        type.Field("Rate", &Effect::Rate);
        type.Field("Time", &Effect::Time);
        type.Field("Feedback", &Effect::Feedback);
        type.Field("Frequencies", &Effect::Frequencies);
    }
};

// Many small notes at random moments: gravel, debris, crackle.
struct Scatter {
    float PerSecond = 0;
    float From = 0, To = 0;  // seconds; with To 0, the notes go on to the end of the sound
    float Semitones = 12;    // how far pitches stray, up and down
    // The notes get rarer and softer towards the end. This is the share that is left out at the very end, 0..1.
    float Thinning = 0;
    static void Describe(auto& type) {
        type.Field("PerSecond", &Scatter::PerSecond);
        type.Field("From", &Scatter::From);
        type.Field("To", &Scatter::To);
        type.Field("Semitones", &Scatter::Semitones);
        type.Field("Thinning", &Scatter::Thinning);
    }
};

// One instrument and what it plays; see Score.h for the notation.
struct Track {
    std::string Instrument;  // a track in content/sounds/shared/instruments.json that this one starts from
    engine::synth::Voice Voice;
    std::string Notes;                        // played once, from the start
    std::map<std::string, std::string> Play;  // by section: a pattern, repeated until the section ends
    engine::synth::Scatter Scatter;
    bool Drone = false;    // sounds through the whole loop, without beginning or end
    float Step = 0.25f;    // beats of a plain note
    float Gate = 0.9f;     // how much of its length a note is held
    int Octave = 4;        // of chords, and of notes that name no octave
    float Gain = 0;        // decibels
    float Pan = 0;         // -1..1
    float Loose = 0;       // seconds by which notes come too early or too late, as when a person plays
    bool Presses = false;  // each note of this track makes other tracks quieter for a moment, by their Duck
    float Duck = 0;        // how much quieter this track gets by such a note, 0..1
    std::vector<Effect> Effects;

    static void Describe(auto& type) {
        type.Field("Instrument", &Track::Instrument);
        type.Field("Voice", &Track::Voice);
        type.Field("Notes", &Track::Notes);
        type.Field("Play", &Track::Play);
        type.Field("Scatter", &Track::Scatter);
        type.Field("Drone", &Track::Drone);
        type.Field("Step", &Track::Step);
        type.Field("Gate", &Track::Gate);
        type.Field("Octave", &Track::Octave);
        type.Field("Gain", &Track::Gain);
        type.Field("Pan", &Track::Pan);
        type.Field("Loose", &Track::Loose);
        type.Field("Duck", &Track::Duck);
        type.Field("Presses", &Track::Presses);
        type.Field("Effects", &Track::Effects);
    }
};

// A stretch of a piece of music, such as its chorus.
struct Section {
    std::string Name;
    std::string Chords;  // bars divided by "|", as in "Am7 | F C"
    static void Describe(auto& type) {
        type.Field("Name", &Section::Name);
        type.Field("Chords", &Section::Chords);
    }
};

// A four-stroke engine running steadily: a pressure pulse for each cylinder into its pipe.
struct Engine {
    float Rpm = 3000;
    std::vector<float> Firing;  // when each cylinder fires: degrees, 0..720
    std::vector<float> Pipes;   // metres from each cylinder to the common pipe, repeated as needed
    float Exhaust = 2;          // metres of common pipe
    float Reflection = 0.5f;    // of the open end, 0..1
    float Sharpness = 0.5f;     // 0: round pulses, 1: hard cracks
    float Uneven = 0.1f;        // how much pulses differ
    float Breath = 0.2f;        // rushing gas
    float Intake = 0.2f;        // the air that the engine draws in
    float Rattle = 0.05f;       // valves and chain
    float Whine = 0;            // gears or a charger
    float WhineRatio = 11;      // turns of the gears or charger for each turn of the engine

    static void Describe(auto& type) {
        type.Field("Rpm", &Engine::Rpm);
        type.Field("Firing", &Engine::Firing);
        type.Field("Pipes", &Engine::Pipes);
        type.Field("Exhaust", &Engine::Exhaust);
        type.Field("Reflection", &Engine::Reflection);
        type.Field("Sharpness", &Engine::Sharpness);
        type.Field("Uneven", &Engine::Uneven);
        type.Field("Breath", &Engine::Breath);
        type.Field("Intake", &Engine::Intake);
        type.Field("Rattle", &Engine::Rattle);
        type.Field("Whine", &Engine::Whine);
        type.Field("WhineRatio", &Engine::WhineRatio);
    }
};

// One sound or piece of music.
struct Patch {
    std::string Like;  // a patch in content/sounds/shared that this one starts from
    // Seconds. With 0, the length follows by itself: music is as long as its sections, and a sound without sections
    // ends when it has died away.
    float Length = 0;
    bool Loop = false;  // the end leads into the beginning
    int Channels = 2;
    float Loudness = -20;  // of the loudest fifth of a second, in decibels; 0 is full scale
    float Tempo = 60;      // beats a minute; at 60, each beat lasts a second
    float Swing = 0;       // 0..1: how late every second sixteenth comes
    std::vector<Section> Sections;
    std::vector<Track> Tracks;
    std::optional<engine::synth::Engine> Engine;
    std::vector<Effect> Effects;

    static void Describe(auto& type) {
        type.Field("Like", &Patch::Like);
        type.Field("Length", &Patch::Length);
        type.Field("Loop", &Patch::Loop);
        type.Field("Channels", &Patch::Channels);
        type.Field("Loudness", &Patch::Loudness);
        type.Field("Tempo", &Patch::Tempo);
        type.Field("Swing", &Patch::Swing);
        type.Field("Sections", &Patch::Sections);
        type.Field("Tracks", &Patch::Tracks);
        type.Field("Engine", &Patch::Engine);
        type.Field("Effects", &Patch::Effects);
    }
};

}  // namespace engine::synth
