#include "core/widgets/NotificationIndicator.h"
#include "core/widgets/ProgressBar.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"
#include "social/events/PopupCarChallengeEvent.h"

namespace vexa {

// The button of the featured car's challenge, on the race page: how far its next milestone is, and how many rewards
// wait.
class ActiveEventButton : public Component {
public:
    Ref<Object> Root;
    Ref<Image> Car, Reward;
    Ref<ProgressBar> Milestone;
    Ref<NotificationIndicator> Badge;
    Ref<Object> Claimable;  // says that a reward waits

    void OnEnabled() override;
    void Open() { ShowRaceEvent(); }

    static void Describe(auto& type) {
        type.Field("Root", &ActiveEventButton::Root);
        type.Field("Car", &ActiveEventButton::Car);
        type.Field("Reward", &ActiveEventButton::Reward);
        type.Field("Milestone", &ActiveEventButton::Milestone);
        type.Field("Badge", &ActiveEventButton::Badge);
        type.Field("Claimable", &ActiveEventButton::Claimable);
    }

private:
    void Refresh();
};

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
    // When the event is over, a reward for the player's place waits. Once he has claimed it, the status is None.
    const int placeRewards = isOver ? 1 : 0;
    const int waiting = static_cast<int>(event.GetUnclaimedMilestoneRewards().size()) + placeRewards;
    Claimable->SetActive(waiting > 0);
    // `Claimable` lies over the milestone. When the event is over, no milestone is shown, and `Claimable` lies in the
    // middle.
    Claimable->Get<Rect>()->Position.X = isOver ? 0 : Milestone->Owner().Get<Rect>()->Position.X;
    Badge->Initialize(waiting);
}

}  // namespace vexa
