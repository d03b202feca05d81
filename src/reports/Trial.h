#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

// How a race went for the player and for the field.
struct TrialResult {
    struct Driver {
        std::string Name;  // of the strategy by which he drives; empty for the player
        // How much later than the winner he finished, as a share of the winner's time; 1 when he is out of the race.
        float Behind = 0;
        float TopSpeed = 0;  // km/h; set for the car before the race, not measured in it
        static void Describe(auto& type) {
            type.Field("Name", &Driver::Name);
            type.Field("Behind", &Driver::Behind);
            type.Field("TopSpeed", &Driver::TopSpeed);
        }
    };
    std::vector<Driver> Field;  // all drivers, in the order of their places
    std::string Track, Car;
    int Level = 0, Power = 0, Trophies = 0;  // of the player's car
    int Cars = 0;                            // how many cars began the race
    int Finished = 0;                        // how many cars finished it
    int Place = 0;                           // the player's, from 1; the last place when he doesn't finish
    // The player's place as PaperRace guesses it without driving: the mean of several guesses.
    float Guess = 0;
    float Behind = 0;      // the player's; see Driver::Behind
    float Spread = 0;      // the largest Driver::Behind of all cars
    int Kills = 0;         // how often cars were put back onto the road, all cars together
    int MostKills = 0;     // how often the unluckiest car was put back
    int PlayersKills = 0;  // how often the player's car was put back
    int Leans = 0;         // how often cars tipped to one side, all cars together
    int PlaceChanges = 0;
    float Seconds = 0;        // of the winner's race
    std::vector<float> Rubs;  // how long each rub of the player's car on a rival lasted, in seconds
    float Company = 0;        // the share of the player's race with another car in sight
    float Alone = 0;          // seconds, his longest stretch without another car in sight

    static void Describe(auto& type) {
        using T = TrialResult;
        type.Field("Field", &T::Field);
        type.Field("Track", &T::Track);
        type.Field("Car", &T::Car);
        type.Field("Level", &T::Level);
        type.Field("Power", &T::Power);
        type.Field("Trophies", &T::Trophies);
        type.Field("Cars", &T::Cars);
        type.Field("Finished", &T::Finished);
        type.Field("Place", &T::Place);
        type.Field("Guess", &T::Guess);
        type.Field("Behind", &T::Behind);
        type.Field("Spread", &T::Spread);
        type.Field("Kills", &T::Kills);
        type.Field("MostKills", &T::MostKills);
        type.Field("PlayersKills", &T::PlayersKills);
        type.Field("Leans", &T::Leans);
        type.Field("PlaceChanges", &T::PlaceChanges);
        type.Field("Seconds", &T::Seconds);
        type.Field("Rubs", &T::Rubs);
        type.Field("Company", &T::Company);
        type.Field("Alone", &T::Alone);
    }
};

// A race of a cup, as the game prepares it. At the keys is a made-up player of a known skill, his `Hands`.
struct RaceTrial {
    std::string Track;
    std::string_view Hands;  // by name, such as "beginner"
    int Seed = 1;
    int Level = 1;         // of the player's car
    int PartLevel = 0;     // the level of the common parts in the car's slots; 0 for a car without parts
    int Trophies = 0;      // the player's career has this many, and so has his car
    std::string Car = "";  // the id of the player's car; empty for his first one
    // A track that a player has drawn in the editor; driven instead of `Track`.
    std::optional<TrackData> EditorTrack = std::nullopt;
};
// Drives the race and returns its TrialResult as text, so that the trial can run in a process of its own (RunApart).
// The text is empty when the race doesn't come about. ConnectRooms must have been called before.
std::string RunTrial(const RaceTrial& trial);

// A player's first days, from the first cup on, race by race: he wins cards, tunes his cars and comes to other leagues,
// and his rivals become as strong as his results ask for.
struct CareerTrial {
    std::string_view Hands;  // how well the player drives, as in RaceTrial
    int Seed = 1;
    int Days = 2;  // each of 15 races
    // On the first `DaysOnPaper` days no race is driven: PaperRace guesses the player's places.
    int DaysOnPaper = 0;
    bool Upgrades = true;     // false: he never upgrades a car
    bool ChangesCars = true;  // false: he races in his first car only
};
// Returns a list with the TrialResult of each race, as text.
std::string RunCareer(const CareerTrial& trial);

// Hot laps on a track. After a career of some days, which PaperRace guesses, the player drives his best car.
struct HotLapTrial {
    std::string Track;
    std::string_view Hands;  // how well the player drives, as in RaceTrial
    int Seed = 1;
    int Laps = 5;
    int Days = 0;          // the length of the career; 0 for a new player
    std::string Car = "";  // the id of a new player's car; empty for the one with which everybody begins
    int Level = 1;         // of `Car`
};
struct HotLapResult {
    float Seconds = 0;  // of the best lap; 0 when no lap was finished
    int Trophies = 0;   // of the player's career
    int Power = 0;      // of the player's car
    static void Describe(auto& type) {
        type.Field("Seconds", &HotLapResult::Seconds);
        type.Field("Trophies", &HotLapResult::Trophies);
        type.Field("Power", &HotLapResult::Power);
    }
};
// Returns a HotLapResult as text; empty when no lap can begin.
std::string RunHotLaps(const HotLapTrial& trial);

}  // namespace vexa
