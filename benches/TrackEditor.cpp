#include <algorithm>

#include "benches/Bench.h"
#include "engine/base/Application.h"
#include "tests/trackeditor/Workshop.h"
#include "trackeditor/rules/RoadRules.h"

namespace vexa {

// What the player waits for after his finger has moved on by a cell, on a road of 60 segments: the road with the new
// cell, and where it may go on from there.
static double EditTime() {
    Workshop shop;
    // Up and down, side by side.
    int way = 1;
    while (shop.Track().TrackSegments().size() < 60)
        if (!shop.Extend(0, way)) {
            if (!shop.Extend(1, 0)) return -1;
            way = -way;
            if (!shop.Extend(1, 0)) return -1;
        }
    double best = 1e9;
    for (int i = 0; i < 12; ++i) {
        const std::vector<GridNode*> allowed = shop.Rules().GetAllowedNodes(shop.Track(), shop.End());
        if (allowed.empty()) return -1;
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
