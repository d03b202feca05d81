#include "social/events/EventCalendar.h"

#include <algorithm>
#include <utility>

#include "backend/OrvelHTTPManager.h"
#include "backend/second/Backend.h"
#include "career/events/EventRaceManager.h"
#include "career/events/EventTickets.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/RunningTime.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "protocol/Limits.h"
#include "social/events/EventOffer.h"

namespace vexa {

static const RegisterComponent<EventCalendar> registered("EventCalendar");

static constexpr double PlacesKnownAfter = Limits::HotLapOnItsWay + 10;  // seconds after an event's end
static constexpr double LookEvery = 1, RankEvery = 60;                   // seconds

EventCalendar* EventCalendar::Instance() { return FindTheOne<EventCalendar>(); }

void EventCalendar::OnEnabled() {
    if (!PlayerData::Self) return;
    RaceEventController::Instance().Initialize();
    StartCountingOffers(*this);
    Load();
}

void EventCalendar::Load() {
    if (!OrvelHTTPManager::Instance()) return;
    // Should no answer come, the next try is a minute away.
    _nextLoad = static_cast<double>(TimeUtils::CurrentTime()) + 60;
    EventRaceManager::Instance().GetEventRaces([self = Ref<EventCalendar>(this)] {
        if (!self) return;
        const auto now = static_cast<double>(TimeUtils::CurrentTime());
        double next = now + TimeUtils::HOUR_AS_SECONDS;
        // Something new comes when an event ends, and when its places are known.
        for (const auto& event : EventRaceManager::Instance().AvailableDailyEvents())
            for (const double afterEnd : {0.0, PlacesKnownAfter}) {
                const double moment = static_cast<double>(event->EndTime) + afterEnd;
                if (event->EndTime > 0 && moment > now) next = std::min(next, moment + 1);
            }
        self->_nextLoad = next;
        OnChanged();
    });
}

void EventCalendar::OnFrame() {
    if (!PlayerData::Self || RunningTime::Now() < _nextLook) return;
    _nextLook = RunningTime::Now() + LookEvery;
    EventTickets::Refresh();
    MailRewards::Settle();  // lets the server forget the mail whose rewards are saved
    if (static_cast<double>(TimeUtils::CurrentTime()) >= _nextLoad) Load();
    FollowChallenge();
}

void EventCalendar::FollowChallenge() {
    const Backend* backend = Backend::Instance();
    if (!backend || !backend->HasLoggedIn) return;
    RaceEventController& challenge = RaceEventController::Instance();
    challenge.DropUnplayed();  // an ended challenge without points makes room for the next one
    const RaceEventStatus status = challenge.EventStatus();
    const bool hasChanged = std::exchange(_status, status) != status;
    // The backend is asked once a minute. In two cases it is asked at once: for the final places when a challenge has
    // just ended, and for the next challenge when the ended one has just been removed.
    const bool hasJustEnded = hasChanged && status == RaceEventStatus::Ended;
    const bool wasJustRemoved = hasChanged && status == RaceEventStatus::None;
    const bool isMinuteOver = RunningTime::Now() >= _nextRanking;
    if (!isMinuteOver && !hasJustEnded && !wasJustRemoved) return;
    _nextRanking = RunningTime::Now() + RankEvery;
    if (challenge.ActiveRaceEvent)
        challenge.RefreshLeaderboard();
    else
        challenge.StartEventIfAvailable();
}

}  // namespace vexa
