#pragma once

#include <string>
#include <vector>

#include "gamedata/CarValues.h"

namespace vexa {

// How a car drives, in figures.
struct HandlingFigures {
    float ToHundred = 0;  // seconds
    float TopSpeed = 0;   // km/h
    float Turn = 0;       // degrees that its course turns in the first second of a bend
    float Scrub = 0;      // km/h that two seconds of full lock take from the top speed
    float Drift = 0;      // degrees, the largest angle between heading and travel in those two seconds
    // The radius in metres of the tightest circle that the car can drive at 60, at 90 and at 120 km/h. It is 0 for a
    // speed that the car can't hold in any circle.
    float Radius[3] = {0, 0, 0};
    float Lap = 0;        // seconds round the oval of the test ground
    float AirTime = 0;    // seconds in the air after the big ramp
    float Landing = 0;    // seconds from touch-down until the car is level and calm
    float Recovery = 0;   // seconds from a hit in the side until it drives straight and fast again
    float BoostGain = 0;  // metres that a boosting car is ahead of one without boost, after three seconds
    bool RolledOver = false;

    static HandlingFigures Of(const CarValues& values);
};

struct MeasuredCar {
    const CarValues* Car = nullptr;
    HandlingFigures Figures;
};

// A car's card promises speed, acceleration, handling and boost, each as a number. A car with a higher number mustn't
// drive worse than one with a lower number, and cars with equal numbers must drive alike. Returns a line of text for
// each pair of cars that breaks this rule.
std::vector<std::string> FindBrokenPromises(const std::vector<MeasuredCar>& cars);

// Prints the numbers on each car's card and the figures that were measured. `arguments` may name cars by id or by file:
// then only these cars are printed. Returns the program's exit code: 1 when a car rolls over on flat ground or doesn't
// drive as its card says, and 2 when an argument names no car.
int RunHandlingReport(const std::vector<std::string>& arguments);

}  // namespace vexa
