#pragma once

#include "race/rules/RaceRules.h"

namespace vexa {

struct RaceRunSettings {
    std::string Track = "desert_1";
    std::optional<TrackData> Record;  // a track that isn't shipped with the game; when set, `Track` is ignored
    int Cars = 6;                     // all together, the player's car included
    int Laps = 2;
    int Seed = 1;
    std::string Report;  // the file that gets the report, as JSON; when this is empty, the report is printed
    std::function<void(CarBaseData& car, float seconds)> LapEnded;  // called after each lap, with the time of that lap
    // When a rarity is set, the player's car has a part of that rarity in each slot, and the rivals bring their own
    // parts. Otherwise no car has parts.
    std::optional<RarityId> Parts;
    // Whether the player takes part. His car stands last on the grid. It is the car with which a new player starts, and
    // a program drives it.
    bool Player = true;
};

struct RaceRunCar {
    std::string Name;
    int Place = 0;            // 0 when the car didn't finish
    std::vector<float> Laps;  // seconds
    int Kills = 0;            // times that the game put the car back onto the road
    float GreatestLean = 0;   // degrees
    float Tipped = 0;         // seconds in which it leaned further than 60 degrees
    int Leans = 0;            // times that the car leaned with some wheels in the air; a jump doesn't count
    float Stalled = 0;        // seconds in which the car drove slower than 5 km/h; the start doesn't count
    float Beside = 0;         // seconds in which at least two wheels were beside the road
    static void Describe(auto& type) {
        type.Field("name", &RaceRunCar::Name);
        type.Field("place", &RaceRunCar::Place);
        type.Field("laps", &RaceRunCar::Laps);
        type.Field("kills", &RaceRunCar::Kills);
        type.Field("leaned", &RaceRunCar::GreatestLean);
        type.Field("tipped", &RaceRunCar::Tipped);
        type.Field("leans", &RaceRunCar::Leans);
        type.Field("stalled", &RaceRunCar::Stalled);
        type.Field("beside", &RaceRunCar::Beside);
    }
};

struct RaceRunResult {
    double SimulatedSeconds = 0;
    double WallSeconds = 0;
    double StepMicroseconds = 0;  // how long the machine worked on a fixed step, on average
    std::vector<RaceRunCar> Cars;
    std::vector<std::string> Events;  // what happened, each line with its time
    int PlaceChanges = 0;             // how often a car took a better place and held it, see RaceWatch
    std::string Problem;              // why there was no race; printed instead of the report
    static void Describe(auto& type) {
        type.Field("simulatedSeconds", &RaceRunResult::SimulatedSeconds);
        type.Field("wallSeconds", &RaceRunResult::WallSeconds);
        type.Field("stepMicroseconds", &RaceRunResult::StepMicroseconds);
        type.Field("cars", &RaceRunResult::Cars);
        type.Field("events", &RaceRunResult::Events);
        type.Field("placeChanges", &RaceRunResult::PlaceChanges);
    }
};

// Runs a whole race without a picture, as fast as the machine can. The cars and the rules are those of the game: what
// happens here can also happen on the screen.
RaceRunResult RunRace(const RaceRunSettings& settings);
// `--race`: options TRACK, --cars N, --laps N, --seed N, --parts RARITY, --report FILE.
int RunHeadlessRace(const std::vector<std::string>& arguments);

}  // namespace vexa
