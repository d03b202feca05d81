#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"
#include "engine/sound/synth/Score.h"

namespace engine::synth {

// Adds one note to what stands in `out`, from that frame on. `span` is the stretch of sound that `out` holds.
void PlayNote(const Voice& voice, const Note& note, std::int64_t frame, const Span& span, Stereo& out);
// Adds a note without beginning or end, which comes round with the loop.
void PlayDrone(const Voice& voice, const Note& note, const Span& span, Stereo& out);

}  // namespace engine::synth
