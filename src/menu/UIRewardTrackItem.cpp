/*
 * Draws one reward and answers its touches. Show stores the status, and both the button and
 * ShowProgress go by it, so Show has to come before ShowProgress.
 */
#include "menu/UIRewardTrackItem.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterComponent<UIRewardTrackItem> registered("UIRewardTrackItem");

void UIRewardTrackItem::OnCreated() {
    Owner().Get<Button>()->Clicked.Add([this] {
        if (_status == Status::Claimable && OnClaim) return OnClaim();
        SoundManager::PlayUISound("UI_main_btn_denied");
        PunchRotation(Reward->Owner(), {0, 0, 8}, 0.4f, 6, 1);
    });
}

void UIRewardTrackItem::Show(const std::string& label, const std::string& picture, int amount, Status status) {
    _status = status;
    Label->Value = label;
    Reward->Sprite = picture;
    Amount->Value = amount > 1 ? ToMoneyFormat(amount) : "";
    Done->SetActive(status == Status::Claimed);
    Glow->SetActive(status == Status::Claimable);

    Object& prize = Reward->Owner();
    // An earlier Show may have left the endless pulse running. It must end before the scale is
    // reset, or it would go on scaling the prize.
    Tween::KillAll(&prize);
    prize.SetLocalScale(Vector3::One);
    if (status == Status::Claimable)
        Scale(prize, 1.12f, 0.45f).SetEase(Ease::InOutSine).SetLoops(-1, true).SetTarget(&prize);
}

void UIRewardTrackItem::ShowProgress(float progress, float needed) {
    // Progress beyond the goal is cut: 7 of 5 gives a full bar with the numbers 5 and 5. Fractions
    // are dropped from the numbers, so 2.7 counts as 2.
    if (_status == Status::InProgress)
        Progress->SetProgressionInstant(Clamp01(progress / needed), static_cast<int>(std::min(progress, needed)),
                                        static_cast<int>(needed));
    else
        Progress->SetMaxedProgression(
            Localization::Translate(_status == Status::Claimable ? "General/Buttons/Claim" : "General/Terms/Claimed"));
}

}  // namespace vexa
