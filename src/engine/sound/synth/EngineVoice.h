#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Adds the sound of a running engine to `out`: its exhaust, the air that it draws in, its valves and its gears. For a
// loop, the engine's speed is changed a little, so that the loop holds a whole number of engine cycles.
void PlayEngine(const Engine& engine, const Span& span, Stereo& out);

}  // namespace engine::synth
