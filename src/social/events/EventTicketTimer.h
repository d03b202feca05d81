#pragma once

#include "core/UseEngine.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace vexa {

// How many tickets the player has, and when the next free one comes.
class EventTicketTimer : public Component {
public:
    Ref<Text> inspTicketAmountDisplay, inspTicketGainTimer;
    Ref<Button> WatchButton;  // a ticket for an advertisement, while the player has none

    void OnEnabled() override { Start(KeepUpToDate()); }
    void WatchAd();

    static void Describe(auto& type) {
        type.Field("inspTicketAmountDisplay", &EventTicketTimer::inspTicketAmountDisplay);
        type.Field("inspTicketGainTimer", &EventTicketTimer::inspTicketGainTimer);
        type.Field("WatchButton", &EventTicketTimer::WatchButton);
    }

private:
    Routine KeepUpToDate();
    void Refresh();
};

}  // namespace vexa
