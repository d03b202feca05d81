#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Sends the whole sound through one effect. In a loop, which `span` describes, the effect's waves fit into the loop.
void Apply(const Effect& effect, float tempo, const Span& span, Stereo& sound);

}  // namespace engine::synth
