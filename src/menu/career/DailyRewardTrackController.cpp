#include "menu/career/DailyRewardTrackController.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/ProgressBar.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "progression/days/MedalRewards.h"
#include "progression/rewards/UIRewardItem.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterComponent<DailyRewardTrackController> registered("DailyRewardTrackController");
static const RegisterCall<&DailyRewardTrackController::OnClaimButtonClicked> claims("DailyRewardTrackController.Claim");

static constexpr float BarSeconds = 0.7f;

// Shows the medals won in the league today, and the car cards that they earn.
void DailyRewardTrackController::Initialize(const std::string& leagueId) {
    _league = leagueId;
    DailyMedalRewardTrack& track = PlayerData::Self->RewardTracks->GetDailyRewardTrack(leagueId);
    track.RefreshTimeCheck();  // begins a new day when the old one is over
    Reward->Sprite = UIRewardItem::PictureOf(track.Reward);
    CardsAvailablePanel->SetActive(!track.Completed);
    CardsUnavailablePanel->SetActive(track.Completed);
    inspClaimButton->SetActive(track.IsClaimable());
    StopAllRoutines();
    if (track.Completed) {
        Start(CountDown());
        return;
    }
    const int medals = static_cast<int>(track.ProgressData.ProgressAmount), price = track.Price();
    inspProgressBar->SetProgression(Clamp01(static_cast<float>(medals) / static_cast<float>(std::max(price, 1))),
                                    medals, price, BarSeconds);
}

Routine DailyRewardTrackController::CountDown() {
    for (;;) {
        const DailyMedalRewardTrack& track = PlayerData::Self->RewardTracks->GetDailyRewardTrack(_league);
        // A wrong clock may have set ResetTime too far ahead. EndOfDay puts that right.
        const std::int64_t midnight = TimeUtils::EndOfDay(track.ProgressData.ResetTime);
        const double left = TimeUtils::RemainingTime(midnight);
        ResetCountdown->Value = TimeUtils::GetDuration(left);
        co_await Seconds(1);
        if (left < 0) break;
    }
    // Initialize stops the countdown that is running. So it is called a frame later, when this one has ended.
    After(0, [this] { Initialize(_league); });
}

void DailyRewardTrackController::OnClaimButtonClicked() {
    const auto reward = TakeMedalReward(_league);
    Initialize(_league);  // first: the reward's screen hides this page, and a hidden page can't start its countdown
    if (reward) ShowRewards({*reward}, /*source=*/Constants::RESOURCE_ITEM_TYPE_MEDALCARD);
}

}  // namespace vexa
