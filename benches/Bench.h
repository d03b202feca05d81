#pragma once

#include <functional>
#include <string>
#include <vector>

struct BenchOptions {
    // Each figure is measured in a process of its own, unless it names one here: figures that name the same process
    // share it. Work whose result they keep in a `static` is then done only once.
    std::string SharedProcess;
    bool TakesLong = false;  // true: only measured when it is named
};

// A figure that `./bench` prints as `name value unit goal`. Registered beside the code that measures it:
// `static Bench physicsStep("physics-step-us", "us", "<90", [] { return MedianOf(7, Measure); });`
// When it can't be measured, `Run` throws. A number such as 0 might look like a good figure.
struct Bench {
    std::string Name, Unit, Goal;
    std::function<double()> Run;
    BenchOptions Options;

    Bench(std::string name, std::string unit, std::string goal, std::function<double()> run, BenchOptions options = {});
    static std::vector<Bench>& All();
};

double MedianOf(int runs, const std::function<double()>& run);
// Wall seconds that the call takes.
double SecondsOf(const std::function<void()>& call);

// Opens a window that no screen shows. So no frame waits for a screen's refresh. Throws when that fails.
void OpenUnseenWindow();
// Takes the guest to the grid of a track, and waits for the line-up (GuestRace). Throws when it doesn't come.
void GoToGrid(const std::string& track, int laps);
// Lets a sixtieth of a second pass in the game and draws the frame. Returns how many milliseconds that took.
double DrawFrame();
