#include "garage/PopupCosmeticConfirmation.h"

#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/SplatMapManager.h"
#include "garage/CosmeticItem.h"

namespace vexa {

static const RegisterPopup<PopupCosmeticConfirmation> registered("PopupCosmeticConfirmation",
                                                                 "popups/cosmetic-confirmation");
static const RegisterCall<&PopupCosmeticConfirmation::ConfirmationButtonClick> confirms(
    "PopupCosmeticConfirmation.Confirm");
static const RegisterCall<&PopupCosmeticConfirmation::CancelButtonClick> cancels("PopupCosmeticConfirmation.Cancel");

void PopupCosmeticConfirmation::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupCosmeticConfirmationContent>(content);
    if (_content.MaskClosesPopup) WireMask([this] { CancelButtonClick(); });
    ClearUI();
}

void PopupCosmeticConfirmation::ClearUI() {
    inspPopUpMessage->Value.clear();
    for (Object* item : inspItemContainer->Children()) item->Destroy();
}

void PopupCosmeticConfirmation::RefreshContentDisplay() {
    inspPopUpMessage->Value = _content.Message;
    for (const std::string& id : _content.ItemIds)
        if (const Object* made = Instantiate(ItemTemplate, inspItemContainer)) {
            auto& item = *made->Get<CosmeticItem>();
            item.OnCreation(id);
            // A skin is shown by a picture of the car that wears it.
            if (SplatMapManager::Instance().IsSplatMap(id)) item.inspIcon->Sprite = _content.Car;
        }
}

// The popup closes before the action begins, because the action may open it again.
void PopupCosmeticConfirmation::ConfirmationButtonClick() {
    const auto confirm = _content.ConfirmationAction;
    Deactivate();
    if (confirm) confirm();
}

void PopupCosmeticConfirmation::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

bool ShowPopupCosmeticConfirmation(PopupCosmeticConfirmationContent content) {
    PopUpManager* manager = PopUpManager::Instance();
    return manager && manager->Show<PopupCosmeticConfirmation>(
                          std::make_shared<PopupCosmeticConfirmationContent>(std::move(content)));
}

}  // namespace vexa
