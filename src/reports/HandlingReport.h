#pragma once

#include <string>
#include <vector>

#include "gamedata/CarValues.h"

namespace vexa {

// How a car drives, in figures.
struct HandlingFigures {
    float ToHundred = 0;          // seconds
    float TopSpeed = 0;           // km/h
    float Turn = 0;               // degrees that its course turns in the first second of a bend
    float Scrub = 0;              // km/h that two seconds of full lock take from the top speed
    float Drift = 0;              // degrees between heading and travel, at most, in these two seconds
    float Radius[3] = {0, 0, 0};  // metres: its tightest turn that holds 60, 90 and 120 km/h; 0 when none does
    float Lap = 0;                // seconds round the oval of the test ground
    float AirTime = 0;            // seconds in the air after the big ramp
    float Landing = 0;            // seconds from touch-down until it drives on level
    float Recovery = 0;           // seconds from a hit in the side until it drives straight and fast again
    float BoostGain = 0;          // metres that a boost is worth after three seconds
    bool RolledOver = false;

    static HandlingFigures Of(const CarValues& values);
};

struct MeasuredCar {
    const CarValues* Car = nullptr;
    HandlingFigures Figures;
};

// A car's card promises speed, acceleration, handling and boost, each as a number. Names the pairs of cars in which the
// one with the higher number drives worse. With the same number, both must drive alike.
std::vector<std::string> FindBrokenPromises(const std::vector<MeasuredCar>& cars);

// Prints card and figures of every car, or of those whose ids or files are named. The exit code is 1 when one rolls
// over on flat ground or doesn't drive as its card says.
int RunHandlingReport(const std::vector<std::string>& arguments);

}  // namespace vexa
