/*
 * Keeps one volume for the whole program, not one per listener, and works out anew at each call
 * which object hears.
 */
#include "engine/sound/AudioListener.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<AudioListener> registered("AudioListener");
static float listenerVolume = 1;

float AudioListener::Volume() { return listenerVolume; }
void AudioListener::SetVolume(float volume) { listenerVolume = volume; }

const Object* AudioListener::Current() {
    // Another listener's camera doesn't matter here: the main camera counts only while this list
    // is empty.
    if (!Active().empty()) return &Active().back()->Owner();
    const Camera* camera = Camera::Main();
    return camera ? &camera->Owner() : nullptr;
}

}  // namespace engine
