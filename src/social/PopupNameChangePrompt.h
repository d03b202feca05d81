#pragma once

#include "core/popups/PopupBase.h"

namespace engine {
class InputField;
class ToggleGroup;
}  // namespace engine

namespace vexa {

class LocalizedButton;

struct PopupNameChangeContent : PopupBaseContent {
    bool AllowCancel = true;
    std::function<void()> AcknowledgementAction;  // called when the player has confirmed his name
};

// The player chooses a name and one of six faces.
class PopupNameChangePrompt : public PopupBase {
public:
    Ref<InputField> inspNameInput;
    Ref<Text> inspError;
    Ref<ToggleGroup> inspAvatars;  // each toggle's Id is the avatar's sprite
    Ref<Object> inspCloseButton;
    Ref<LocalizedButton> ApplyButton;

    void Initialize(PopupBaseContent& content) override;
    void OnApplyButtonClicked();
    void OnBackPressed() override {}  // only its buttons close it

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspNameInput", &PopupNameChangePrompt::inspNameInput);
        type.Field("inspError", &PopupNameChangePrompt::inspError);
        type.Field("inspAvatars", &PopupNameChangePrompt::inspAvatars);
        type.Field("inspCloseButton", &PopupNameChangePrompt::inspCloseButton);
        type.Field("ApplyButton", &PopupNameChangePrompt::ApplyButton);
    }

private:
    void UpdateApplyButton(const std::string& name);  // greys the button out while the name is empty

    PopupNameChangeContent _content;
};

// Opens the popup. `acknowledgement` is called when the player has confirmed his name, or at once when the popup fails
// to open. In a scene without a PopUpManager, this function does nothing, and `acknowledgement` is never called.
void ShowNameChange(std::function<void()> acknowledgement = {}, bool allowCancel = true);

}  // namespace vexa
