#pragma once

#include "career/events/RaceEventController.h"
#include "core/UseEngine.h"
#include "engine/scene/Signal.h"

namespace vexa {

// Keeps the menu's events up to date, and nobody else does: it loads the daily ones with the places of those that are
// over, again when one ends, takes part in the featured car's challenge, and lets the server forget what was paid.
class EventCalendar : public Component {
public:
    static EventCalendar* Instance();
    // There is something new to show.
    static inline Signal<> OnChanged;

    void Load();

    void OnEnabled() override;
    void OnFrame() override;

private:
    void FollowChallenge();

    double _nextLoad = 0;                             // of the server's clock
    double _nextLook = 0, _nextRanking = 0;           // of the running time
    RaceEventStatus _status = RaceEventStatus::None;  // of the challenge, when it was looked at last
};

}  // namespace vexa
