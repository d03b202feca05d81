#include "engine/sound/AudioListener.h"

#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/graphics/Camera.h"

namespace engine {

static RegisterComponent<AudioListener> registered("AudioListener");
static float listenerVolume = 1;

float AudioListener::Volume() { return listenerVolume; }
void AudioListener::SetVolume(float volume) { listenerVolume = volume; }

const Object* AudioListener::Current() {
    if (!Active().empty()) return &Active().back()->Owner();
    const Camera* camera = Camera::Main();
    return camera ? &camera->Owner() : nullptr;
}

}  // namespace engine
