#pragma once

#include <functional>
#include <string>
#include <vector>

struct BenchOptions {
    std::string Shares;      // work that serves all figures with the same word here: they are measured in one process
    bool TakesLong = false;  // so it is only measured when it is named
};

// A figure that `./bench` prints as `name value unit goal`. Registered beside the code that measures it:
// `static Bench physicsStep("physics-step-us", "us", "<90", [] { return MedianOf(7, Measure); });`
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

// A window that stands on no screen and waits for none.
bool OpenUnseenWindow();
// Lets a sixtieth of a second pass in the game and draws it; in milliseconds.
double DrawFrame();
