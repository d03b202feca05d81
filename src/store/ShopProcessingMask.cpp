/*
 * Keeps a single mask over the game until Hide removes it. StartProcessing and ShowFailure both go
 * through Show, which reuses the mask that is already there, so a failure replaces the waiting
 * text instead of opening a second mask. The back key and the registered call Continue both end in
 * Hide.
 */
#include "store/ShopProcessingMask.h"

#include "core/sound/SoundManager.h"
#include "core/widgets/BackKey.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterComponent<ShopProcessingMask> registered("ShopProcessingMask");
static const RegisterCall<&ShopProcessingMask::Continue> continues("ShopProcessingMask.Continue");

// Shows a text on the mask that covers the game. Makes the mask first if there is none yet.
void ShopProcessingMask::Show(std::string_view term, bool canContinue) {
    if (!_shownMask) {
        Object* object = Instantiate("widgets/shop/processing");
        _shownMask = object ? object->Get<ShopProcessingMask>() : nullptr;
        if (_shownMask) BackKey::LeaveTo(*_shownMask);
    }
    // Without the widget or its component, the game stays uncovered and no text appears.
    if (!_shownMask) return;
    _shownMask->Info->Value = Localization::Translate(term);
    _shownMask->ContinueButton->SetActive(canContinue);
    _shownMask->Wheel->SetActive(!canContinue);
}

void ShopProcessingMask::StartProcessing() { Show("Menu/Shop/Processing/Title", /*canContinue=*/false); }

void ShopProcessingMask::ShowFailure(PurchaseFailureReason reason) {
    constexpr bool canContinue = true;
    // Every reason without a text of its own falls through to Service Unavailable.
    Show(reason == PurchaseFailureReason::ExistingPurchasePending ? "Menu/Shop/Processing/On Its Way"
         : reason == PurchaseFailureReason::PaymentDeclined       ? "Menu/Shop/Processing/Declined"
                                                                  : "Menu/Shop/Processing/Service Unavailable",
         canContinue);
}

void ShopProcessingMask::OnFrame() {
    if (!BackKey::WentDown(this)) return;
    // Taken before the button is checked, so a press during a payment is used up without closing
    // the mask.
    BackKey::Take();
    if (!ContinueButton->IsActive()) return;  // the payment is still under way
    SoundManager::PlayUISound("UI_main_btn_back");
    Continue();
}

void ShopProcessingMask::Hide() {
    if (_shownMask) _shownMask->Owner().Destroy();
    // With the reference cleared, the next Show makes a new mask.
    _shownMask = nullptr;
}

}  // namespace vexa
