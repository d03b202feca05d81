#include "race/drivers/Duel.h"

#include <algorithm>

#include "race/drivers/AIStrategy.h"

// A driver of the game fights with his rival for the lead. He waits until the rival leads alone, attacks, and defends
// the lead once he has passed. Then he tires, so that he is passed again. In the last sprint of a race nobody attacks.
namespace vexa {

// In these values distances are metres, and speeds are shares of the rival's speed.
static constexpr float Memory = 7;  // seconds over which the driver takes the mean of the rival's speed

static constexpr float InReach = 12;        // a driver who waits shall be no farther behind than this
static constexpr float CatchingUp = 1.02f;  // his speed while he is farther behind

static constexpr float LongestAttack = 15;  // seconds after which an attack without a pass is given up
static constexpr float FarEnough = 10;      // a pass is complete when one of the two leads by this much

static constexpr float DefendedLead = 16;  // the lead that the driver tries to keep while he defends it
// For each 4 metres that are missing from DefendedLead he drives 1 % faster, and for each 4 metres too many 1 % slower.
static constexpr float MetresPerPercent = 4;
static constexpr float LeastDefence = 0.95f, MostDefence = 1.03f;  // limits of his speed while he defends the lead

static constexpr float Tired = 0.91f, TiredInSprint = 0.94f;  // his speed when he tires

void Duel::Enter(State state) {
    _state = state;
    _timer = 0;
}

bool Duel::TakeBoost(const AIStrategy& strategy) {
    if (_state != State::Attacks || _boosts >= strategy.Boosts) return false;
    ++_boosts;
    return true;
}

float Duel::Update(const AIStrategy& strategy, const Situation& now, float seconds) {
    constexpr float NoFight = 0;  // the driver keeps his usual speed
    _watched = std::min(_watched + seconds, Memory);
    _rivalSpeed += (now.RivalSpeed - _rivalSpeed) * seconds / _watched;
    const bool isFighter = strategy.Patience > 0;
    if (!isFighter) return NoFight;
    const bool hasPassed = now.Lead > FarEnough, wasPassed = now.Lead < -FarEnough;
    _timer += seconds;
    switch (_state) {
        case State::Waits: {
            // An attack needs a rival who leads alone, and who is too fast for the driver's usual speed.
            const bool mayAttack = now.RivalLeadsAlone && !now.IsRaceNearlyOver && _rivalSpeed >= now.UsualSpeed;
            if (!mayAttack) _timer = 0;
            if (_timer > strategy.Patience) Enter(State::Attacks);
            const bool isTooFarBehind = now.Lead < -InReach && !now.IsRaceNearlyOver;
            return isTooFarBehind ? std::max(now.UsualSpeed, _rivalSpeed * CatchingUp) : NoFight;
        }
        case State::Attacks: {
            const bool givesUp = now.IsRaceNearlyOver || (_timer > LongestAttack && !hasPassed);
            if (givesUp)
                Enter(State::Waits);
            else if (hasPassed)
                Enter(State::Defends);
            return _rivalSpeed * (1 + strategy.Attack);
        }
        case State::Defends: {
            if (wasPassed)
                Enter(State::Waits);
            else if (_timer > strategy.Defence || now.IsRaceNearlyOver)
                Enter(State::GetsTired);
            const float change = (DefendedLead - now.Lead) / (MetresPerPercent * 100);
            return _rivalSpeed * std::clamp(1 + change, LeastDefence, MostDefence);
        }
        case State::GetsTired:
            if (wasPassed) Enter(State::Waits);
            return now.IsRaceNearlyOver ? std::min(now.UsualSpeed, _rivalSpeed) * TiredInSprint : _rivalSpeed * Tired;
    }
    return NoFight;
}

}  // namespace vexa
