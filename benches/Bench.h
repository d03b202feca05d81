#pragma once

#include <functional>
#include <string>
#include <vector>

// A figure that `./bench` prints as `name value unit goal`. Registered beside the code that measures it:
// `static Bench physicsStep("physics-step-us", "us", "<90", [] { return MedianOf(7, Measure); });`
struct Bench {
    std::string Name, Unit, Goal;
    std::function<double()> Run;
    bool TakesLong = false;  // so it is only measured when it is named

    Bench(std::string name, std::string unit, std::string goal, std::function<double()> run, bool takesLong = false);
    static std::vector<Bench>& All();
};

double MedianOf(int runs, const std::function<double()>& run);
// Wall seconds that the call takes.
double SecondsOf(const std::function<void()>& call);

// A window that stands on no screen and waits for none.
bool OpenUnseenWindow();
// Lets a sixtieth of a second pass in the game and draws it; in milliseconds.
double DrawFrame();
