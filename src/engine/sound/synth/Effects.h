#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Sends the whole sound through one effect.
void Apply(const Effect& effect, float tempo, const Span& span, Stereo& sound);

}  // namespace engine::synth
