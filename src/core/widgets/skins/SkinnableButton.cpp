/*
 * Dresses a button from its skin: OnSkinUpdate finds the icon and the image and copies the skin's
 * ButtonColorState into Look, then ChangeColor picks the sprite for the scheme. Creation takes the
 * same path as a later change of skin.
 */
#include "core/widgets/skins/SkinnableButton.h"

#include "core/sound/SoundManager.h"
#include "engine/ui/Image.h"

namespace vexa {

static RegisterComponent<SkinnableButton> registered("SkinnableButton");

const UIButtonSkin& SkinnableButton::Skin() const { return LoadAsset<UIButtonSkin>(SkinData); }

// The skin's sprite takes the place of the one that the button's template names.
void SkinnableButton::OnCreated() { OnSkinUpdate(); }

void SkinnableButton::OnPointerClick(const PointerEvent& eventData) {
    // A button that can't be used, or has an empty key, stays silent, but the base class gets the
    // click either way.
    if (IsInteractable() && !ButtonSoundKey.empty()) SoundManager::PlayUISound(ButtonSoundKey);
    Button::OnPointerClick(eventData);
}

void SkinnableButton::OnSkinUpdate() {
    const Object* icon = Owner().FindDeep("Sprite Icon");
    // Without an object of that name, `_icon` is null and EnableIcon has no effect.
    _icon = icon ? icon->Get<Image>() : nullptr;
    Look = Skin().ButtonColorState;
    if (auto* image = Owner().Get<Image>()) {
        Target = image;
        image->Kind = ImageKind::Sliced;
    }
    if (_icon) _icon->Owner().SetActive(EnableIcon);
    ChangeColor(ColorScheme);
}

void SkinnableButton::ChangeColor(ButtonColorScheme colorScheme) {
    // Stored before the image is looked up, so that the next OnSkinUpdate applies this scheme even
    // if there is no image yet.
    ColorScheme = colorScheme;
    auto* image = Owner().Get<Image>();
    if (!image) return;
    const UIButtonSkin& skin = Skin();
    switch (colorScheme) {
        case ButtonColorScheme::Default:
            image->Sprite = skin.Blue;
            break;
        case ButtonColorScheme::Confirm:
            image->Sprite = skin.Green;
            break;
        case ButtonColorScheme::Decline:
            image->Sprite = skin.Red;
            break;
        case ButtonColorScheme::Warning:
            image->Sprite = skin.Orange;
            break;
        case ButtonColorScheme::Disabled:
            image->Sprite = skin.Light;
            break;
    }
}

}  // namespace vexa
