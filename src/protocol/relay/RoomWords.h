#pragma once

namespace vexa {

// Players of an online race meet in a room on a relay: strangers that were matched, or friends. One of them is the
// room's master. His game also drives the bots, cars without a player, and speaks for them. A chat is a room, too.
//
// The room has data, and so has each member. All members see all of it. The relay refuses a change that isn't the
// writer's to make.

// The keys of the room's data.
struct RoomWords {
    // The member that opens the room writes these, and the relay reads them. The first two never change.
    static constexpr const char* IsRanked = "is_ranked";               // true: a matched race; false: friends
    static constexpr const char* MaxPlayers = "MaxPlayers";            // most members of a room of friends
    static constexpr const char* FriendlyName = "FriendlyName";        // for the list of rooms
    static constexpr const char* KeepOfflineLog = "keep_offline_log";  // true: latecomers hear what was said

    // Among friends the master writes this until they race; the relay and all members read it.
    static constexpr const char* TrackId = "trackId";

    // The relay writes these in this order, and the members read them. Times are seconds of the relay's clock.
    static constexpr const char* SpawnOrder = "spawnOrder";  // ids of members and bots, as they stand on the grid
    static constexpr const char* AllPlayersReady = "allplayersReadyToPlay";  // true: on to the race
    static constexpr const char* GreenLight = "greenLight";  // when the race begins; 0 until it is known
    // When the race begins in a room where developers try things out: such a room has no GreenLight.
    static constexpr const char* StartTime = "startTime";
    // Ids of the cars that have finished, in order. A car is added once nobody can be placed before it any more.
    static constexpr const char* CameIn = "Home";
    static constexpr const char* Results = "Results";  // by placement; once they are there, the race is over
};

// The keys of a member's data. The member writes them, and the master writes those of his bots. One key isn't in this
// list: "User" holds the member's name, car and the like, a relay::User.
struct MemberWords {
    static constexpr const char* Pings = "Pings";  // milliseconds to each relay; matchmaking reads them

    // Before a matched race. WaitsForPlaces is true once the member waits for SpawnOrder; nothing reads this yet.
    // KnowsPlaces is true once he has read SpawnOrder; the relay begins the race when all members have said so.
    static constexpr const char* WaitsForPlaces = "waitingPreRaceData";
    static constexpr const char* KnowsPlaces = "preRaceDataLoaded";
    // Among friends: true while the member wants to race. The relay and the other members read it.
    static constexpr const char* WantsToRace = "customReady";

    // In the race. The relay and the other members read these.
    static constexpr const char* IsReady = "isReady";                // true: he waits only for the others
    static constexpr const char* CanStartFrom = "canStartRaceTime";  // his earliest start, on the relay's clock
    static constexpr const char* LapTimes = "LapTimes";              // seconds since the start, as each lap was done
    static constexpr const char* HasGone = "hasGone";                // true: he has left the scene, but not the room
    // Seconds that the race took him, once he has finished. The relay doesn't believe a time that is too short, and
    // puts a longer one in its place.
    static constexpr const char* TotalTime = "TotalTime";
};

}  // namespace vexa
