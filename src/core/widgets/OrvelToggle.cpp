/*
 * Plays the sound before Toggle handles the click; a non-interactable toggle or an empty key skips
 * only the sound.
 */
#include "core/widgets/OrvelToggle.h"

#include "core/sound/SoundManager.h"

namespace vexa {

static RegisterComponent<OrvelToggle> registered("OrvelToggle");

void OrvelToggle::OnPointerClick(const PointerEvent& eventData) {
    if (IsInteractable() && !ToggleSoundKey.empty()) SoundManager::PlayUISound(ToggleSoundKey);
    Toggle::OnPointerClick(eventData);
}

}  // namespace vexa
