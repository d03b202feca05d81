#pragma once

#include "engine/sound/synth/Patch.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {

// Sends the whole sound through one effect. Echoes follow the `tempo`, in beats a minute. When `span` is a loop, an
// effect that sways ends where it began, so that the loop has no seam.
void Apply(const Effect& effect, float tempo, const Span& span, Stereo& sound);

}  // namespace engine::synth
