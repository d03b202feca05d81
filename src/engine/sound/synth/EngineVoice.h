#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Adds a running engine to `out`, as heard behind and beside the car. For a loop its revs are changed a little, so that
// whole cycles fit.
void PlayEngine(const Engine& engine, const Span& span, Stereo& out);

}  // namespace engine::synth
