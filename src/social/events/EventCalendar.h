#pragma once

#include "career/events/RaceEventController.h"
#include "core/UseEngine.h"
#include "engine/scene/Signal.h"

namespace vexa {

// Keeps the menu's events up to date; nothing else loads them. It loads the daily events, with the player's places in
// those that are over, and does so again when an event ends. It enters the player for the featured car's challenge, and
// lets the server forget the mail whose rewards are saved.
class EventCalendar : public Component {
public:
    static EventCalendar* Instance();
    // Sent when there is something new to show.
    static inline Signal<> OnChanged;

    void Load();

    void OnEnabled() override;
    void OnFrame() override;

private:
    void FollowChallenge();

    double _nextLoad = 0;     // when the events are loaded again: seconds of the server's clock
    double _nextLook = 0;     // when OnFrame checks again whether there is something to do: seconds of RunningTime
    double _nextRanking = 0;  // when the challenge's ranking is asked for again: seconds of RunningTime
    RaceEventStatus _status = RaceEventStatus::None;  // what the challenge's status was at the last check
};

}  // namespace vexa
