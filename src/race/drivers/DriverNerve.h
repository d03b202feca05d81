#pragma once

#include "core/UseEngine.h"
#include "engine/base/Random.h"

namespace vexa {

struct AIStrategy;

// How hard a driver pushes. He chases the car ahead, saves his own in the lead, and after a while of fighting he needs
// a breather, in which others get their chance. So the cars of a race stay close together.
class DriverNerve {
public:
    static constexpr float MostPace = 1.15f;  // Update never returns more

    // With `startsGently` the driver begins slowly, so that beginners keep up. `driven` is how many seconds ago the
    // race started: in its first seconds every driver's pace is limited, while the cars gather speed. A driver who
    // takes over a moving car gets a high `driven`, so that his pace isn't limited.
    explicit DriverNerve(std::uint64_t seed = 1, bool startsGently = false, float driven = 0)
        : _luck(seed), _form(_luck.Range(-1.0f, 1.0f)), _driven(driven), _startsGently(startsGently) {}

    // Call it in each step, which takes `seconds`. `savesCar` is true in a safe lead, and `fights` while another car is
    // near. `duelPace` is the pace that a fight for the lead asks for, or 0. Returns the share of the car's top speed
    // that the driver is willing to drive.
    float Update(const AIStrategy& strategy, bool savesCar, bool fights, float seconds, float duelPace = 0);

private:
    // Returns the pace that the driver wants while he has no duel for the lead. Also lets him get tired or rest for
    // `seconds`.
    float PaceWithoutDuel(const AIStrategy& strategy, bool savesCar, bool fights, float seconds);

    Random _luck;
    float _form;  // how good the driver is in this race: -1 to 1
    float _pace = 1;
    float _driven;  // seconds since the start
    bool _startsGently;
    float _strength = 0;  // seconds of fighting that are left
    float _rest = 0;      // seconds of the breather that are left
};

}  // namespace vexa
