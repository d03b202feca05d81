#include <malloc.h>

#include <algorithm>
#include <filesystem>
#include <numeric>
#include <stdexcept>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "core/values/Gval.h"
#include "core/values/OrvelDebug.h"
#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DriverPause.h"
#include "engine/graphics/Window.h"
#include "gamedata/MasterCatalog.h"
#include "race/flow/RaceController.h"
#include "reports/GuestRace.h"
#include "reports/KeyDriver.h"
#include "tests/race/Allocations.h"
#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

namespace {

void PrepareGame() {
    Time::DriveByHand(Time::UnixNow());
    Random::Shared() = Random(7);
    World::Instance().Clear();
    ConnectRooms();
    GuestRace::SignIn();
}

void OpenGame() {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    Window::Settings settings;
    settings.Width = 1280;
    settings.Height = 720;
    settings.WaitsForScreen = false;
    if (!Window::IsOpen() && !Window::Open(settings)) throw std::runtime_error("no window opens");
    PrepareGame();
}

void OpenRace(int laps) {
    OpenGame();
    GoToGrid("desert_1", laps);
    Object::Create("Driver").Add<KeyDriver>();
}

void ShowFrame() {
    World::Instance().Frame(1 / 60.0f);
    if (Window::IsOpen()) Window::Swap();
}

// How many milliseconds each frame of a whole race takes, from the green lights on. Sorted, the shortest first.
const std::vector<double>& RaceFrames() {
    static std::vector<double> frames;
    if (!frames.empty()) return frames;
    OpenRace(1);
    GuestRace::PressStart();
    while (!GuestRace::IsOver()) {
        const double seconds = SecondsOf(ShowFrame);
        if (GuestRace::IsRacing()) frames.push_back(seconds * 1000);
    }
    World::Instance().Clear();
    std::sort(frames.begin(), frames.end());
    return frames;
}

// How often a frame asks for memory, in the mean of the player's second and third lap.
double RaceAllocations() {
    OpenRace(3);
    OrvelDebug::LogOn = false;  // as players have it
    GuestRace::PressStart();
    // The DriverPause below keeps the graphics driver idle, so that only the game's own requests are counted. Pictures
    // that are loaded meanwhile never get to the graphics card. So everything is loaded before the pause begins.
    while (!GuestRace::IsRacing()) ShowFrame();
    double allocations = 0, frames = 0;
    const DriverPause pause;
    while (!GuestRace::IsOver()) {
        const std::size_t before = AllocationCount();
        ShowFrame();
        if (!GuestRace::IsRacing() || GuestRace::LapsDone() == 0) continue;
        allocations += static_cast<double>(AllocationCount() - before);
        ++frames;
    }
    World::Instance().Clear();
    return allocations / frames;
}

// The memory in use, in megabytes. It is measured in an empty scene, because on a grid it would depend on the cars.
double MemoryBetweenRaces() {
    World::Instance().LoadScene(std::string(Gval::PreLoaderSceneName));
    ShowFrame();
    Object::Create("Camera").Add<Camera>();  // the renderer lets go of the last scene when it draws the next
    for (int i = 0; i < 10; ++i) ShowFrame();
    return static_cast<double>(mallinfo2().uordblks) / 1e6;
}

// Shows each car once. The game makes a car's model when it is first shown, and keeps it from then on. Without this,
// the two or three megabytes of a model would seem to be left behind by a race.
void ShowAllCars() {
    Object& camera = Object::Create("Camera");
    camera.SetPosition({0, 1, -8});
    camera.Add<Camera>();
    for (const CarValues* model : MasterCatalog::AllCars()) {
        Object& car = PlayableCarBuilder::BuildPlayerCar(*model).Owner();
        ShowFrame();
        car.DestroyNow();
    }
    camera.DestroyNow();
}

// Twenty races on a few tracks, each from the grid to its results. Returns the megabytes that the last ten leave
// behind.
double MemoryGrowth() {
    static constexpr const char* Tracks[] = {"desert_1", "forest_1", "desert_2", "forest_2", "desert_3"};
    ShowAllCars();
    double afterTen = 0;
    for (int race = 0; race < 20; ++race) {
        if (race == 10) afterTen = MemoryBetweenRaces();
        GoToGrid(Tracks[race % 5], 1);
        GuestRace::PressStart();
        while (!GuestRace::IsRacing()) ShowFrame();
        for (int i = 0; i < 60; ++i) ShowFrame();
        World::Instance().FindFirst<RaceController>()->StateRace->QuickFinish();
        for (int i = 0; i < 120; ++i) ShowFrame();
    }
    const double growth = MemoryBetweenRaces() - afterTen;
    World::Instance().Clear();
    return growth;
}

double MemoryGrowthWithoutWindow() {
    Window::Close();
    Application::SetHeadless(true);
    PrepareGame();
    const double growth = MemoryGrowth();
    Application::SetHeadless(false);
    return growth;
}

// Counts also what the graphics driver has to keep, such as meshes and pictures. But the driver draws nothing: a
// software renderer keeps some old frames for a while, and they would make the figure vary by ten megabytes.
double MemoryGrowthWithWindow() {
    OpenGame();
    const DriverPause pause(DriverPause::Of::Drawing);
    return MemoryGrowth();
}

Bench memory("race-memory-growth-mb", "MB", "<1", MemoryGrowthWithoutWindow);
Bench shownMemory("race-memory-growth-shown-mb", "MB", "<1", MemoryGrowthWithWindow);
// These two figures share a process, so that they come from one race.
Bench frame("race-frame-ms", "ms", "<33",
            [] {
                return std::accumulate(RaceFrames().begin(), RaceFrames().end(), 0.0) /
                       static_cast<double>(RaceFrames().size());
            },
            {.SharedProcess = "race-frames"});
Bench slowest("race-frame-p99-ms", "ms", "<50", [] { return RaceFrames()[RaceFrames().size() * 99 / 100]; },
              {.SharedProcess = "race-frames"});
Bench allocations("race-allocations", "/frame", "<0.1", RaceAllocations);

}  // namespace

}  // namespace vexa
