#include "menu/days/LoginRewardTrackController.h"

#include "core/values/Constants.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/motion/Tween.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "progression/days/LoginDays.h"
#include "progression/rewards/UIRewardTrackItem.h"
#include "store/crates/ShowRewards.h"

// The page shows two calendars, one for everybody and one for VIP players. Each is a track of rewards, with a card for
// each day of play. The player takes the rewards of his own calendar only.
namespace vexa {

using Calendar = LoginRewardTrackController;
static const RegisterComponent<Calendar> registered("LoginRewardTrackController");
static const RegisterCall<&Calendar::OnBackPressed> closes("LoginRewardTrackController.Close");

static bool IsVip() { return PlayerData::Self->Profile.IsVIP; }

bool Calendar::OpenIfDue() {
    const StatsManager& stats = StatsManager::Instance();
    MenuController* menu = MenuController::Instance();
    auto* calendar = World::Instance().FindFirst<Calendar>(InactiveToo);
    const bool knowsTheGame = stats.IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE) &&
                              stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE);
    if (!knowsTheGame || !menu || !calendar || !menu->MainScreen->IsPageOpen()) return false;
    LoginDays::CountToday();  // today is a day of play, too
    if (LoginDays::GetUnclaimedLoginRewards(IsVip()) == 0) return false;
    menu->SetActiveState(calendar);
    return true;
}

void Calendar::OnStateActivated() {
    StateFullView::OnStateActivated();
    LoginDays::CountToday();
    SetRewardTrackItems();
    for (Object* track : {DefaultTrack.Get(), VIPTrack.Get()}) {
        float delay = 0;
        for (Object* day : track->Children())
            Scale(*day, 1, 0.3f).From(Vector3::One * 0.7f).SetEase(Ease::OutBack).SetDelay(delay += 0.04f);
    }
}

void Calendar::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    SetRewardTrackItems();
}

// While the page is open, a new day may begin, or the player may become a VIP.
void Calendar::UpdateState() {
    const bool isNewDay = LoginDays::CountToday();
    if (isNewDay || _wasVip != IsVip()) SetRewardTrackItems();
}

void Calendar::OnBackPressed() {
    if (State != StateActive) return;
    const bool mustTakeReward = LoginDays::GetUnclaimedLoginRewards(IsVip()) > 0;
    if (!mustTakeReward) EndState();
}

void Calendar::SetRewardTrackItems() {
    _wasVip = IsVip();
    constexpr bool ForEverybody = false, ForVips = true;
    ShowTrack(*DefaultTrack, ForEverybody);
    ShowTrack(*VIPTrack, ForVips);
    inspVIPMask->SetActive(!IsVip());
    inspBackButton->SetActive(LoginDays::GetUnclaimedLoginRewards(IsVip()) == 0);
}

void Calendar::ShowTrack(Object& parent, bool forVips) {
    const LoginRewardTrack& track = LoginDays::Track(forVips);
    const bool isOwn = forVips == IsVip();
    parent.Get<CanvasGroup>()->Alpha = isOwn ? 1 : 0.7f;
    for (std::size_t i = 0; i < track.TrackRewards.size(); ++i) {
        Object& day = i < parent.Children().size() ? *parent.Children()[i] : Make(RewardItemPrefab, &parent);
        day.Name = "Day " + std::to_string(i + 1);
        auto& item = *day.Get<UIRewardTrackItem>();
        constexpr bool Plain = false, Doubled = true;
        item.OnClaim = [this] { ClaimDays(Plain); };
        item.OnClaimDoubled = [this] { ClaimDays(Doubled); };
        ClaimStatus status = UIRewardTrackItem::StatusOf(track, static_cast<int>(i));
        // The player can't take rewards from the calendar that isn't his own.
        if (!isOwn && status == ClaimStatus::Claimable) status = ClaimStatus::None;
        item.Show(Localization::Translate("Days/Calendar/Day") + std::to_string(i + 1), track.TrackRewards[i], status);
    }
    while (parent.Children().size() > track.TrackRewards.size()) parent.Children().back()->DestroyNow();
}

void Calendar::ClaimDays(bool isDoubled) {
    if (State != StateActive) return;
    std::vector<RewardDataDTO> taken;
    while (const auto reward = LoginDays::Take(IsVip(), isDoubled)) {
        taken.push_back(*reward);
        if (isDoubled) break;  // the advertisement that the player has watched doubles one day only
    }
    if (taken.empty()) return;
    constexpr float SecondsWithTick = 0.6f;  // how long the taken day shows its tick before the page closes
    CollectRewards(taken, /*source=*/Constants::RESOURCE_ITEM_TYPE_LOGINCALENDAR, [self = Ref<Calendar>(this)] {
        // OnBackPressed closes the page, unless the reward of another day still waits.
        if (self) self->After(SecondsWithTick, [self] { self->OnBackPressed(); });
    });
    SetRewardTrackItems();
}

}  // namespace vexa
