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
        std::string Pool() const { return Track + "@" + Id(); }
        std::int64_t Start() const { return Day * 86400; }
        std::int64_t End() const { return Start() + 86400; }
    };

    HotLapEvents(Database& database, const People& people, Mail& mail);

    std::vector<Event> At(std::int64_t now) const;
    // The event of that pool, if laps may still come in.
    std::optional<Event> OpenPool(const std::string& pool, std::int64_t now) const;
    bool IsOver(const std::string& pool, std::int64_t now) const;
    vexa::EventDataDTO Describe(const Event& event) const;

    // The others are as far in their careers as he is now, with so many trophies.
    void Join(const std::string& player, int trophies, const Event& event);
    bool HasJoined(const std::string& player, const Event& event);
    // What he had then; 0 in a pool that he hasn't joined.
    int TrophiesOf(const std::string& player, const std::string& pool) const;

    // The laps of people whom the server made up, without the drive itself, as somebody with so many trophies finds
    // them. On a track that is open every day they are the same from midnight to midnight, however quick the players
    // become. The leader stays in front until then, when a slightly quicker one comes.
    Json::List Laps(const std::string& pool, int trophies, std::int64_t now) const;
    // To be called before a lap is kept on such a track: the lap would change which of them come.
    void KeepRegulars(const std::string& track, std::int64_t now);
    // The lap of one of these people with the drive itself, to race against; null for an unknown driver.
    Json Drive(const std::string& pool, int trophies, const std::string& driver, std::int64_t now) const;

    // Tells the player his place in what has ended since he looked last; each place is told once.
    void TellPlaces(const std::string& player, std::int64_t now);
    // The laps of old days fill the disk, and serve nobody any more.
    void ForgetOldDays();

private:
    Event On(std::int64_t day, bool isVip) const;
    std::optional<Event> OfPool(const std::string& pool) const;
    struct Lap {
        const Person* Driver;
        double Seconds;
        std::size_t Shipped;  // which of the recorded laps it follows
    };
    std::vector<Lap> Drivers(const Event& event, int trophies, std::int64_t now) const;
    std::vector<Lap> Regulars(const std::string& track) const;  // the slowest first
    // How many of the track's regulars the best lap of the players has passed.
    std::size_t RegularsPassed(const std::string& track, const std::vector<Lap>& regulars) const;
    // How many of them are on today's board.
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
