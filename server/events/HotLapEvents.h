#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/text/Json.h"
#include "protocol/EventRecords.h"
#include "server/Database.h"
#include "server/Mail.h"
#include "server/people/People.h"

namespace server {

using engine::Json;

// Every day has two events for hot laps: one for everybody, and one for VIP players. In an event, a player races
// against the best laps that others have driven. When the day is over, the server tells him his place.
//
// A pool is all the laps on one leaderboard. Each event has a pool, and `Event::Pool` is its name. Each track also has
// a board of its own, which belongs to no event and is always open. The pool of that board has the track's name.
//
// The server also makes up people who drive laps, so that no board is empty. Those on a track's own board are called
// the track's regulars.
class HotLapEvents {
public:
    struct Event {
        std::int64_t Day = 0;  // its number, counted from the first day of 1970
        bool IsVip = false;
        std::string Track;

        std::string Id() const { return (IsVip ? "vip-lap-" : "hot-lap-") + std::to_string(Day); }
        std::string Pool() const { return Track + "@" + Id(); }
        std::int64_t Start() const { return Day * 86400; }
        std::int64_t End() const { return Start() + 86400; }
    };

    HotLapEvents(Database& database, const People& people, Mail& mail);

    // Called after the machine's clock was set. Events that a wrong clock has ended too early go on.
    void FollowClock();

    std::vector<Event> EventsAt(std::int64_t now) const;
    // The event to which a pool belongs, as long as the pool takes laps. Empty once the event is over, and for the pool
    // of a track's own board.
    std::optional<Event> OpenEvent(const std::string& pool, std::int64_t now) const;
    // True when the pool belongs to an event that is over, and so takes no more laps.
    bool IsOver(const std::string& pool, std::int64_t now) const;
    vexa::EventDataDTO Describe(const Event& event) const;

    // Enters a player in an event, and notes how many trophies he has now. As long as the event lasts, the made-up
    // drivers that he meets there have cars that suit this number.
    void Join(const std::string& player, int trophies, const Event& event);
    bool HasJoined(const std::string& player, const Event& event);
    // The trophies that the player had when he joined; 0 in a pool that he hasn't joined.
    int TrophiesOf(const std::string& player, const std::string& pool) const;

    // The laps that made-up people have in a pool, without the recordings. In an event, their times depend on the
    // `trophies` of the player who looks. On a track's own board, new regulars come only at midnight: if a player leads
    // the board by then, somebody slightly quicker joins it.
    Json::List Laps(const std::string& pool, int trophies, std::int64_t now) const;
    // Notes which regulars the track's own board shows today. To be called before a player's lap is kept on that board:
    // otherwise a quick lap would bring new regulars at once, and not at midnight.
    void KeepRegularsOfToday(const std::string& track, std::int64_t now);
    // The lap of a made-up driver with its recording, to race against; null for an unknown driver.
    Json LapOf(const std::string& pool, int trophies, const std::string& driver, std::int64_t now) const;

    // Tells the player his place in each event that has ended since he looked last; each place is told once.
    void TellPlaces(const std::string& player, std::int64_t now);
    // Deletes the laps of old days: they fill the disk, and serve nobody any more.
    void ForgetOldDays();

private:
    Event EventOn(std::int64_t day, bool isVip) const;
    std::optional<Event> EventOf(const std::string& pool) const;  // also one that is over
    struct Lap {
        const Person* Driver;
        double Seconds;
        std::size_t Recording;  // which of the track's recorded laps this one is made from: its index
    };
    // The laps of the made-up people in an event, in no particular order.
    std::vector<Lap> Drivers(const Event& event, int trophies, std::int64_t now) const;
    // The laps of all regulars of a track, the slowest first. The track's board doesn't show all of them, but only the
    // slowest ones. CountRegularsOfToday tells how many.
    std::vector<Lap> Regulars(const std::string& track) const;
    // How many of the track's regulars are slower than the best player.
    std::size_t CountRegularsPassed(const std::string& track, const std::vector<Lap>& regulars) const;
    // How many of the track's regulars its board shows today.
    std::size_t CountRegularsOfToday(const std::string& track, const std::vector<Lap>& regulars,
                                     std::int64_t now) const;
    // The lap as a GhostDTO, without the recording.
    Json Record(const Lap& lap, const std::string& track) const;
    // How many players in the pool have a quicker lap than `player`.
    int CountPlayersAhead(const std::string& player, const std::string& pool);
    // The letter that tells the player his place in the event to which the pool belongs. Empty when he hasn't driven a
    // lap in that event. `trophies` are those that he had when he joined it.
    std::optional<vexa::PlayerMailboxMessageDTO> LetterAbout(const std::string& pool, const std::string& player,
                                                             int trophies);

    Database& _database;
    const People& _people;
    Mail& _mail;
    // The events' names, as players read them. All VIP events have the first one. The events for everybody use the
    // other names, each day the next one.
    std::vector<std::string> _names;
    // The tracks on which events take place.
    std::vector<std::string> _tracks;
    std::map<std::string, std::vector<vexa::GhostDTO>> _recorded;  // the game's own laps by track, the fastest first
};

}  // namespace server
