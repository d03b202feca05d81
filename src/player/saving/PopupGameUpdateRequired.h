#pragma once

#include "core/popups/PopUpManager.h"
#include "core/ports/StartUp.h"

namespace vexa {

struct PopupGameUpdateRequiredContent : PopupBaseContent {
    vexa::VersionType VersionType = vexa::VersionType::UP_TO_DATE;
    std::function<void()> UpdateAction;
};

// Tells that there is a newer version of the game. One that is required can't be put off.
class PopupGameUpdateRequired : public PopupBase {
public:
    Ref<Object> inspExitButton;  // closes the popup
    Ref<Text> inspTextUpdate;

    void Initialize(PopupBaseContent& content) override;
    void Deactivate() override;
    void OnUpdateClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspExitButton", &PopupGameUpdateRequired::inspExitButton);
        type.Field("inspTextUpdate", &PopupGameUpdateRequired::inspTextUpdate);
    }

private:
    PopupGameUpdateRequiredContent _content;
};

// False when the popup can't be shown.
bool ShowGameUpdateRequired(VersionType versionType, std::function<void()> updateAction);

}  // namespace vexa
