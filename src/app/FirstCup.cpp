#include "app/FirstCup.h"

#include <unistd.h>

#include <numeric>
#include <sstream>

#include "app/Game.h"
#include "app/Options.h"
#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "reports/Apart.h"

namespace vexa {

static constexpr int Races = 3;

// What the simulated player does, as commands for Script. The numbers are seconds: "until Agree 60" waits for that
// button for 60 seconds at most. `hands` names the player's skill. The command "place" adds his place in a race to the
// file `results`, and after the last race also his place in the cup.
static std::string ScriptOf(const std::string& hands, const std::string& results) {
    std::ostringstream script;
    script << "until Agree 60\nwait 0.5\ntap Check Box\nwait 0.3\ntap Agree\nscene RaceScene 60\n";
    static constexpr const char* AfterLesson =
        "until Tutorial/View/Continue/Label 30\ntap Tutorial/View/Continue\nwait 0.2\n";
    static constexpr const char* ByButton = "until Start 30\nwait 0.5\ntap Start\n";
    for (int race = 1; race <= Races; ++race) {
        script << (race == 1 ? AfterLesson : ByButton)  // the first race begins with a lesson
               << "drive Results/View 400 " << hands << "\nplace \"" << results << "\"\n";
        if (race < Races) script << "until Buttons 20\ntap Next Race\ngone Results/View 30\n";
    }
    return script.str();
}

// Plays a cup in this process, which is good for nothing else afterwards.
static std::string PlayOne(const std::string& hands, int seed) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("skidmoor-cup-" + std::to_string(getpid()));
    const std::filesystem::path script = folder / "first-cup.script", results = folder / "places";
    std::filesystem::remove_all(folder);  // what a killed process of that number left
    std::filesystem::create_directories(folder);
    Files::Write(script, ScriptOf(hands, results.string()));
    Options options;
    options.Headless = true;
    options.Data = (folder / "player").string();
    options.Script = script.string();
    options.Seed = seed;
    const bool failed = RunGame(options) != 0;
    const std::string places = failed ? "" : Files::Read(results).value_or("");
    std::filesystem::remove_all(folder);
    return places;
}

std::vector<FirstCup> FirstCup::Play(const std::string& hands, int seeds) {
    std::vector<std::function<std::string()>> games;
    for (int seed = 1; seed <= seeds; ++seed) games.push_back([hands, seed] { return PlayOne(hands, seed); });
    std::vector<FirstCup> cups;
    for (const std::string& answer : RunApart(games)) {
        std::istringstream places(answer);  // one for each race, then the one in the cup
        FirstCup& cup = cups.emplace_back();
        for (int place; std::ssize(cup.Places) < Races && places >> place;) cup.Places.push_back(place);
        places >> cup.CupPlace;
    }
    return cups;
}

double FirstCup::MeanPlaceOf(const std::vector<FirstCup>& cups) {
    double sum = 0, races = 0;
    for (const FirstCup& cup : cups) {
        sum += std::accumulate(cup.Places.begin(), cup.Places.end(), 0.0);
        races += static_cast<double>(cup.Places.size());
    }
    return races > 0 ? sum / races : 0;
}

double FirstCup::MeanCupPlaceOf(const std::vector<FirstCup>& cups) {
    double sum = 0, finished = 0;
    for (const FirstCup& cup : cups) {
        sum += cup.CupPlace;
        finished += cup.CupPlace > 0;
    }
    return finished > 0 ? sum / finished : 0;
}

}  // namespace vexa
