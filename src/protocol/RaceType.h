#pragma once

namespace vexa {

enum class RaceType {
    Challenge,
    Practice,
    TrackTest,
    Championship,
    Cup,
    Unfinished,
    AB,
    ChampionshipSprint,
    VexaEvent,  // a daily hot lap against ghosts
    Multiplayer,
};

}  // namespace vexa
