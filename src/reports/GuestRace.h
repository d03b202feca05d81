#pragma once

#include <string>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

// Takes a guest, who is a player without an account, straight to the grid of a track. The race starts as it does from
// the menu, but needs no server. `--show race/desert_1`, measurements and tests use this.
class GuestRace {
public:
    static constexpr float Frame = 1 / 60.0f;  // seconds
    static constexpr float LongestRace = 600;  // seconds after which nobody waits for the cars that are still driving

    // Makes the guest the game's player.
    static void SignIn();
    // Goes to the grid of a track. With 0 laps, the race has as many laps as the cup asks for.
    static void GoToGrid(const std::string& trackId, int laps = 0);
    // Goes to the grid of a track that the player has drawn, as the editor does.
    static void GoToEditorTrack(const TrackData& track);
    // Goes to the race that comes next in the player's cup.
    static void GoToNextRace();
    // Goes to a track's grid for hot laps, against the ghosts that come with the game.
    static void GoToHotLaps(const std::string& trackId);
    // Lets frames pass until the line-up is shown; false when it doesn't come.
    static bool WaitForGrid();
    // Closes the line-up and starts the lights.
    static void PressStart();
    static bool IsRacing();
    static int LapsDone();  // by the player
    static bool IsOver();   // the results are shown
};

}  // namespace vexa
