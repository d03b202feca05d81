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

// A new player opens the crate of his first cup before he can claim a reward here.
static bool CanClaimRewards() { return !IsWelcomeChestDue(); }

void CareerPathPanelController::Initialize() {
    UIUpdateManager& shown = UIUpdateManager::Instance();
    // Listens once, however often this is called.
    shown.UpdateEvents().AddListener(this, &CareerPathPanelController::UpdatePathProgression);

    const CareerRewardTrack& track = GetCareerTrack();
    const std::vector<int>& needed = track.Config.UnlockRequirements;  // trophies for each reward
    const auto next = static_cast<std::size_t>(track.ProgressData.ClaimedRewardIndex + 1);
    const bool isAnyLeft = next < needed.size() && next < track.TrackRewards.size();
    Owner().SetActive(isAnyLeft);
    if (!Owner().IsActive()) return;  // no reward is left, or the whole page is hidden
    _previous = next > 0 ? needed[next - 1] : 0;
    _next = needed[next];
    inspRewardIcon->Sprite = UIRewardItem::PictureOf(track.TrackRewards[next]);
    inspCurrentRankIcon->Initialize(PlayerData::Self->Progression.Rank);

    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    const auto reached = std::ranges::upper_bound(needed, trophies) - needed.begin();
    const int unclaimed = static_cast<int>(reached) - static_cast<int>(next);  // below 0 after lost trophies: no badge
    Waiting->Initialize(CanClaimRewards() ? unclaimed : 0);
    Tween::KillAll(this);  // the number may still be counting
    Show(shown.CurrentDisplayedTrophies());
}

// Counts up or down to the player's new trophies.
void CareerPathPanelController::UpdatePathProgression(const CareerTrophyUpdateEvent& event) {
    const int change = std::abs(event.ChangedAmount);
    constexpr float PulseSeconds = 0.15f;  // the number swells once for each trophy, but at most 15 times
    const float seconds = std::clamp(static_cast<float>(change) * PulseSeconds, 0.45f, 2.25f);
    PunchScale(inspTrophyAmount->Owner(), Vector3::One * 0.18f, PulseSeconds, /*vibrato=*/1, /*elasticity=*/0.2f)
        .SetLoops(std::clamp(change, 1, 15));
    Tween::KillAll(this);
    Tween::Count(event.CurrentAmount, event.NewTrueAmount, seconds,
                 [this](std::int64_t trophies) { Show(static_cast<int>(trophies)); })
        .SetEase(Ease::OutExpo)
        .SetTarget(this);
}

void CareerPathPanelController::Show(int trophies) {
    // A player who has lost trophies may have fewer than `_previous`.
    const int from = std::min(_previous, trophies);
    const float fill = Clamp01(static_cast<float>(trophies - from) / static_cast<float>(std::max(1, _next - from)));
    inspProgressBarFill->FillAmount = fill;
    // The player may have more trophies than the next reward needs. Until he claims it, the number stops at what the
    // reward needs, as the bar stops when it is full.
    inspTrophyAmount->Value =
        ToMoneyFormat(std::min(trophies, _next)) + " / " + ToMoneyFormat(_next) + " " + TextIcons::Trophy;
    ShowClaim(fill >= 1 && CanClaimRewards());
}

void CareerPathPanelController::ShowClaim(bool canClaim) {
    const bool isPulsing = !Tween::Of(inspRewardIcon).empty();
    const bool isShownSo = inspClaim->IsActive() == canClaim && isPulsing == canClaim;
    if (isShownSo) return;
    inspClaim->SetActive(canClaim);
    Tween::KillAll(inspRewardIcon);
    inspRewardIcon->Owner().SetLocalScale(Vector3::One);
    if (!canClaim) return;
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    Scale(inspRewardIcon->Owner(), 1.14f, 0.45f)
        .SetEase(Ease::InOutSine)
        .SetLoops(ForEver, ThereAndBack)
        .SetTarget(inspRewardIcon);
}

}  // namespace vexa
