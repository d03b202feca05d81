#include "social/events/EventTicketTimer.h"

#include "career/events/EventTickets.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<EventTicketTimer> registered("EventTicketTimer");

Routine EventTicketTimer::Count() {
    while (true) {
        if (PlayerData::Self) {
            EventTickets::Refresh();
            const double next = EventTickets::NextIn();
            inspTicketAmountDisplay->Value = ToMoneyFormat(EventTickets::Count());
            inspTicketGainTimer->Value =
                next > 0 ? Localization::Translate("Events/Daily/Next Ticket") + TimeUtils::GetTimeHHMMSS(next) : "";
        }
        co_await Seconds(1);
    }
}

}  // namespace vexa
