#include "multiplayer/RamWatch.h"

#include <cmath>
#include <limits>

namespace vexa {

static constexpr float Abreast = 2.2f;     // metres by which a car beside may be ahead or behind: half a length
static constexpr float ClearlyAside = 1;   // metres; the places of touching cars aren't told exactly
static constexpr float Away = 6;           // metres to the side
static constexpr float MostLost = 6;       // seconds that a car may cost those behind it: then they drive through it
static constexpr double ShunnedOnce = 15;  // seconds for which they do so the first time

void RamWatch::NotePlace(float aside, float ahead, double now) {
    // A car that is driven through already hits nobody.
    if (IsShunned(now) || std::abs(ahead) > Abreast || std::abs(aside) > Away) return Reset();
    if (std::abs(aside) < ClearlyAside) return;
    const int before = _side;
    _side = aside > 0 ? 1 : -1;
    const bool wentThrough = before == -_side;  // to the other side of a car that is solid: a ram
    if (wentThrough) Shun(now);
}

void RamWatch::NoteLoss(float seconds, double now) {
    if (IsShunned(now)) return;
    _lost += seconds;
    if (_lost > MostLost) Shun(now);
}

void RamWatch::Shun(double now) {
    _until = _wasShunned ? std::numeric_limits<double>::max() : now + ShunnedOnce;
    _wasShunned = true;
    _lost = 0;
}

}  // namespace vexa
