#pragma once

namespace vexa {

// Keep the order: the server gets the type of each ghost as a number.
enum class RaceType {
    Challenge,           // unused
    Practice,            // unused
    TrackTest,           // a test drive, as from the track editor
    Championship,        // a race of the career
    Cup,                 // unused
    Unfinished,          // a ghost that is only sent to be studied
    AB,                  // a ghost that is only sent to compare two versions of the game
    ChampionshipSprint,  // a cup's race against ghosts; no cup has one yet
    VexaEvent,           // a daily hot lap against ghosts
    Multiplayer,         // a race online
};

}  // namespace vexa
