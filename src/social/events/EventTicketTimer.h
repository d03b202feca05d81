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
    Ref<Button> WatchButton;  // while the player has no ticket, it offers one for watching an advertisement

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
