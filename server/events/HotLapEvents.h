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

// A hot lap for everybody each day, and one for VIP players. A player races the best laps of the others there; a day
// later the server tells him his place.
//
// The laps on one board are a pool. Each event has one, named as `Event::Pool` says. Each track has one, too, which is
// open every day and bears the track's name.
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

    std::vector<Event> EventsAt(std::int64_t now) const;
    // The event of that pool, while laps may come in. Missing for a track's own pool.
    std::optional<Event> OpenEvent(const std::string& pool, std::int64_t now) const;
    // True when the pool is that of an event, and no more laps may come in.
    bool IsOver(const std::string& pool, std::int64_t now) const;
    vexa::EventDataDTO Describe(const Event& event) const;

    // Enters the player, who has so many trophies now: the made-up drivers of his event are as far in their careers.
    void Join(const std::string& player, int trophies, const Event& event);
    bool HasJoined(const std::string& player, const Event& event);
    // The trophies that the player had when he joined; 0 in a pool that he hasn't joined.
    int TrophiesOf(const std::string& player, const std::string& pool) const;

    // The laps of made-up people, without the recordings, as a player with so many trophies finds them. On a track's
    // own board they change only at midnight: if a player leads by then, somebody slightly quicker comes.
    Json::List Laps(const std::string& pool, int trophies, std::int64_t now) const;
    // Notes which made-up people the track's own board shows today. Called before a player's lap is kept there, or else
    // a quick lap would bring new people at once.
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
        std::size_t Recording;  // index in `_recorded` of the lap that it is made from
    };
    // Made-up people in an event, in no order.
    std::vector<Lap> Drivers(const Event& event, int trophies, std::int64_t now) const;
    // "Regulars" are the made-up people on a track's own board; here the slowest is first.
    std::vector<Lap> Regulars(const std::string& track) const;
    // How many of the track's regulars the best lap of the players has passed.
    std::size_t CountRegularsPassed(const std::string& track, const std::vector<Lap>& regulars) const;
    // How many of the regulars the board shows today.
    std::size_t CountRegularsOfToday(const std::string& track, const std::vector<Lap>& regulars,
                                     std::int64_t now) const;
    // The lap as a GhostDTO, without the recording.
    Json Record(const Lap& lap, const std::string& track) const;
    // How many players were quicker than this one.
    int CountPlayersAhead(const std::string& player, const std::string& pool);
    // The letter that tells the player his place there. Missing when he hasn't driven a lap. `trophies` are those that
    // he had when he joined.
    std::optional<vexa::PlayerMailboxMessageDTO> LetterAbout(const std::string& pool, const std::string& player,
                                                             int trophies);

    Database& _database;
    const People& _people;
    Mail& _mail;
    std::vector<std::string> _names;  // that events get in turn; the first is for the VIP players' events
    std::vector<std::string> _tracks;
    std::map<std::string, std::vector<vexa::GhostDTO>> _recorded;  // the game's own laps by track, the fastest first
};

}  // namespace server
