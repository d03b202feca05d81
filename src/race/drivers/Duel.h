#pragma once

#include "core/UseEngine.h"

namespace vexa {

struct AIStrategy;

// How a driver of the game fights with his rival for the lead. The player is the rival of at least one driver: so he
// has company, however quick he is. When the rival leads alone, the driver comes up, passes, holds the lead for a
// while, and then gets tired, so that he can be passed again. Near the end of the race nobody attacks.
class Duel {
public:
    struct Situation {
        float Lead = 0;                // metres that the driver is ahead of the rival
        float RivalSpeed = 0;          // km/h
        float UsualSpeed = 0;          // km/h, the driver's own without a fight
        bool RivalLeadsAlone = false;  // the rival leads the race, with nobody beside him
        bool IsRaceNearlyOver = false;
    };
    // Call it in each step: returns the speed that the fight asks for, in km/h, or 0 while there is none.
    float Update(const AIStrategy& strategy, const Situation& now, float seconds);
    // Takes one of the `Boosts` that the driver has for a race. False when none is left, or when he doesn't attack.
    bool TakeBoost(const AIStrategy& strategy);

private:
    enum class State { Waits, Attacks, Defends, GetsTired };
    void Enter(State state);

    State _state = State::Waits;
    int _boosts = 0;  // taken in this race
    // Seconds in this state. While the driver waits, this counts only how long an attack has been possible.
    float _timer = 0;
    float _watched = 0;     // seconds over which _rivalSpeed is the mean
    float _rivalSpeed = 0;  // km/h, in the mean
};

}  // namespace vexa
