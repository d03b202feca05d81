/*
 * Fills the career page from the player's trophies and the career track. Show redraws it all when
 * the page opens, when a child state ends and after a claimed reward has been shown, so a claim
 * only has to change the player's record.
 */
#include "menu/career/CareerPathController.h"

#include "career/Leagues.h"
#include "core/values/Constants.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/RacingLeague.h"
#include "menu/career/MapScrollPanel.h"
#include "player/record/PlayerData.h"
#include "progression/RewardClaims.h"
#include "progression/rewards/RewardTrackScroller.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterComponent<CareerPathController> registered("CareerPathController");

void CareerPathController::OnStateActivated() {
    StateFullView::OnStateActivated();
    Show();
}

void CareerPathController::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    Show();
}

void CareerPathController::Show() {
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    const RacingLeague* next = Leagues::NextToOpen(trophies);
    LeagueIcon->Owner().SetActive(next != nullptr);
    if (next) {
        LeagueIcon->Sprite = next->IconInCard;
        LeagueGoal->Value = Leagues::GoalOf(*next);
    }
    Map->SetCurrentLeagueProgression(trophies);
    Scroller->OnClaim = [this] { ClaimStep(); };
    Scroller->Show(GetCareerTrack());
}

void CareerPathController::ClaimStep() {
    // A tap that comes while the page isn't the active state takes no reward.
    if (State != StateActive) return;
    // Without a reward to take, nothing opens. The callback runs later, when the page may be gone,
    // so it checks its reference before it redraws.
    if (const auto reward = TakeCareerStep())
        ShowRewards({*reward}, /*source=*/Constants::RESOURCE_ITEM_TYPE_CAREERPATH, [self = Ref(this)] {
            if (self && self->State == StateActive) self->Show();
        });
}

}  // namespace vexa
