#pragma once

#include <map>
#include <string>
#include <vector>

#include "race/rules/RaceRules.h"

namespace vexa {

// Looks on while a race runs, and notes how it goes for each car.
class RaceWatch {
public:
    struct Notes {
        int Kills = 0;           // how often the game put the car back onto the road
        float GreatestLean = 0;  // degrees from upright
        float Tipped = 0;        // seconds in which the car leaned further than 60 degrees
        int Leans = 0;           // how often the car leaned with some wheels in the air; a jump doesn't count
        // When the car was last seen leaning, and when it was last in the air with all wheels. Both are seconds after
        // the start, or -100 if that has never happened.
        float LeanedAt = -100, FlewAt = -100;
        float Stalled = 0;     // seconds in which the car drove slower than 5 km/h; the start is left out
        float Beside = 0;      // seconds in which two or more wheels were off the road
        float FinishedAt = 0;  // seconds after the start; 0 until the car has finished
        // How long each rub on another car has lasted, in seconds. A rub ends when the cars have been apart for a
        // moment.
        std::vector<float> Rubs;

        // The four numbers below are seconds. They count from when the cars have spread out after the start until this
        // car's finish. A car has company while another car is beside it or not far ahead.
        float Raced = 0;             // all of the time that counts
        float InCompany = 0;         // the part of Raced in which the car had company
        float LongestTimeAlone = 0;  // without company
        float AloneNow = 0;          // the time since the car last had company
    };

    RaceWatch(RaceRules& rules, std::vector<CarBaseData*> cars, int laps);

    // Called in each frame of the race; `seconds` have passed since the frame before.
    void Frame(float seconds);
    const Notes& Of(const CarBaseData& car) const { return _notes.at(&car); }
    bool IsFinished(const CarBaseData& car) const { return Of(car).FinishedAt > 0; }

    std::vector<std::string> Events;  // what has happened: a line for each event, which begins with the time
    // How often a car has taken a better place and held it for two seconds. Counted once the cars have spread out after
    // the start.
    int PlaceChanges = 0;

private:
    struct Rub {
        const CarBaseData *One, *Other;
        float Since, Last;  // when the cars began to touch and when they last touched, in seconds after the start
    };
    // The place that a car has in the race. A new place counts only when the car has held it for a while.
    struct Held {
        int Seen = 0;       // the car's place now
        int Counted = 0;    // the last place that counted; 0 until one has
        float Seconds = 0;  // how long the car has been in the place `Seen`
    };
    void Note(const std::string& text);
    void WatchPlace(CarBaseData& car, float seconds);
    void WatchRubs();
    void WatchLean(const CarBaseData& car);
    void WatchCompany(const CarBaseData& car, float seconds);

    RaceRules& _rules;
    int _laps;
    std::vector<CarBaseData*> _cars;
    std::vector<const BoxCollider*> _hulls;  // the car's hull for each entry of _cars
    float _passed = 0;                       // seconds since the start
    std::map<const CarBaseData*, Notes> _notes;
    std::map<const CarBaseData*, Held> _places;
    std::vector<Rub> _rubs;  // one for each pair of cars that touches
};

}  // namespace vexa
