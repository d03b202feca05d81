/*
 * Offers a bonus reward and hands it out once the player has watched an advertisement, or at once
 * if he is a VIP. ShowPopupBonusOffer queues the popup, Initialize chooses its buttons, and
 * OnOpenPopup starts the countdown that closes an unanswered offer. Both ways to the reward end in
 * ClaimRewards.
 */
#include "store/crates/PopupBonusRewardNotification.h"

#include <algorithm>

#include "core/ports/Ads.h"
#include "core/values/Constants.h"
#include "core/values/TimeUtils.h"
#include "engine/scene/Call.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "progression/rewards/UIRewardItem.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

using Popup = PopupBonusRewardNotification;
static const RegisterPopup<Popup> registered("PopupBonusRewardNotification", "popups/bonus-reward");
static const RegisterCall<&Popup::OnOkClicked> watches("PopupBonusRewardNotification.Watch");
static const RegisterCall<&Popup::OnCancelClicked> refuses("PopupBonusRewardNotification.Cancel");
static const RegisterCall<&Popup::ClaimRewards> claims("PopupBonusRewardNotification.Claim");

static constexpr int OfferLasts = 15;  // seconds

void Popup::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    inspUIRewardItem->Fill(ContentAs<PopupBonusRewardContent>(content).Reward);
    constexpr float atOnce = 0;
    // Starts hidden, so that OnOpenPopup can let the reward appear.
    inspUIRewardItem->Hide(atOnce);
    const bool isVip = PlayerData::Self->Profile.IsVIP;
    inspNoThanksButton->SetActive(!isVip);
    inspWatchButton->SetActive(!isVip);
    inspVIPOpenButton->SetActive(isVip);
}

void Popup::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    inspUIRewardItem->Show(0.2f);
    // The popup also opens again after another one has covered it. Its first countdown still runs then.
    Stop(_countdown);
    _countdown = Start(CountDown(OfferLasts));
}

// Counting from 15, the label shows 15 first and 1 last, each for a second. The popup then closes
// without showing 0.
Routine Popup::CountDown(int seconds) {
    for (; seconds > 0; --seconds) {
        inspTimeLeftLabel->Value = TimeUtils::GetTimeHHMMSS(seconds);
        co_await Seconds(1);
    }
    Deactivate();
}

// The countdown has to stop first, or it could close the popup while the advertisement plays. The
// callback checks its Ref, because the popup may be gone when the result arrives.
void Popup::OnOkClicked() {
    Stop(_countdown);
    inspTimeLeftLabel->Value = "";
    Ask<Ads>().ShowAd(AdPlacement::BonusRaceReward, [self = Ref<Popup>(this)](ShowResult result) {
        if (!self || result != ShowResult::Finished) return;  // the offer stays, now without a time limit
        Ask<Ads>().ResetAdTimers();                           // puts off the next forced advertisement
        self->ClaimRewards();
    });
}

// Takes the reward from the widget that Initialize has filled, not from the popup's content.
void Popup::ClaimRewards() {
    Deactivate();
    // ShowRewards also gives the reward to the player.
    ShowRewards({inspUIRewardItem->Reward}, /*source=*/Constants::RESOURCE_ITEM_TYPE_BONUSOFFERREWARD);
}

void Popup::OnCancelClicked() {
    Ask<Ads>().ResetAdTimers();  // a refusal puts off the next forced advertisement, too
    Deactivate();
}

void ShowPopupBonusOffer(const RewardDataDTO& reward, PopupPriority priority) {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager || !StatsManager::Instance().IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE)) return;
    // The cast gives null for other kinds of popup, so this finds waiting bonus offers, whatever
    // their reward is. One is enough to drop the new offer.
    const auto isOffer = [](const PopupQueueObject& request) { return dynamic_cast<Popup*>(request.Popup.Get()); };
    if (std::ranges::any_of(manager->Waiting(), isOffer)) return;
    auto content = std::make_shared<PopupBonusRewardContent>();
    content->Reward = reward;
    content->MaskClosesPopup = true;
    manager->Show<Popup>(std::move(content), priority);
}

}  // namespace vexa
