#pragma once

#include <string>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

// Takes a guest with a car of his own straight to a track's grid, by the way that the menu goes but without any
// service: `--show race/desert_1`, figures and tests.
class GuestRace {
public:
    static constexpr float Frame = 1 / 60.0f;  // seconds
    static constexpr float LongestRace = 600;  // whoever is still out then has given up

    static void SignIn();
    static void GoToGrid(const std::string& trackId, int laps = 0);  // 0: as many as the cup asks for
    // As the editor does with a track that the player has drawn.
    static void GoToGridOf(const TrackData& track);
    // To the one that the cup of whoever has signed in asks for.
    static void GoToNextRace();
    // The same for hot laps, against the ghosts that come with the game.
    static void GoToHotLaps(const std::string& trackId);
    // Frames pass until the line-up stands; false when it doesn't come.
    static bool WaitForGrid();
    // Closes the line-up and lets the lights run.
    static void PressStart();
    static bool IsRacing();
    static int LapsDone();  // by the player
    static bool IsOver();   // the results are shown
};

}  // namespace vexa
