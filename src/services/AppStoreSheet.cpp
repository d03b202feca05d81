/*
 * Carries one purchase from question to answer: Ask fills the sheet and keeps the callback, then
 * Pay, after a wait, or Cancel leads to Finish, which destroys the sheet and reports the answer.
 */
#include "services/AppStoreSheet.h"

#include "core/sound/SoundManager.h"
#include "core/widgets/BackKey.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<AppStoreSheet> registered("AppStoreSheet");
static RegisterCall<&AppStoreSheet::Pay> pays("AppStoreSheet.Pay");
static RegisterCall<&AppStoreSheet::Cancel> cancels("AppStoreSheet.Cancel");

void AppStoreSheet::Ask(const AppStoreProduct& product, const std::string& picture,
                        std::function<void(Answer)> onAnswer) {
    BackKey::LeaveTo(*this);
    _onAnswer = std::move(onAnswer);
    Product->Value = Localization::Translate("App Store/Products/" + product.Id);
    Price->Value = product.LocalizedPrice();
    Picture->Sprite = picture;
}

void AppStoreSheet::OnFrame() {
    if (!BackKey::WentDown(this)) return;
    // Taken even during the wait, when the key has no effect here.
    BackKey::Take();
    if (Waiting->IsActive()) return;
    SoundManager::PlayUISound("UI_main_btn_back");
    Cancel();
}

void AppStoreSheet::Pay() {
    // A second press would start a second AskTheBank.
    if (Waiting->IsActive()) return;
    Waiting->SetActive(true);
    Start(AskTheBank());
}

// The answer is what the player has chosen on the sheet: no money flows.
Routine AppStoreSheet::AskTheBank() {
    co_await RealSeconds(1.2f);
    // With both toggles on, `Refused` wins.
    Finish(Refused->IsOn ? Answer::Declined : Slow->IsOn ? Answer::PaidLater : Answer::Paid);
}

void AppStoreSheet::Finish(Answer answer) {
    // Emptied before Destroy, so that the Finish in OnDestroyed finds no callback and can't report
    // Cancelled as a second answer.
    const auto tell = std::exchange(_onAnswer, {});
    if (!tell) return;
    Owner().Destroy();
    tell(answer);
}

}  // namespace vexa
