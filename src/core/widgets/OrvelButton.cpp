/*
 * Plays the sound, then hands the click to Button, even when a non-interactable button or an empty
 * key keeps it silent.
 */
#include "core/widgets/OrvelButton.h"

#include "core/sound/SoundManager.h"

namespace vexa {

static RegisterComponent<OrvelButton> registered("OrvelButton");

void OrvelButton::OnPointerClick(const PointerEvent& eventData) {
    if (IsInteractable() && !ButtonSoundKey.empty()) SoundManager::PlayUISound(ButtonSoundKey);
    Button::OnPointerClick(eventData);
}

}  // namespace vexa
