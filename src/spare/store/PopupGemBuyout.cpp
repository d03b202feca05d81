/*
 * Shows a gem price with buttons to confirm and cancel, and runs the caller's action for the one
 * chosen. ShowPopupGemBuyout passes the content to the manager; Initialize keeps it in _content,
 * which the display and both click handlers read until Deactivate empties it.
 */
#include "spare/store/PopupGemBuyout.h"

#include "core/values/FormattingExtensions.h"
#include "engine/scene/Call.h"

namespace vexa {

// The popup's template lies beside this file. Paths of templates begin in content/, so this one leads out of there
// first.
static const RegisterPopup<PopupGemBuyout> registered("PopupGemBuyout", "../src/spare/store/gem-buyout");
static const RegisterCall<&PopupGemBuyout::ConfirmationButtonClick> pays("PopupGemBuyout.Confirm");
static const RegisterCall<&PopupGemBuyout::CancelButtonClick> cancels("PopupGemBuyout.Cancel");

void PopupGemBuyout::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupGemBuyoutContent>(content);
    // A tap on the mask counts as a cancel, so CancelAction runs then too.
    if (_content.MaskClosesPopup) WireMask([this] { CancelButtonClick(); });
}

void PopupGemBuyout::RefreshContentDisplay() {
    inspButtonText->Value = ToMoneyFormat(_content.BuyoutPrice, "HC");
    inspConfirmButton->SetActive(_content.ConfirmationAction != nullptr);
    inspCancelButton->SetActive(_content.CancelAction != nullptr);
}

void PopupGemBuyout::ConfirmationButtonClick() {
    // Deactivate empties _content, so the action has to be copied first or it would never run.
    const auto confirm = _content.ConfirmationAction;
    Deactivate();
    if (confirm) confirm();
}

void PopupGemBuyout::CancelButtonClick() {
    const auto cancel = _content.CancelAction;
    Deactivate();
    if (cancel) cancel();
}

void PopupGemBuyout::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

// Without a manager nothing is shown, and neither action is called.
void ShowPopupGemBuyout(PopupGemBuyoutContent content, PopupPriority priority) {
    if (PopUpManager* manager = PopUpManager::Instance())
        manager->Show<PopupGemBuyout>(std::make_shared<PopupGemBuyoutContent>(std::move(content)), priority);
}

}  // namespace vexa
