#include "engine/sound/AudioListener.h"

#include <vector>

#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/graphics/Camera.h"

namespace engine {

static RegisterComponent<AudioListener> registered("AudioListener");
static float listenerVolume = 1;
static std::vector<Ref<AudioListener>> listeners;  // the last one hears

float AudioListener::Volume() { return listenerVolume; }
void AudioListener::SetVolume(float volume) { listenerVolume = volume; }

const Object* AudioListener::Current() {
    if (const AudioListener* last = listeners.empty() ? nullptr : listeners.back().Get()) return &last->Owner();
    const Camera* camera = Camera::Main();
    return camera ? &camera->Owner() : nullptr;
}

void AudioListener::OnEnabled() { listeners.emplace_back(this); }
void AudioListener::OnDisabled() {
    std::erase_if(listeners, [this](const Ref<AudioListener>& ref) { return !ref || ref.Get() == this; });
}

}  // namespace engine
