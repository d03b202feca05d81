#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <stdexcept>

#include "app/OwnRelay.h"
#include "benches/Bench.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Window.h"
#include "engine/scene/World.h"
#include "engine/sound/AudioOutput.h"
#include "player/record/PlayerData.h"
#include "reports/GuestRace.h"

Bench::Bench(std::string name, std::string unit, std::string goal, std::function<double()> run, BenchOptions options)
    : Name(std::move(name)),
      Unit(std::move(unit)),
      Goal(std::move(goal)),
      Run(std::move(run)),
      Options(std::move(options)) {
    All().push_back(*this);
}

std::vector<Bench>& Bench::All() {
    static std::vector<Bench> all;
    return all;
}

double MedianOf(int runs, const std::function<double()>& run) {
    std::vector<double> results;
    for (int i = 0; i < runs; ++i) results.push_back(run());
    std::sort(results.begin(), results.end());
    return results[results.size() / 2];
}

double SecondsOf(const std::function<void()>& call) {
    const auto start = std::chrono::steady_clock::now();
    call();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void OpenUnseenWindow() {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!engine::Window::IsOpen() && !engine::Window::Open({.WaitsForScreen = false}))
        throw std::runtime_error("no window opens");
}

void GoToGrid(const std::string& track, int laps) {
    vexa::GuestRace::GoToGrid(track, laps);
    if (!vexa::GuestRace::WaitForGrid()) throw std::runtime_error("the race on " + track + " doesn't open");
}

double DrawFrame() {
    return 1000 * SecondsOf([] {
               engine::World::Instance().Frame(1 / 60.0f);
               engine::Renderer::Finish();
               engine::Window::Swap();
           });
}

// Makes everything as it is when the game begins: no player, no scene, no window, nothing stored.
static void StartAfresh(const std::filesystem::path& folder) {
    engine::World::Instance().Clear();
    engine::Window::Close();
    // The figure before may have left the game hidden: then it is paused, draws nothing and is muted.
    engine::World::Instance().SetPaused(false);
    engine::Renderer::SetResting(false);
    engine::AudioOutput::SetMuted(false);
    engine::AudioOutput::Close();
    engine::Application::SetHeadless(false);
    vexa::TimeUtils::SaveServerTime(0);  // no server has told the time yet
    std::filesystem::remove_all(folder);
    engine::Files::SetData(folder);
    engine::Preferences::Reload();
    vexa::PlayerData::Self.reset();
}

static void Measure(const std::vector<Bench>& benches, const std::filesystem::path& folder) {
    for (const Bench& bench : benches) {
        StartAfresh(folder);
        std::printf("%s %.4g %s %s\n", bench.Name.c_str(), bench.Run(), bench.Unit.c_str(), bench.Goal.c_str());
        std::fflush(stdout);
    }
}

// Measures these figures in a process of their own, so that nothing they leave behind slows the others. False when the
// process broke off.
static bool MeasureApart(const std::vector<Bench>& benches, const std::filesystem::path& folder) {
    const pid_t child = fork();
    if (child == 0) {
        Measure(benches, folder);
        _exit(0);
    }
    int status = 0;
    if (child > 0 && waitpid(child, &status, 0) == child && status == 0) return true;
    std::fputs("Not all of these could be measured:", stderr);
    for (const Bench& bench : benches) std::fprintf(stderr, " %s", bench.Name.c_str());
    std::fputs("\n", stderr);
    return false;
}

// Prints `name value unit goal` for each figure, or for those that are named. With --together, all are measured in this
// one process. Their values must stay the same: otherwise a figure leaves something behind.
int main(int count, char** arguments) {
    // Some figures run the whole game in this program. The game then starts its relay as another process of the same
    // program.
    if (count > 1 && std::string_view(arguments[1]) == vexa::OwnRelay::Command)
        return vexa::OwnRelay::Run({arguments + 2, arguments + count});
    // The same settings as in the game's own main function.
    mallopt(M_TRIM_THRESHOLD, 2000000000);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);
    engine::SetLogLevel(engine::LogLevel::Error);
    if (!vexa::Gval::Read()) return 1;
    const bool isTogether = count > 1 && std::string_view(arguments[1]) == "--together";
    if (isTogether) --count, ++arguments;
    std::sort(Bench::All().begin(), Bench::All().end(), [](const Bench& a, const Bench& b) { return a.Name < b.Name; });
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("skidmoor-bench-" + std::to_string(getpid()));
    const std::vector<std::string> named(arguments + 1, arguments + count);
    std::vector<Bench> wanted;
    for (const Bench& bench : Bench::All()) {
        const bool isWanted = named.empty() ? !bench.Options.TakesLong : std::ranges::count(named, bench.Name) > 0;
        if (isWanted) wanted.push_back(bench);
    }
    bool areMeasured = true;
    if (isTogether) {
        Measure(wanted, folder);
    } else {
        for (auto next = wanted.begin(); next != wanted.end();) {
            // Figures that come from the same work are measured together.
            const std::string shared = next->Options.SharedProcess;
            const auto end = std::stable_partition(next + 1, wanted.end(), [&](const Bench& other) {
                return !shared.empty() && other.Options.SharedProcess == shared;
            });
            areMeasured &= MeasureApart({next, end}, folder);
            next = end;
        }
    }
    std::filesystem::remove_all(folder);
    if (!wanted.empty()) return areMeasured ? 0 : 1;
    std::fprintf(stderr, "No such figure. Known:");
    for (const Bench& bench : Bench::All()) std::fprintf(stderr, " %s", bench.Name.c_str());
    std::fputs("\n", stderr);
    return 2;
}
