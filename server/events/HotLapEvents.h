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
class HotLapEvents {
public:
    struct Event {
        std::int64_t Day = 0;  // since 1970
        bool IsVip = false;
        std::string Track;

        std::string Id() const { return (IsVip ? "vip-lap-" : "hot-lap-") + std::to_string(Day); }
        std::string Pool() const { return Track + "@" + Id(); }  // the laps are kept under this name
        std::int64_t Start() const { return Day * 86400; }
        std::int64_t End() const { return Start() + 86400; }
    };

    HotLapEvents(Database& database, const People& people, Mail& mail);

    std::vector<Event> At(std::int64_t now) const;
    // The event of that pool, if laps may still come in.
    std::optional<Event> OpenPool(const std::string& pool, std::int64_t now) const;
    bool IsOver(const std::string& pool, std::int64_t now) const;
    vexa::EventDataDTO Describe(const Event& event) const;

    // Enters the player, who has so many trophies now: the made-up drivers of his event are as far in their careers.
    void Join(const std::string& player, int trophies, const Event& event);
    bool HasJoined(const std::string& player, const Event& event);
    // The trophies that the player had when he joined; 0 in a pool that he hasn't joined.
    int TrophiesOf(const std::string& player, const std::string& pool) const;

    // The laps of made-up people, without the drives themselves, as a player with so many trophies finds them. On a
    // track that is open every day they change only at midnight, when somebody slightly quicker than the leader comes.
    Json::List Laps(const std::string& pool, int trophies, std::int64_t now) const;
    // Notes which made-up people the track's board shows today. Called before a player's lap is kept there, since a
    // quicker lap changes them.
    void KeepRegulars(const std::string& track, std::int64_t now);
    // The lap of a made-up driver with the drive itself, to race against; null for an unknown driver.
    Json Drive(const std::string& pool, int trophies, const std::string& driver, std::int64_t now) const;

    // Tells the player his place in each event that has ended since he looked last; each place is told once.
    void TellPlaces(const std::string& player, std::int64_t now);
    // Deletes the laps of old days: they fill the disk, and serve nobody any more.
    void ForgetOldDays();

private:
    Event On(std::int64_t day, bool isVip) const;
    std::optional<Event> OfPool(const std::string& pool) const;
    struct Lap {
        const Person* Driver;
        double Seconds;
        std::size_t Shipped;  // index in `_recorded` of the lap that it is made from
    };
    std::vector<Lap> Drivers(const Event& event, int trophies, std::int64_t now) const;
    // Made-up people on a track that is open every day, the slowest first.
    std::vector<Lap> Regulars(const std::string& track) const;
    // How many of the track's regulars the best lap of the players has passed.
    std::size_t RegularsPassed(const std::string& track, const std::vector<Lap>& regulars) const;
    // How many of the regulars are on today's board.
    std::size_t RegularsThere(const std::string& track, const std::vector<Lap>& regulars, std::int64_t now) const;
    Json Record(const Lap& lap, const Event& event) const;
    int PlayersAhead(const std::string& player, const std::string& pool);

    Database& _database;
    const People& _people;
    Mail& _mail;
    std::vector<std::string> _names;  // VIP players' event first
    std::vector<std::string> _tracks;
    std::map<std::string, std::vector<vexa::GhostDTO>> _recorded;  // by track, the fastest first
};

}  // namespace server
