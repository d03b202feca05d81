#include "race/drivers/DriverNerve.h"

#include "race/drivers/AIStrategy.h"

namespace vexa {

// A driver's pace is the share of his top speed that he is willing to drive. That top speed is set before the race, and
// his engine can do a little more.
static constexpr float Easing = 0.1f;       // share of the top speed by which the pace changes in a second
static constexpr float PullingOff = 3.25f;  // seconds from standstill to two thirds of MostPace

float DriverNerve::Update(const AIStrategy& strategy, bool savesCar, bool fights, float seconds, float duelPace) {
    _driven += seconds;
    const float onThisDay = 1 + strategy.Form * _form;  // he is a little better or worse in each race
    // He gets tired in a duel, too, so this is called even then.
    const float usual = PaceWithoutDuel(strategy, savesCar, fights, seconds) * onThisDay;
    const float wanted =
        duelPace > 0 ? std::clamp(duelPace, strategy.BreatherPace, strategy.PursuitPace * (1 + strategy.Reserve))
                     : usual;
    _pace += std::clamp(wanted - _pace, -Easing * seconds, Easing * seconds);
    // Just after the start the pace is limited. Otherwise the driver could use the full power of his engine and leave
    // the player standing on the grid.
    return std::min(_pace, MostPace * (1 - std::exp(-_driven / PullingOff)));
}

// The pace that the driver wants while he has no duel for the lead. `savesCar` is true in a safe lead, and `fights`
// while another car is near him. Such a fight uses up his strength. Then he rests, and afterwards he has new strength.
float DriverNerve::PaceWithoutDuel(const AIStrategy& strategy, bool savesCar, bool fights, float seconds) {
    if (_startsGently && _driven < strategy.GentleStart) return strategy.GentlePace;
    if (_rest > 0) {
        _rest -= seconds;
        return strategy.BreatherPace;
    }
    if (_strength <= 0) _strength = strategy.Stamina * _luck.Range(0.4f, 1.6f);
    if (savesCar) return strategy.LeadPace;
    if (!fights) return strategy.PursuitPace;
    _strength -= seconds;
    if (_strength <= 0) _rest = strategy.Breather * _luck.Range(0.7f, 1.3f);
    return strategy.PursuitPace;
}

}  // namespace vexa
