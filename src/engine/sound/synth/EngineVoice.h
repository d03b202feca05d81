#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Adds a running engine to `out`, as heard behind and beside the car. For a loop, the engine's speed is changed a
// little, so that the loop holds a whole number of engine cycles.
void PlayEngine(const Engine& engine, const Span& span, Stereo& out);

}  // namespace engine::synth
