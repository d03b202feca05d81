#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// A running engine as heard behind and beside the car. In a loop, the speed is changed a little so that
// whole engine cycles fit.
void PlayEngine(const Engine& engine, const Span& span, Stereo& out);

}  // namespace engine::synth
