#pragma once

#include "career/events/RaceEventController.h"
#include "core/UseEngine.h"
#include "engine/scene/Signal.h"

namespace vexa {

// Keeps the menu's events up to date; nothing else loads them. It loads the daily events, with the player's places in
// those that are over, and does so again when an event ends. It enters the player for the featured car's challenge, and
// lets the server forget places that were paid.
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

    double _nextLoad = 0;                             // seconds of the server's clock
    double _nextLook = 0, _nextRanking = 0;           // seconds of RunningTime
    RaceEventStatus _status = RaceEventStatus::None;  // of the challenge, when it was looked at last
};

}  // namespace vexa
