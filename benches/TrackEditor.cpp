#include <algorithm>

#include "benches/Bench.h"
#include "engine/base/Application.h"
#include "tests/trackeditor/Workshop.h"
#include "trackeditor/rules/RoadRules.h"

namespace vexa {

// How many milliseconds the editor needs when the player's finger moves on by a cell, on a road of 60 segments. It
// makes the road with the new cell, and finds the cells to which the road may go on from there.
static double EditTime() {
    constexpr double NeverEnds = 1e9;  // when the road can't go on: misses the goal
    Workshop shop;
    // The road goes up and down the grid in straight lines, with an empty column between them.
    int rows = 1;  // 1 leads up, -1 down
    while (shop.Track().TrackSegments().size() < 60)
        if (!shop.Extend(0, rows)) {
            if (!shop.Extend(1, 0) || !shop.Extend(1, 0)) return NeverEnds;
            rows = -rows;
        }
    double best = NeverEnds;
    for (int i = 0; i < 12; ++i) {
        const std::vector<GridNode*> allowed = shop.Rules().GetAllowedNodes(shop.Track(), shop.End());
        if (allowed.empty()) return NeverEnds;
        best = std::min(best, SecondsOf([&] {
                                  shop.Extend(*allowed.front());
                                  shop.Rules().GetAllowedNodes(shop.Track(), shop.End());
                                  World::Instance().Frame(Time::FixedStep);
                              }) * 1e3);
        shop.Shorten();
    }
    World::Instance().Clear();
    return best;
}

static Bench editing("edit-ms", "ms", "<50", EditTime);

}  // namespace vexa
