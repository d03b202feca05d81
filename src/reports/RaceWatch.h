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
        int Kills = 0;     // times that the game put the car back onto the road
        float Leaned = 0;  // degrees, when it leaned furthest
        float Tipped = 0;  // seconds in which it leaned further than 60 degrees
        int Leans = 0;     // times that the car leaned with wheels off the road; flights after a jump left out
        // When it last leaned, and last flew: seconds after the start; -100 if it never has.
        float LeanedAt = -100, FlewAt = -100;
        float Stalled = 0;   // seconds below 5 km/h once everybody was on the way
        float Beside = 0;    // seconds with two wheels off the road, or more
        float Finished = 0;  // seconds after the start; 0 while on the way
        // How long each rub on another car has lasted, in seconds. A rub ends when the cars have been apart for a
        // moment.
        std::vector<float> Rubs;
        // Seconds of racing, from when the grid has gone apart until the car's finish.
        float Raced = 0;
        float InCompany = 0;  // with another car beside it or in sight ahead
        float Alone = 0;      // the longest stretch without one
        float AloneNow = 0;   // the stretch that lasts now
    };

    RaceWatch(RaceRules& rules, std::vector<CarBaseData*> cars, int laps);

    void Frame(float seconds);
    const Notes& Of(const CarBaseData& car) const { return _notes.at(&car); }
    bool IsFinished(const CarBaseData& car) const { return Of(car).Finished > 0; }

    std::vector<std::string> Events;  // a line each, with its time
    int PlaceChanges = 0;             // changes that held for two seconds, once the grid has gone apart

private:
    struct Rub {
        const CarBaseData *One, *Other;
        float Since, Last;  // when the cars began to touch and when they last touched, in seconds after the start
    };
    // The place in which a car is. It counts once the car has held it for a while.
    struct Held {
        int Seen = 0;       // the place now
        int Counted = 0;    // the last one that counted
        float Seconds = 0;  // how long it has been in the place now
    };
    void Note(const std::string& text);
    void WatchPlace(CarBaseData& car, float seconds);
    void WatchRubs();
    void WatchLean(const CarBaseData& car);
    void WatchCompany(const CarBaseData& car, float seconds);

    RaceRules& _rules;
    int _laps;
    std::vector<CarBaseData*> _cars;
    std::vector<const BoxCollider*> _hulls;  // one for each car
    float _passed = 0;                       // seconds since the start
    std::map<const CarBaseData*, Notes> _notes;
    std::map<const CarBaseData*, Held> _places;
    std::vector<Rub> _rubs;  // one for each pair of cars that touches
};

}  // namespace vexa
