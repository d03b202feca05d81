/*
 * Asks the player a question and runs the action that belongs to the answer. Initialize copies the
 * content record, and the display and both click methods work from that copy. Mask and back key
 * take the same way as the cancel button.
 */
#include "core/popups/PopupConfirmation.h"

#include "core/ports/Tutorial.h"
#include "core/widgets/skins/SkinnableButton.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterPopup<PopupConfirmation> registered("PopupConfirmation", "popups/confirmation");
static RegisterCall<&PopupConfirmation::ConfirmationButtonClick> confirmCall("PopupConfirmation.Confirm");
static RegisterCall<&PopupConfirmation::CancelButtonClick> cancelCall("PopupConfirmation.Cancel");

void PopupConfirmation::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupConfirmationContent>(content);
    // The base Initialize isn't called, as it would wire the mask to a plain Deactivate, and
    // CancelAction wouldn't run.
    if (_content.MaskClosesPopup) WireMask([this] { CancelButtonClick(); });
    ClearUI();
}

void PopupConfirmation::ClearUI() { inspPopUpMessage->Value.clear(); }

void PopupConfirmation::RefreshContentDisplay() {
    inspPopUpMessage->Value = _content.Message;
    const auto color = [](const Ref<Object>& button, ButtonColorScheme scheme) {
        if (auto* skinned = button ? button->Get<SkinnableButton>() : nullptr) skinned->ChangeColor(scheme);
    };
    color(inspConfirmButton, _content.ConfirmIsRed ? ButtonColorScheme::Decline : ButtonColorScheme::Confirm);
    color(inspCancelButton, _content.ConfirmIsRed ? ButtonColorScheme::Confirm : ButtonColorScheme::Decline);
}

// The popup closes before it calls an action, which may open this very popup again.
void PopupConfirmation::ConfirmationButtonClick() {
    // Copied first, because Deactivate empties `_content`.
    const auto confirm = _content.ConfirmationAction;
    Deactivate();
    if (confirm) confirm();
}

void PopupConfirmation::CancelButtonClick() {
    const auto cancel = _content.CancelAction;
    Deactivate();
    if (cancel) cancel();
}

void PopupConfirmation::OnBackPressed() {
    if (Ask<Tutorial>().MayLeave()) CancelButtonClick();
}

void PopupConfirmation::Deactivate() {
    // Must come before the base call, which may open a waiting request for this same popup. Its
    // Initialize fills `_content` anew, and clearing afterwards would wipe that.
    _content = {};
    PopupBase::Deactivate();
}

bool ShowPopupConfirmation(PopupConfirmationContent content, PopupPriority priority) {
    PopUpManager* manager = PopUpManager::Instance();
    // True also when the question only waits in the queue.
    return manager &&
           manager->Show<PopupConfirmation>(std::make_shared<PopupConfirmationContent>(std::move(content)), priority);
}

}  // namespace vexa
