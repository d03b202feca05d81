#include "app/Boot.h"
#include "benches/Bench.h"
#include "reports/Apart.h"
#include "reports/Trial.h"
#include "tests/trackeditor/Workshop.h"

using namespace vexa;

namespace {

struct Road {
    const char* Name;
    const char* Way;  // a digit leads to the next cell, in its direction on a number pad: 8 is up
};

}  // namespace

static constexpr Road Roads[] = {
    {"ring", "96632221447"},
    {"eight with a bridge", "88966314444122239"},
    {"full of bends", "979631313131478"},
};

static TrackData Draw(const Road& road) {
    Workshop workshop;
    workshop.Draw(road.Way);
    TrackData track = workshop.Track().Data;
    World::Instance().Clear();
    return track;
}

// Races on roads as players draw them. The driver is a beginner who boosts. He has just finished his first cup, and has
// upgraded his car with the cards from its crate.
static const std::vector<TrialResult>& RacesOnOwnTracks() {
    constexpr int Seeds = 10;
    static std::vector<TrialResult> results;
    if (!results.empty()) return results;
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
                                 .PartLevel = 1,
                                 .Trophies = 150,
                                 .EditorTrack = track});
            });
    }
    for (const std::string& answer : RunApart(races)) results.push_back(FromJson<TrialResult>(ParseJson(answer).Value));
    return results;
}

static double Mean(int TrialResult::* value) {
    const std::vector<TrialResult>& races = RacesOnOwnTracks();
    double sum = 0;
    for (const TrialResult& race : races) sum += race.*value;
    return sum / static_cast<double>(races.size());
}

static const BenchOptions FromTheSameRaces{.SharedProcess = "own-tracks"};

// The driver's mean place.
static Bench place("own-track-place", "th", "1.8..3.5", [] { return Mean(&TrialResult::Place); }, FromTheSameRaces);
// How often a car tips to one side.
static Bench leans("own-track-leans", "/race", "0", [] { return Mean(&TrialResult::Leans); }, FromTheSameRaces);
