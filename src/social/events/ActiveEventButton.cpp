#include "core/widgets/NotificationIndicator.h"
#include "core/widgets/ProgressBar.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"
#include "social/events/PopupCarChallengeEvent.h"

namespace vexa {

static const RegisterComponent<ActiveEventButton> registered("ActiveEventButton");
static const RegisterCall<&ActiveEventButton::Open> opens("ActiveEventButton.Open");

void ActiveEventButton::OnEnabled() {
    RaceEventController& event = RaceEventController::Instance();
    event.OnEventUpdated.RemoveOwner(this);
    event.OnEventUpdated.Add(this, [this] { Refresh(); });
    Refresh();
}

void ActiveEventButton::Refresh() {
    RaceEventController& event = RaceEventController::Instance();
    const RaceEventStatus status = event.EventStatus();
    Root->SetActive(status != RaceEventStatus::None);
    if (status == RaceEventStatus::None) return;
    if (const CarValues* car = event.FeaturedCar()) Car->Sprite = car->CardIcon;
    PopupCarChallengeEvent::SetEventMilestoneView(*Reward, *Milestone);
    const bool isOver = status == RaceEventStatus::Ended;
    const int placeRewards = isOver ? 1 : 0;
    const int waiting = static_cast<int>(event.GetUnclaimedMilestoneRewards().size()) + placeRewards;
    Claimable->SetActive(waiting > 0);
    // It lies over the milestone, and in the middle when none is shown any more.
    Claimable->Get<Rect>()->Position.X = isOver ? 0 : Milestone->Owner().Get<Rect>()->Position.X;
    Badge->Initialize(waiting);
}

void ActiveEventButton::Open() { ShowRaceEvent(); }

}  // namespace vexa
