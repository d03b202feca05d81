#pragma once

#include <cstdint>
#include <vector>

#include "engine/sound/synth/Patch.h"

// Patterns are words with spaces between them, each one step long:
//
//     A4 C#5 Bb3   notes by name
//     A4+C5+E5     several notes at once
//     r f          the chord's root, the chord's fifth
//     1 2 3 4      the chord's notes from below, going on in the next octave
//     *            the whole chord
//     x X o        a hit: plain, loud, soft
//     .            a rest
//     -            makes the last note one step longer
//
// Hits and rests may stand in one word, each still a step long: "x..x" is four steps.
//
// Marks after a note change it: ' puts it an octave higher and , an octave lower, :4 makes it four steps long, ^ makes
// it loud and _ soft, and @2.5 starts it 2.5 beats after the start of the piece. Notes that are joined by + begin and
// end together. A ~ before a note makes the pitch slide to it from the last note, as in ~A4. Bars may be divided by "|"
// for the eye.
namespace engine::synth {

struct Note {
    double Start = 0;  // seconds
    float Hold = 0;    // seconds
    float Pitch = 60;  // semitones; 60 is C4
    float From = 60;   // where a slide starts
    float Velocity = 1;
    std::uint32_t Seed = 0;  // for the random parts of the note's sound, such as its noise
};

// The length of the whole piece in beats: the sum of its sections. 0 without sections.
double SectionBeats(const Patch& patch);
// All notes of a track. If the track's Scatter doesn't say when its random notes end, they go on until `seconds`.
std::vector<Note> ReadTrack(const Patch& patch, const Track& track, double seconds, Problems* problems);

}  // namespace engine::synth
