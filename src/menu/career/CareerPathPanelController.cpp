#include "menu/career/CareerPathPanelController.h"

#include <algorithm>
#include <cmath>

#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "core/widgets/NotificationIndicator.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "garage/UIRankIcon.h"
#include "player/record/PlayerData.h"
#include "player/record/UIUpdateManager.h"
#include "progression/RewardClaims.h"
#include "progression/rewards/UIRewardItem.h"
#include "store/LootGrants.h"

namespace vexa {

static const RegisterComponent<CareerPathPanelController> registered("CareerPathPanelController");

void CareerPathPanelController::Initialize() {
    UIUpdateManager& shown = UIUpdateManager::Instance();
    // Listens once, however often this is called.
    shown.UpdateEvents().AddListener(this, &CareerPathPanelController::UpdatePathProgression);
    const CareerRewardTrack& track = GetCareerTrack();
    const auto next = static_cast<std::size_t>(track.ProgressData.ClaimedRewardIndex + 1);
    const std::vector<int>& needed = track.Config.UnlockRequirements;
    Owner().SetActive(next < needed.size() && next < track.TrackRewards.size());
    if (!Owner().IsActive()) return;  // all rewards are claimed
    _previous = next > 0 ? needed[next - 1] : 0;
    _next = needed[next];
    inspRewardIcon->Sprite = UIRewardItem::PictureOf(track.TrackRewards[next]);
    inspCurrentRankIcon->Initialize(PlayerData::Self->Progression.Rank);
    const auto reached =
        std::ranges::upper_bound(needed, PlayerData::Self->Progression.CareerTrophies) - needed.begin();
    // A new player opens his first crate before he can claim a reward here.
    Waiting->Initialize(IsWelcomeChestDue() ? 0 : static_cast<int>(reached) - static_cast<int>(next));
    Tween::KillAll(this);
    Show(shown.CurrentDisplayedTrophies());
}

void CareerPathPanelController::Show(int trophies) {
    // A player who has lost trophies may have fewer than the last reward needed.
    const int from = std::min(_previous, trophies);
    const float fill = Clamp01(static_cast<float>(trophies - from) / static_cast<float>(std::max(1, _next - from)));
    inspProgressBarFill->FillAmount = fill;
    // While the reward waits the bar is full, however far the player has got.
    inspTrophyAmount->Value =
        ToMoneyFormat(std::min(trophies, _next)) + " / " + ToMoneyFormat(_next) + " " + TextIcons::Trophy;
    ShowClaim(fill >= 1 && !IsWelcomeChestDue());
}

void CareerPathPanelController::UpdatePathProgression(const CareerTrophyUpdateEvent& event) {
    const float seconds = std::clamp(std::abs(static_cast<float>(event.ChangedAmount)) * 0.15f, 0.45f, 2.25f);
    PunchScale(inspTrophyAmount->Owner(), Vector3::One * 0.18f, 0.15f, 1, 0.2f)
        .SetLoops(std::clamp(std::abs(event.ChangedAmount), 1, 15));
    Tween::KillAll(this);
    Tween::Count(event.CurrentAmount, event.NewTrueAmount, seconds,
                 [this](std::int64_t trophies) { Show(static_cast<int>(trophies)); })
        .SetEase(Ease::OutExpo)
        .SetTarget(this);
}

void CareerPathPanelController::ShowClaim(bool isReached) {
    const bool isPulsing = !Tween::Of(inspRewardIcon).empty();
    if (inspClaim->IsActive() == isReached && isPulsing == isReached) return;
    inspClaim->SetActive(isReached);
    Tween::KillAll(inspRewardIcon);
    inspRewardIcon->Owner().SetLocalScale(Vector3::One);
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    if (isReached)
        Scale(inspRewardIcon->Owner(), 1.14f, 0.45f)
            .SetEase(Ease::InOutSine)
            .SetLoops(ForEver, ThereAndBack)
            .SetTarget(inspRewardIcon);
}

}  // namespace vexa
