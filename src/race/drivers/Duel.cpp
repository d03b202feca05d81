#include "race/drivers/Duel.h"

#include <algorithm>

#include "race/drivers/AIStrategy.h"

namespace vexa {

static constexpr float Memory = 7;          // seconds over which the driver takes the mean of the rival's speed
static constexpr float LongestAttack = 15;  // seconds after which an attack without a pass is given up
static constexpr float FarEnough = 10;      // metres of lead after which a pass is done
static constexpr float DefendedLead = 16;   // metres that he tries to keep while he defends his lead
static constexpr float Calmness = 400;      // metres: a lead that is longer or shorter by 4 changes his speed by 1 %
static constexpr float LeastDefence = 0.95f, MostDefence = 1.03f;  // of the rival's speed
static constexpr float Tired = 0.91f, TiredInSprint = 0.94f;       // of the rival's speed
static constexpr float InReach = 12;                               // metres behind the rival
static constexpr float CatchingUp = 1.02f;                         // of the rival's speed, for a driver farther behind

void Duel::Enter(State state) {
    _state = state;
    _since = 0;
}

bool Duel::TakeBoost(const AIStrategy& strategy) {
    if (_state != State::Attacks || _boosts >= strategy.Boosts) return false;
    ++_boosts;
    return true;
}

float Duel::Update(const AIStrategy& strategy, const Situation& now, float seconds) {
    _watched = std::min(_watched + seconds, Memory);
    _rivalSpeed += (now.RivalSpeed - _rivalSpeed) * seconds / _watched;
    if (strategy.Patience <= 0) return 0;  // he never fights, and keeps his usual speed
    const bool wasPassed = now.Lead < -FarEnough;
    _since += seconds;
    switch (_state) {
        case State::Waits:
            // An attack needs a rival who leads alone, and whom the driver can't follow at his usual pace. In the last
            // sprint there are none.
            if (!now.IsAlone || now.Sprints || _rivalSpeed < now.UsualSpeed) _since = 0;
            if (_since > strategy.Patience) Enter(State::Attacks);
            return now.Lead < -InReach && !now.Sprints ? std::max(now.UsualSpeed, _rivalSpeed * CatchingUp) : 0;
        case State::Attacks:
            if (now.Lead > FarEnough) Enter(State::Defends);
            if (_since > LongestAttack || now.Sprints) Enter(State::Waits);
            return _rivalSpeed * (1 + strategy.Attack);
        case State::Defends:
            if (_since > strategy.Defence || now.Sprints) Enter(State::Tires);
            if (wasPassed) Enter(State::Waits);
            return _rivalSpeed * std::clamp(1 + (DefendedLead - now.Lead) / Calmness, LeastDefence, MostDefence);
        case State::Tires:
            if (wasPassed) Enter(State::Waits);
            return now.Sprints ? std::min(now.UsualSpeed, _rivalSpeed) * TiredInSprint : _rivalSpeed * Tired;
    }
    return 0;
}

}  // namespace vexa
