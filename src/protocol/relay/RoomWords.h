#pragma once

namespace vexa {

// The data of a room on a relay, which all members see. The relay refuses a change that isn't the writer's to make.
struct RoomWords {
    // The member that opens the room writes these, and the relay reads them. The first two never change.
    static constexpr const char* IsRanked = "is_ranked";               // true: a matched race; false: friends
    static constexpr const char* MaxPlayers = "MaxPlayers";            // most members of a room of friends
    static constexpr const char* FriendlyName = "FriendlyName";        // for the list of rooms
    static constexpr const char* KeepOfflineLog = "keep_offline_log";  // true: latecomers hear what was said

    // In rooms of friends the master writes this until they race; the relay and all members read it.
    static constexpr const char* TrackId = "trackId";

    // The relay writes these, and the members read them. Times are seconds of the relay's clock.
    static constexpr const char* SpawnOrder = "spawnOrder";                  // ids of members, the first place first
    static constexpr const char* AllPlayersReady = "allplayersReadyToPlay";  // true: on to the race
    static constexpr const char* StartTime = "startTime";    // in rooms for trying things out; races have GreenLight
    static constexpr const char* GreenLight = "greenLight";  // when the race begins; 0 until it is known
    // Ids of the cars that have come in, in order, as far as nobody can be placed before them any more.
    static constexpr const char* CameIn = "Home";
    static constexpr const char* Results = "Results";  // by placement; once they are there, the race is over
};

// What each member tells of himself, and what the master tells of his bots. One word isn't in this list: "User" holds
// the member's name, car and the like, a relay::User.
struct MemberWords {
    static constexpr const char* Pings = "Pings";  // milliseconds to each relay; matchmaking reads them

    // A member of a matched race sets these to true: the first when he waits for SpawnOrder, the second when he knows
    // it. The relay reads the second.
    static constexpr const char* WaitsForPlaces = "waitingPreRaceData";
    static constexpr const char* KnowsPlaces = "preRaceDataLoaded";
    // True while a friend wants to race; the relay and the other friends read it.
    static constexpr const char* WantsToRace = "customReady";

    // In the race; the relay and the others read them.
    static constexpr const char* IsReady = "isReady";                // true: he has seen the start list
    static constexpr const char* CanStartFrom = "canStartRaceTime";  // seconds of the relay's clock
    static constexpr const char* LapTimes = "LapTimes";              // seconds since the start, as each lap was done
    static constexpr const char* HasGone = "hasGone";                // true: he has left the scene, but not the room
    // Seconds, once he has come in. The relay raises a time that is too good to be true.
    static constexpr const char* TotalTime = "TotalTime";
};

}  // namespace vexa
