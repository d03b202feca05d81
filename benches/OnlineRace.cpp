#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "benches/Bench.h"
#include "benches/SlowLink.h"
#include "engine/base/Files.h"
#include "server/relay/RelayServer.h"

// Six games race each other over slow links; afterwards their notes are compared.
namespace {

namespace fs = std::filesystem;
using engine::Json;

constexpr int Players = 6;

// Starts a game whose output goes to the file `log`.
pid_t Play(const std::string& log, const std::vector<std::string>& options) {
    const pid_t child = fork();
    if (child != 0) return child;
    std::vector<std::string> all = {"build/skidmoor", "--headless"};
    all.insert(all.end(), options.begin(), options.end());
    std::vector<char*> arguments;
    for (std::string& option : all) arguments.push_back(option.data());
    arguments.push_back(nullptr);
    if (!std::freopen(log.c_str(), "w", stdout) || dup2(1, 2) < 0) _exit(127);
    execv(arguments[0], arguments.data());
    _exit(127);
}

// Waits until all games have ended. False when one of them failed.
bool WaitForSuccess(const std::vector<pid_t>& games) {
    bool areFine = true;
    for (const pid_t game : games) {
        int status = 0;
        waitpid(game, &status, 0);
        areFine = areFine && status == 0;
    }
    return areFine;
}

struct Place {
    double Time = 0, X = 0, Y = 0, Z = 0;
};
double Distance(const Place& a, const Place& b) { return std::hypot(a.X - b.X, a.Y - b.Y, a.Z - b.Z); }

// What one game has written down.
struct Notes {
    // Where the cars were, by the number of their member of the room.
    std::map<int, std::vector<Place>> Driven;  // cars that this game drove
    std::map<int, std::vector<Place>> Seen;    // the other cars, as this game showed them
    std::string Result;                        // the times of all drivers, in the order of their places
    bool IsPaidRight = false;                  // the player was paid for the place that he has in Result

    explicit Notes(const fs::path& file) {
        std::ifstream lines(file);
        int places = 0;  // how many drivers' results were read so far
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with("result")) {
                // Only hundredths count, because longer numbers may be rounded on their way to the other games.
                std::istringstream words(line.substr(7));
                for (double number = 0; words >> number;) Result += std::to_string(std::lround(number * 100)) + " ";
                Result += "\n";
                ++places;
            }
            // The line "paid" stands right after the player's own result. It ends with the place for which he was paid,
            // counted from 0.
            if (line.starts_with("paid")) IsPaidRight = line.ends_with(" " + std::to_string(places - 1));
            std::istringstream words(line);
            std::string kind;
            int own = 0, member = 0;
            Place place;
            if (words >> kind >> own >> place.Time >> member >> place.X >> place.Y >> place.Z && kind == "at")
                (own ? Driven : Seen)[member].push_back(place);
        }
    }
};

// Until a race has been measured, each figure misses its goal.
struct Figures {
    double Error = 1e9;  // metres: how far from its true place a car is shown, in the mean
    double Jump = 1e9;   // metres: the farthest jump of a car that is shown
    int Agreeing = 0;    // games that have the same result, and have paid for it
};

// Finds where a car truly was at that time, from the places that its driver's game noted. False before and after the
// race, and while the car was put back on the road.
bool Find(const std::vector<Place>& driven, double time, Place& found) {
    const auto next = std::ranges::lower_bound(driven, time, {}, &Place::Time);
    if (next == driven.begin() || next == driven.end()) return false;
    const Place &from = *std::prev(next), &to = *next;
    if (to.Time - from.Time > 0.1 || Distance(from, to) > 3) return false;
    const double share = (time - from.Time) / (to.Time - from.Time);
    found = {time, std::lerp(from.X, to.X, share), std::lerp(from.Y, to.Y, share), std::lerp(from.Z, to.Z, share)};
    return true;
}

Figures Compare(const std::vector<Notes>& games) {
    std::map<int, const std::vector<Place>*> driven;
    for (const Notes& notes : games)
        for (const auto& [member, places] : notes.Driven) driven[member] = &places;
    Figures figures;
    double sum = 0;
    std::size_t count = 0;
    double farthestJump = 0;
    for (const Notes& notes : games) {
        for (const auto& [member, seen] : notes.Seen) {
            if (!driven.contains(member)) continue;
            for (std::size_t i = 2; i < seen.size(); ++i) {
                Place real;
                if (!Find(*driven[member], seen[i].Time, real)) continue;
                sum += Distance(seen[i], real);
                ++count;
                // A jump is how much farther a car moves in one step than in the step before.
                const bool isStepMissing = seen[i].Time - seen[i - 2].Time > 0.1;
                if (isStepMissing) continue;
                farthestJump =
                    std::max(farthestJump, Distance(seen[i], seen[i - 1]) - Distance(seen[i - 1], seen[i - 2]));
            }
        }
        const auto agrees = [&](const Notes& other) { return other.IsPaidRight && other.Result == notes.Result; };
        figures.Agreeing = std::max(figures.Agreeing, static_cast<int>(std::ranges::count_if(games, agrees)));
    }
    if (count > 0) {
        figures.Error = sum / static_cast<double>(count);
        figures.Jump = farthestJump;
    }
    return figures;
}

Figures Measure() {
    const fs::path folder = fs::temp_directory_path() / ("skidmoor-online-" + std::to_string(getpid()));
    fs::create_directories(folder);
    const auto player = [&](int i) { return (folder / std::to_string(i)).string(); };

    // First, each player drives his first cup and comes to the menu. The first part of a test's script does that, so
    // the script is cut off there.
    std::string firstCup = engine::Files::Read("tests/scripts/first-cup.script").value();
    firstCup.resize(firstCup.find("tap Race Page/Car"));
    engine::Files::Write(folder / "new-player.script", firstCup + "quit\n");
    std::vector<pid_t> games;
    for (int i = 0; i < Players; ++i)
        games.push_back(Play(player(i) + ".log", {"--data", player(i), "--seed", std::to_string(i + 1), "--script",
                                                  (folder / "new-player.script").string()}));
    Figures figures;
    if (WaitForSuccess(games)) {
        // The games look for each other on the relay `search`. It sends them to the relay `rooms`, where they race, but
        // over the slow link.
        const server::RelayServer rooms;
        const SlowLink link(rooms.Port(), SlowLink::Weather());
        // A relay needs three ports in a row. From 32768 on, the system may have given them to other programs.
        const int port = 20000 + getpid() * 3 % 12000;
        // The empty host stands for the one on which `search` runs.
        const Json relays = Json::Array({Json::Object({{"Id", 1}, {"Host", ""}, {"GamePort", link.Port()}})});
        const server::RelayServer search("127.0.0.1", port, relays);
        const std::string script = engine::Files::Read("benches/online/race.script").value();
        games.clear();
        // On a busy machine, a game could come to the menu when the others have begun their race already. So each game
        // waits there until all are ready, but for 99 seconds at most.
        std::string meeting;
        for (int i = 0; i < Players; ++i) meeting += "hear " + player(i) + ".ready 99\n";
        for (int i = 0; i < Players; ++i) {
            // FILE and MEET stand for what differs from game to game. The script first names them in a comment, so the
            // last ones are replaced.
            std::string own = script;
            own.replace(own.rfind("FILE"), 4, player(i) + ".notes");
            own.replace(own.rfind("MEET\n"), 5, "tell " + player(i) + ".ready\n" + meeting);
            engine::Files::Write(player(i) + ".script", own);
            games.push_back(
                Play(player(i) + ".log", {"--data", player(i), "--relay", "127.0.0.1:" + std::to_string(port),
                                          "--script", player(i) + ".script"}));
        }
        if (!WaitForSuccess(games)) std::fputs("A game broke off. KEEP_NOTES=1 keeps the logs of all games.\n", stderr);
        std::vector<Notes> notes;
        for (int i = 0; i < Players; ++i) notes.emplace_back(player(i) + ".notes");
        figures = Compare(notes);
    }
    if (!std::getenv("KEEP_NOTES")) fs::remove_all(folder);
    return figures;
}

const Figures& Measured() {
    static const Figures figures = Measure();
    return figures;
}

// These three figures share a process, so that they come from one race.
const Bench error("remote-car-error-m", "m", "<=0.3", [] { return Measured().Error; },
                  {.SharedProcess = "online-race"});
const Bench jump("remote-car-jump-m", "m", "<=1", [] { return Measured().Jump; }, {.SharedProcess = "online-race"});
const Bench agreeing("online-race-agreeing", "games", "6", [] { return static_cast<double>(Measured().Agreeing); },
                     {.SharedProcess = "online-race"});

}  // namespace
