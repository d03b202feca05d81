#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"
#include "engine/sound/synth/Score.h"

namespace engine::synth {

// Adds one note to the sound in `out`. The note begins at `frame`, counted from the start of `out`. `span` tells how
// long that sound is, and whether it is a loop. In a loop, the note's wobble goes on evenly where the loop begins anew.
void PlayNote(const Voice& voice, const Note& note, std::int64_t frame, const Span& span, Stereo& out);
// Adds a note that sounds through the whole loop, and goes on without a break where the loop begins anew.
void PlayDrone(const Voice& voice, const Note& note, const Span& span, Stereo& out);

}  // namespace engine::synth
