#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Carries the whole stretch through one effect.
void Apply(const Effect& effect, float tempo, const Span& span, Stereo& sound);

}  // namespace engine::synth
