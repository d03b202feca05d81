#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// The ears: sounds in space are heard from the active listener that was enabled last, or else from the main camera.
class AudioListener : public Listed<AudioListener> {
public:
    // Factor on all sounds, except from sources with IgnoreListenerVolume.
    static float Volume();
    static void SetVolume(float volume);
    // The object that hears: the listener's or the main camera's. Null when there is neither.
    static const Object* Current();
};

}  // namespace engine
