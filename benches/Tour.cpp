#include <algorithm>
#include <cmath>
#include <ctime>
#include <sstream>

#include "benches/Bench.h"
#include "benches/WholeGame.h"

using engine::Files;
namespace fs = std::filesystem;

namespace {

// A line of a script, and its longest frame.
struct Step {
    double Milliseconds = 0;
    std::string Line;
};

// Adds an option by which the server's clock begins at noon. So no new day begins between two starts of the game.
std::vector<std::string> AtNoon(std::vector<std::string> options) {
    options.insert(options.end(), {"--later", std::to_string(43200 - std::time(nullptr) % 86400)});
    return options;
}

// Starts the game, plays the lines `wayThere` and then the script `file`. Returns the longest frame of each line of
// `file`; empty when the game broke off. The player's data are a copy of the folder `newcomer`.
std::vector<Step> Play(const fs::path& newcomer, const std::string& wayThere, const fs::path& file) {
    const fs::path player = Files::Data() / "player", script = Files::Data() / "tour", times = Files::Data() / "times";
    fs::remove_all(player);
    fs::remove(times);
    fs::copy(newcomer, player, fs::copy_options::recursive);
    const std::string before = "timed " + times.string() + "\nuntil Calendar/View 60\n" + wayThere;
    Files::Write(script, before + Files::Read(file).value_or("there is no such script"));
    RunWholeGame(AtNoon({"--script", script}), player);
    std::istringstream lines(Files::Read(times).value_or(""));
    std::vector<Step> steps;
    for (Step step; lines >> step.Milliseconds && std::getline(lines, step.Line);) steps.push_back(step);
    // Leaves out the lines of `before`. Each of them has a step, even "timed".
    if (!steps.empty()) steps.erase(steps.begin(), steps.begin() + std::ranges::count(before, '\n'));
    return steps;
}

// The longest frame of the script `file`, in milliseconds, for a player who has driven his first cup. Other programs
// can only make a frame longer. So the script is played three times, and each line counts with its best time.
double LongestFrame(const std::string& wayThere, const fs::path& file) {
    const fs::path newcomer = Files::Data() / "newcomer";
    fs::remove_all(newcomer);
    RunWholeGame(AtNoon({"--headless", "--seed", "1", "--script", "benches/scripts/newcomer.script"}), newcomer);
    std::vector<Step> best = Play(newcomer, wayThere, file);
    for (int start = 1; start < 3; ++start) {
        const std::vector<Step> steps = Play(newcomer, wayThere, file);
        if (steps.empty() || steps.size() != best.size()) return NAN;
        for (std::size_t i = 0; i < steps.size(); ++i)
            best[i].Milliseconds = std::min(best[i].Milliseconds, steps[i].Milliseconds);
    }
    return std::ranges::max(best, {}, &Step::Milliseconds).Milliseconds;
}

const std::string PastTheCalendar =
    "wait 2\ntap \"Calendar/View/Days/Day 1\"\nwait 2\n"
    "maybe \"Car Challenge/Frame/Header/Close\"\nwait 1\n";

// The longest frame while the pages of the menu open. The script closes the calendar itself.
const Bench pages("page-opening-ms", "ms", "<33", [] { return LongestFrame("", "benches/scripts/pages.script"); });
// The longest frame on the way from the menu to a race.
const Bench loading("race-loading-frame-ms", "ms", "<100",
                    [] { return LongestFrame(PastTheCalendar, "benches/scripts/to-race.script"); });

}  // namespace
