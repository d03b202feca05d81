#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// The ears: sounds in space are heard from the active listener that was enabled last, or else from the main camera.
class AudioListener : public Listed<AudioListener> {
public:
    // Factor on all sounds, except from sources with IgnoreListenerVolume.
    static float Volume();
    static void SetVolume(float volume);
    // The object that hears; null when nobody listens.
    static const Object* Current();
};

}  // namespace engine
