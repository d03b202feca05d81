#include "app/Boot.h"
#include "benches/Bench.h"
#include "reports/Apart.h"
#include "reports/Trial.h"
#include "tests/trackeditor/Workshop.h"

using namespace vexa;

namespace {

struct Road {
    const char* Name;
    const char* Way;  // for the Workshop
};

}  // namespace

static constexpr Road Roads[] = {
    {"ring", "96632221447"},
    {"eight with a bridge", "88966314444122239"},
    {"full of bends", "979631313131478"},
};

static TrackData Draw(const Road& road) {
    Workshop shop;
    shop.Draw(road.Way);
    TrackData track = shop.Track().Data;
    World::Instance().Clear();
    return track;
}

// The mean place on roads as players draw them, of somebody who boosts but isn't perfect. He comes there after his
// first cup, with what its crate brought.
static double PlaceOnOwnTracks() {
    constexpr int Seeds = 10;
    std::vector<std::function<std::string()>> races;
    for (const Road& road : Roads) {
        const TrackData track = Draw(road);
        for (int seed = 1; seed <= Seeds; ++seed)
            races.push_back([track, name = road.Name, seed] {
                ConnectRooms();
                return RunTrial({.Track = name,
                                 .Hands = "booster",
                                 .Seed = seed,
                                 .Level = 2,
                                 .Parts = 1,
                                 .Trophies = 150,
                                 .Drawn = track});
            });
    }
    double places = 0;
    for (const std::string& answer : RunApart(races)) places += FromJson<TrialResult>(ParseJson(answer).Value).Place;
    return places / static_cast<double>(races.size());
}

static Bench place("own-track-place", "th", "1.8..3.5", PlaceOnOwnTracks);
