#pragma once

#include "engine/base/Math.h"
#include "server/relay/RelayRooms.h"

namespace server {

// What the relay itself decides in a room where people race. Moments are seconds of its clock.
struct RelayRace {
    static constexpr std::size_t Cars = 6;
    // Seconds for matched players to come; then bots fill up.
    static constexpr double LongestGathering = 8;
    static constexpr double Countdown = 3.5;      // seconds until a race to try things out starts, once all are ready
    static constexpr double LongestLoading = 10;  // seconds that a game may load, once the places on the grid are known
    static constexpr double ShortestLoading = 4;  // seconds, in place of LongestLoading after a long gathering
    static constexpr double LongestWait = 12;     // seconds that the first ready player waits for the start
    static constexpr double ToldAhead = 0.5;      // seconds from telling when the lights begin until they do
    static constexpr double LongestStart = 15;    // seconds after the green light to drive the first 70 metres
    // The race ends when no car has reached its next mark for so many seconds. Marks lie a few seconds apart.
    static constexpr double LongestStand = 60;
    // A factor on the usual time of a race: the first car must finish within that.
    static constexpr double LongestRace = 3;
    static constexpr double LongestSleep = 60;  // seconds that a friend has to get ready, once others are

    // True for the name of a room to which matchmaking has sent people: nobody else knows it.
    static bool IsNameOfMatch(const std::string& room);
    // The data of a matched race. Of what its first member wants, only the track counts.
    static engine::Json DataOfMatch(const engine::Json& wanted);
    // The data of a friends' race, with no more places than the grid has.
    static engine::Json DataOfFriends(engine::Json wanted);
    // True when this member keeps the others of a match waiting.
    static bool IsLate(const RelayRoom& room, const RelayGuest& member, double now);
    // False when the member's car still stands on the grid long after the lights were green.
    static bool TakesPart(const RelayRoom& room, const RelayGuest& member, double now);
    // True when the race's cars are chosen, or no place is left.
    static bool IsClosed(const RelayRoom& room);
    // Seconds that the other cars have after the first one has come in.
    static double LongestFinish();
    static bool WantsBot(const RelayRoom& room, double now);
    // The member with the slowest car. The room's bots are as strong as he, so that nobody can make them stronger.
    static const RelayGuest& Weakest(const RelayRoom& room);
    // The data of a bot: as strong as the member whose data `model` is, but in another car.
    static engine::Json MakeBot(const RelayRoom& room, std::uint32_t id, const engine::Json& model);
    // False while all cars stand on the grid: nobody pushes another off it before the lights are green.
    static bool MayDrive(const RelayRoom& room, double now);
    // True for rooms that friends have named: they may come and go while others race.
    static bool IsOfFriends(const RelayRoom& room);
    // The next master, when the present one lets his bots stand, or sleeps while his friends drive; else null.
    static const RelayGuest* NextMaster(const RelayRoom& room, double now);
    // Notes where a car is.
    static void NotePlace(RelayRoom& room, std::uint32_t id, engine::Vector3 place, double now);
    // False when a member's change holds times that he can't have driven, or a start that isn't close to now. `member`
    // is his data with the change, `delta` the change alone. On a developer's relay a race `mayEndEarly`, by a key.
    static bool CanTell(const RelayRoom& room, std::uint32_t id, const engine::Json& member, const engine::Json& delta,
                        double now, bool mayEndEarly = false);
    // Seconds in which a good bot drives the room's race.
    static double BotsTime(const RelayRoom& room);
    // Called when a car tells its total time. Returns the one that counts, which is the first that this car has told; 0
    // outside races. A time that ends before the moment `earliest` is made longer. `home` is the driver's address,
    // empty for a bot: only the first driver of each address may be quicker than good bots are.
    static double TakeTime(RelayRoom& room, std::uint32_t id, double time, double earliest, const std::string& home);
    // The fields of the room's data that change now.
    static engine::Json::Members Decide(RelayRoom& room, double now);
};

}  // namespace server
