#pragma once

#include "engine/base/Math.h"
#include "server/relay/RelayRooms.h"

namespace server {

// What the relay itself decides in a room where people race. Moments are seconds of its clock.
struct RelayRace {
    static constexpr std::size_t Cars = 6;
    // Seconds that matched players have to come into their room. Then bots take the places that are still free.
    static constexpr double LongestGathering = 8;
    // In a room where developers try things out, a race starts this many seconds after all members are ready.
    static constexpr double Countdown = 3.5;
    // Seconds in which each game must confirm that it knows the places on the grid. When the room took long to fill,
    // there is less time, but never less than ShortestLoading.
    static constexpr double LongestLoading = 10;
    static constexpr double ShortestLoading = 4;
    // Seconds that the first driver who is ready waits for the other drivers. Then the race starts, and drivers who
    // weren't ready follow later.
    static constexpr double LongestWait = 12;
    // The relay tells the games when the start lights will begin. It does so at least this many seconds in advance.
    static constexpr double ToldAhead = 0.5;
    // Seconds that a car has after the green light to drive the first 70 metres.
    static constexpr double LongestStart = 15;
    // The road has marks, which a driving car passes every few seconds. The race ends when no car has passed a mark for
    // this many seconds.
    static constexpr double LongestStand = 60;
    // The race also ends when no car has finished within the usual time of a race, multiplied by this factor.
    static constexpr double LongestRace = 3;
    // A friend who isn't ready may have fallen asleep. When enough friends for a race are ready, they wait this many
    // seconds for him, and then race without him.
    static constexpr double LongestSleep = 60;

    // True for the name of a room to which matchmaking has sent people: nobody else knows it.
    static bool IsNameOfMatch(const std::string& room);
    // The data of a matched race. `wanted` is the data for which the room's first member asks: only the track is taken
    // from it.
    static engine::Json DataOfMatch(const engine::Json& wanted);
    // The data of a friends' race, with no more places than the grid has.
    static engine::Json DataOfFriends(engine::Json wanted);
    // True when the other members of a match still wait for this member, although his time for loading is over.
    static bool IsLate(const RelayRoom& room, const RelayGuest& member, double now);
    // False when the member's car still stands on the grid long after the lights were green.
    static bool TakesPart(const RelayRoom& room, const RelayGuest& member, double now);
    // True when nobody else may come into the room: the race's cars are chosen, or no place is left.
    static bool IsFull(const RelayRoom& room);
    // Seconds that the other cars have after the first one has come in.
    static double LongestFinish();
    static bool WantsBot(const RelayRoom& room, double now);
    // The member with the slowest car. The room's bots are as strong as he is.
    static const RelayGuest& Weakest(const RelayRoom& room);
    // Makes the data of a new bot. The bot is as strong as the member whose data is `memberData`, but drives another
    // car.
    static engine::Json MakeBot(const RelayRoom& room, std::uint32_t id, const engine::Json& memberData);
    // False until the lights are green. Until then the relay doesn't pass on where cars are: so nobody can drive early
    // and push another car off the grid.
    static bool MayDrive(const RelayRoom& room, double now);
    // True for rooms that friends have named: they may come and go while others race.
    static bool IsOfFriends(const RelayRoom& room);
    // The member who must become the room's master now; null when the present master stays. A master is replaced when
    // his game doesn't drive the bots, or when he sleeps while his friends drive.
    static const RelayGuest* NextMaster(const RelayRoom& room, double now);
    // Notes where a car is.
    static void NotePlace(RelayRoom& room, std::uint32_t id, engine::Vector3 place, double now);
    // False when a member's change holds times that he can't have driven, or a start that isn't close to now. `member`
    // is his data with the change, `delta` the change alone. `mayEndEarly` is true on a developer's relay: there, a key
    // ends a race before it is driven.
    static bool CanTell(const RelayRoom& room, std::uint32_t id, const engine::Json& member, const engine::Json& delta,
                        double now, bool mayEndEarly = false);
    // Seconds in which a good bot drives the room's race.
    static double BotsTime(const RelayRoom& room);
    // Takes the `time` that a car tells at its finish. Returns the time that counts, or 0 outside races. What the car
    // tells later changes nothing. A `time` that is too short is made longer:
    // - The car can't have finished before the moment `earliest`.
    // - Only the first player from an `address` may be quicker than good bots. Otherwise a cheat could
    //   join several times and take all good places. For a bot, `address` is empty.
    static double TakeTime(RelayRoom& room, std::uint32_t id, double time, double earliest, const std::string& address);
    // Decides what happens now in the room: when a race starts, for example, or how it ended. Returns the fields of the
    // room's data that change by that.
    static engine::Json::Members Decide(RelayRoom& room, double now);
};

}  // namespace server
