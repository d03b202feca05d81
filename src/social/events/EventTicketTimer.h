#pragma once

#include "core/UseEngine.h"

namespace engine {
class Text;
}

namespace vexa {

// How many tickets the player has, and when the next free one comes.
class EventTicketTimer : public Component {
public:
    Ref<Text> inspTicketAmountDisplay, inspTicketGainTimer;

    void OnEnabled() override { Start(Count()); }

    static void Describe(auto& type) {
        type.Field("inspTicketAmountDisplay", &EventTicketTimer::inspTicketAmountDisplay);
        type.Field("inspTicketGainTimer", &EventTicketTimer::inspTicketGainTimer);
    }

private:
    Routine Count();
};

}  // namespace vexa
