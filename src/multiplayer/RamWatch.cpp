#include "multiplayer/RamWatch.h"

#include <cmath>
#include <limits>

namespace vexa {

// The suspect is the car that is watched, and the victim is the car that it may ram or block. A suspect that plays foul
// is shunned: the victim drives through it as through a ghost. So the suspect can neither ram nor block it any more.

static constexpr double ShunnedOnce = 15;  // seconds, the first time; the second time it lasts until the race ends

// Two cars are side by side while one is at most `Abreast` ahead of the other, and at most `Away` to the side of it.
static constexpr float Abreast = 2.2f;  // metres: half a car's length
static constexpr float Away = 6;        // metres
// Another device doesn't tell exactly where its car is. So a car that is less far aside than this may in truth be on
// the other side.
static constexpr float ClearlyAside = 1;  // metres to the side

// `aside` and `ahead` tell where the victim is, seen from the suspect.
void RamWatch::NotePlace(float aside, float ahead, double now) {
    const bool isElsewhere = std::abs(ahead) > Abreast || std::abs(aside) > Away;
    if (isElsewhere || IsShunned(now)) {
        _side = 0;
        return;
    }
    if (std::abs(aside) < ClearlyAside) return;
    // Cars are solid. So nobody gets from one side of a car to the other, unless he passes before or behind it, or rams
    // his way through.
    const int side = aside > 0 ? 1 : -1;
    const bool wentThrough = _side == -side;
    _side = side;
    if (wentThrough) Shun(now);
}

static constexpr float MostLost = 6;  // seconds that the suspect may cost the victim by blocking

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
