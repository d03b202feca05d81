#include "core/popups/PopupBase.h"

#include "core/popups/PopUpManager.h"
#include "core/ports/Tutorial.h"
#include "core/widgets/BackKey.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"

namespace vexa {

static const RegisterCall<&PopupBase::Deactivate> closes("Popup.Close");

void PopupBase::Initialize(PopupBaseContent& content) {
    if (content.MaskClosesPopup) WireMask([this] { Deactivate(); });
}

void PopupBase::OnOpenPopup(PopUpManager& manager) {
    PopupManager = &manager;
    if (!Owner().ActiveSelf()) Owner().SetActive(true);
}

void PopupBase::OnClosePopup() {
    if (Canvas) Canvas->SortingOrder = DefaultOrderInLayer;
    if (MaskButton) MaskButton->Clicked.Clear();
}

void PopupBase::Deactivate() {
    if (PopupManager) PopupManager->DeactivatePopup(*this);
}

void PopupBase::OnBackPressed() {
    if (Ask<Tutorial>().MayLeave()) Deactivate();
}

// The back key is meant for the popup on top. Popups below that one get OnFrame, too, but must leave the key alone.
void PopupBase::OnFrame() {
    if (!BackKey::WentDown() || !PopupManager || PopupManager->ActivePopup() != this) return;
    BackKey::Take();
    OnBackPressed();
}

void PopupBase::WireMask(std::function<void()> close) {
    if (MaskButton) MaskButton->Clicked.Replace(std::move(close));
}

}  // namespace vexa
