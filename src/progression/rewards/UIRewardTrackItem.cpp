#include "progression/rewards/UIRewardTrackItem.h"

#include "core/popups/Deny.h"
#include "core/ports/Ads.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "progression/rewards/UIRewardItem.h"

namespace vexa {

static const RegisterComponent<UIRewardTrackItem> registered("UIRewardTrackItem");

// The kind of advertisement that doubles a reward. Only rewards for days of play can be doubled. They have no kind of
// their own, and use that of the bonus after a race.
static constexpr AdPlacement Doubling = AdPlacement::BonusRaceReward;

void UIRewardTrackItem::OnCreated() {
    Owner().Get<Button>()->Clicked.Add([this] {
        if (_status == ClaimStatus::Claimable && OnClaim) return OnClaim();
        // `Waits` is visible while the player must claim earlier steps first.
        const bool mustClaimEarlier = Waits && Waits->ActiveSelf();
        constexpr float Shake = 8;  // degrees
        Deny(Reward->Owner(), mustClaimEarlier ? Localization::Translate("Career/Path/In Order") : "", Shake);
    });
    if (DoubleWithAd) DoubleWithAd->Clicked.Add(this, [this] { ClaimDoubled(); });
}

void UIRewardTrackItem::ClaimDoubled() {
    const Ref<UIRewardTrackItem> self = this;
    Ask<Ads>().ShowAd(Doubling, [self](ShowResult result) {
        if (self && result == ShowResult::Finished && self->_status == ClaimStatus::Claimable && self->OnClaimDoubled)
            self->OnClaimDoubled();
    });
}

void UIRewardTrackItem::Show(const std::string& label, const RewardDataDTO& reward, ClaimStatus status) {
    _status = status;
    Label->Value = label;
    Reward->Sprite = UIRewardItem::PictureOf(reward);
    // RewardTrackUnlock stands for a new rank, which has a name but no amount.
    const bool isRank = reward.RewardType == RewardType::RewardTrackUnlock;
    Amount->Value = isRank ? UIRewardItem::NameOf(reward) : UIRewardItem::AmountOf(reward);
    Done->SetActive(status == ClaimStatus::Claimed);
    Glow->SetActive(status == ClaimStatus::Claimable);
    if (Claim) {
        Claim->SetActive(status == ClaimStatus::Claimable);
        Label->Owner().SetActive(!Claim->ActiveSelf());
    }
    if (DoubleWithAd)  // not for a VIP: his track pays more anyway
        DoubleWithAd->Owner().SetActive(status == ClaimStatus::Claimable && OnClaimDoubled &&
                                        !PlayerData::Self->Profile.IsVIP && Ask<Ads>().IsVideoAvailable(Doubling));

    Object& prize = Reward->Owner();
    Tween::KillAll(&prize);
    prize.SetLocalScale(Vector3::One);
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    if (status == ClaimStatus::Claimable)
        Scale(prize, 1.12f, 0.45f).SetEase(Ease::InOutSine).SetLoops(ForEver, ThereAndBack).SetTarget(&prize);
}

void UIRewardTrackItem::ShowProgress(float progress, float neededBefore, float needed) {
    // The step is reached, but earlier ones must be claimed first.
    const bool mustClaimEarlier = Waits && _status == ClaimStatus::None && progress >= needed;
    if (Waits) Waits->SetActive(mustClaimEarlier);
    if (!Progress) return;  // only the career path has this bar, which counts trophies
    Progress->Owner().SetActive(!mustClaimEarlier);
    if (_status == ClaimStatus::Claimable)
        Progress->ChangeToMaxedBarGraphics();
    else
        Progress->ChangeToDefaultBarGraphics();
    if (_status != ClaimStatus::None)
        Progress->SetMaxedProgression(Localization::Translate(
            _status == ClaimStatus::Claimable ? "General/Buttons/Claim" : "General/Terms/Claimed"));
    else if (progress > neededBefore)
        Progress->SetProgressionInstant(InverseLerp(neededBefore, needed, progress), static_cast<int>(progress),
                                        static_cast<int>(needed));
    else
        Progress->SetProgressionInstantWithBarTextOnly(0, ToTrophiesFormat(static_cast<int>(needed)));
}

ClaimStatus UIRewardTrackItem::StatusOf(const MultipleRewardTrack& track, int step) {
    if (step <= track.ProgressData.ClaimedRewardIndex) return ClaimStatus::Claimed;
    return track.IsClaimable(step) ? ClaimStatus::Claimable : ClaimStatus::None;
}

void UIRewardTrackItem::ShowStep(const MultipleRewardTrack& track, int step, const std::string& label) {
    const auto index = static_cast<std::size_t>(step);
    const auto& needed = track.Config.UnlockRequirements;
    const int neededBefore = step > 0 ? needed.at(index - 1) : 0;
    Show(label, track.TrackRewards.at(index), StatusOf(track, step));
    ShowProgress(track.ProgressData.ProgressAmount, static_cast<float>(neededBefore),
                 static_cast<float>(needed.at(index)));
}

}  // namespace vexa
