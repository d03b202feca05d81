#pragma once

namespace vexa {

// Why a relay refuses a player, or sends him away. The game only compares these texts: the player is shown other words.
struct Refusals {
    static constexpr const char* RaceActive = "RACE_ACTIVE";
    static constexpr const char* Full = "The room is full.";
    static constexpr const char* Kicked = "You were kicked from the room.";
    static constexpr const char* Closed = "The room takes nobody new.";
    static constexpr const char* Late = "The others have waited too long.";
};

}  // namespace vexa
