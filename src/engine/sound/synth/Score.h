#pragma once

#include <cstdint>
#include <vector>

#include "engine/sound/synth/Patch.h"

// Patterns are words with spaces between them, each one step long:
//
//     A4 C#5 Bb3   notes by name             A4+C5+E5  several at once
//     r f          the chord's root, fifth   1 2 3 4   the chord's notes from below, going on in the next octave
//     *            the whole chord           x X o     a hit: plain, loud, soft
//     .            a rest                    -         holds the note before for another step
//
// Hits and rests may stand in one word, each still a step long: "x..x" is four steps.
//
// After a note: ' and , for an octave up and down, :4 for its length in steps, ^ for loud and _ for soft, @2.5 for the
// beat at which it starts. ~A4 slides there from the last note. Bars may be divided by "|" for the eye.
namespace engine::synth {

struct Note {
    double Start = 0;  // seconds
    float Hold = 0;    // seconds
    float Pitch = 60;  // semitones; 60 is C4
    float From = 60;   // where a slide starts
    float Velocity = 1;
    std::uint32_t Seed = 0;  // of what is random about the note
};

// Beats that all sections take together; 0 without sections.
double SectionBeats(const Patch& patch);
// All notes of a track. Those that it scatters at random come until `seconds`, unless it says when they stop.
std::vector<Note> ReadTrack(const Patch& patch, const Track& track, double seconds, Problems* problems);

}  // namespace engine::synth
