#include <algorithm>

#include "career/events/EventRaceManager.h"
#include "core/widgets/NotificationIndicator.h"
#include "player/record/PlayerData.h"
#include "social/events/EventCalendar.h"

namespace vexa {

// Shows how many events wait for the player: those that he may join, and those that have a reward for him.
class DailyEventsBadge : public Component {
public:
    Ref<NotificationIndicator> Badge;

    void OnEnabled() override {
        EventCalendar::OnChanged.RemoveOwner(this);
        EventCalendar::OnChanged.Add(this, [this] { Refresh(); });
        Refresh();
    }

    static void Describe(auto& type) { type.Field("Badge", &DailyEventsBadge::Badge); }

private:
    void Refresh() {
        const auto isWaiting = [](const std::shared_ptr<RaceEventData>& event) {
            return event->EventState == EventState::Reward ||
                   (event->EventState == EventState::Joinable && (!event->VIPEvent || PlayerData::Self->Profile.IsVIP));
        };
        Badge->Initialize(
            static_cast<int>(std::ranges::count_if(EventRaceManager::Instance().AvailableDailyEvents(), isWaiting)));
    }
};

static const RegisterComponent<DailyEventsBadge> registered("DailyEventsBadge");

}  // namespace vexa
