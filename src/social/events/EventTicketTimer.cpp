/*
 * Once a second, hands out the tickets that are due, then shows the number held and the wait for
 * the next. A video watched to its end also brings a ticket, and the display follows at once.
 */
#include "social/events/EventTicketTimer.h"

#include "career/events/EventTickets.h"
#include "core/ports/Ads.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<EventTicketTimer> registered("EventTicketTimer");
static const RegisterCall<&EventTicketTimer::WatchAd> watches("EventTicketTimer.WatchAd");

Routine EventTicketTimer::KeepUpToDate() {
    while (true) {  // until the timer is switched off
        // Without player data this round is skipped, and the loop tries again a second later.
        if (PlayerData::Self) Refresh();
        co_await Seconds(1);
    }
}

void EventTicketTimer::Refresh() {
    // Must come before the reads below, so that they include the tickets just given.
    EventTickets::Refresh();  // gives the free tickets that are due
    const int held = EventTickets::Count();
    const double next = EventTickets::NextIn();
    inspTicketAmountDisplay->Value = ToMoneyFormat(held);
    inspTicketGainTimer->Value =
        next > 0 ? Localization::Translate("Events/Daily/Next Ticket") + TimeUtils::GetDuration(next) : "";
    WatchButton->Owner().SetActive(held == 0 && Ask<Ads>().IsVideoAvailable(AdPlacement::TicketAd));
}

void EventTicketTimer::WatchAd() {
    Ask<Ads>().ShowAd(AdPlacement::TicketAd, [self = Ref<EventTicketTimer>(this)](ShowResult result) {
        // An advertisement that ends with another result gives nothing.
        if (result != ShowResult::Finished) return;
        EventTickets::GiveForAd();
        // The timer may be gone when the advertisement ends. The ticket is given even so; only the
        // redraw is left out.
        if (self) self->Refresh();
    });
}

}  // namespace vexa
