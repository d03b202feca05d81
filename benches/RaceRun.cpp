#include "reports/RaceRun.h"

#include <sys/resource.h>

#include "benches/Bench.h"
#include "benches/WholeGame.h"
#include "engine/base/Application.h"
#include "reports/Apart.h"
#include "track/records/LoadTrack.h"

using namespace vexa;

// How many seconds of a race with six cars can be run in one second of processor time. The start-up doesn't count.
static Bench timesReal("race-times-real", "x", ">450", [] {
    Application::SetHeadless(true);
    SetLogLevel(LogLevel::Error);
    Time::DriveByHand(Time::UnixNow());
    return MedianOf(5, [] {
        RaceRunSettings settings;
        settings.Laps = 3;
        settings.Seed = 7;
        return static_cast<double>(Time::FixedStep) * 1e6 / RunRace(settings).StepMicroseconds;
    });
});

// Processor seconds that this program's ended child processes have used.
static double ChildSeconds() {
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    return static_cast<double>(used.ru_utime.tv_sec) + static_cast<double>(used.ru_utime.tv_usec) * 1e-6;
}

// The same for a whole process of the game, from its start to its report.
static Bench process("race-process-times-real", "x", ">350", [] {
    const std::filesystem::path report = Files::Data() / "race.json";
    return MedianOf(7, [&] {
        const double before = ChildSeconds();
        RunWholeGame({"--headless", "--race", "desert_1", "--laps", "3", "--seed", "7", "--report", report});
        const double seconds = ChildSeconds() - before;
        return Files::ReadJson(report)["simulatedSeconds"].AsNumber() / seconds;
    });
});

// How often a car leans by more than 25 degrees against the road, in ten races on each track.
static Bench leaning("leaning-cars", "times", "0", [] {
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    std::vector<std::function<std::string()>> races;
    for (const std::string& track : ShippedTracks())
        for (int seed = 1; seed <= 10; ++seed)
            races.push_back([track, seed] {
                RaceRunSettings settings;
                settings.Track = track;
                settings.Seed = seed;
                int leans = 0;
                for (const RaceRunCar& car : RunRace(settings).Cars) leans += car.Leans;
                return std::to_string(leans);
            });
    double leans = 0;
    for (const std::string& answer : RunApart(races)) leans += std::stod(answer);
    return leans;
});
