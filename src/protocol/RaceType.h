#pragma once

namespace vexa {

// Keep the order: the server gets the type of each ghost as a number.
enum class RaceType {
    Challenge,           // unused
    Practice,            // unused
    TrackTest,           // a test drive, as from the track editor
    Championship,        // a race of the career
    Cup,                 // unused
    Unfinished,          // not a race: a recorded drive by which tracks and rivals are tuned
    AB,                  // not a race: a recorded drive by which two versions of the game are compared
    ChampionshipSprint,  // a cup's race against ghosts; no cup has one yet
    VexaEvent,           // a daily hot lap against ghosts
    Multiplayer,         // a race online
};

}  // namespace vexa
