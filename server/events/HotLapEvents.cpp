#include "server/events/HotLapEvents.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/base/Files.h"
#include "protocol/GhostData.h"
#include "protocol/GhostWords.h"
#include "protocol/Limits.h"
#include "server/Caller.h"
#include "server/Clock.h"

namespace server {

using engine::Files;
using vexa::Limits;

// Each day has two events: one for everybody, and one for VIP players. The laps on one leaderboard are called a pool.
// An event's pool is named after its track, its kind and its day, like "forest_1@vip-lap-20000". Each track also has a
// pool without an event, like "forest_1".
//
// `Ghosts` keeps the laps of players in the table "ghosts". Players in the table "unranked" are shown to nobody else.
// Made-up people drive, too. Their laps are stored nowhere: each is a recorded lap that comes with the game, made a
// little slower or quicker. In a pool without an event, the made-up people are called regulars.

// The number of the day, as `Event::Day` counts.
static std::int64_t DayOf(std::int64_t moment) { return moment / 86400; }

// When an event's pool stops taking laps. A lap that was driven in time may still be on its way when the event ends.
static std::int64_t PoolCloses(const HotLapEvents::Event& event) { return event.End() + Limits::HotLapOnItsWay; }

HotLapEvents::HotLapEvents(Database& database, const People& people, Mail& mail)
    : _database(database), _people(people), _mail(mail) {
    // Which player has joined which event, when it ends, whether he knows his place, and his trophies when he joined.
    _database.Run(
        "CREATE TABLE IF NOT EXISTS entries (player TEXT NOT NULL, event TEXT NOT NULL, pool TEXT NOT NULL, ends "
        "INTEGER NOT NULL, told INTEGER DEFAULT 0, PRIMARY KEY (player, event))");
    _database.AddColumn("entries", "trophies", "INTEGER NOT NULL DEFAULT 0");
    // How many regulars each track's board shows on a day.
    _database.Run("CREATE TABLE IF NOT EXISTS regulars (track TEXT PRIMARY KEY, day INTEGER, there INTEGER)");
    FollowClock();
    const Json names = Files::ReadJson(Files::Content() / "catalog/hot-laps.json");
    for (const Json& name : names.Items()) _names.push_back(name.AsString());
    for (const std::string& file : Files::List("tracks")) {
        const std::string track = std::filesystem::path(file).filename().string();
        auto& laps = _recorded[track];
        const Json shipped = Files::ReadJson(Files::Content() / "ghosts" / (track + ".json"));
        for (const Json& lap : shipped.Items()) laps.push_back(engine::FromJson<vexa::GhostDTO>(lap));
        std::ranges::sort(laps, {}, &vexa::GhostDTO::Time);
        if (!laps.empty()) _tracks.push_back(track);
    }
}

// A clock that ran ahead may have ended events too early. They go on, and their places are told once more.
void HotLapEvents::FollowClock() {
    _database.Transaction(
        [this] { _database.Run("UPDATE entries SET told = 0 WHERE told = 1 AND ends > ?", {Clock::Now()}); });
}

HotLapEvents::Event HotLapEvents::EventOn(std::int64_t day, bool isVip) const {
    // Tracks of the same landscape stand together in the list. So each day steps over some tracks, to another
    // landscape.
    constexpr std::size_t Step = 5;  // must not divide the number of tracks, or some would never come
    constexpr std::size_t AheadForVips = 7;
    const std::size_t turn = static_cast<std::size_t>(day) * Step + (isVip ? AheadForVips : 0);
    return {day, isVip, _tracks[turn % _tracks.size()]};
}

std::vector<HotLapEvents::Event> HotLapEvents::EventsAt(std::int64_t now) const {
    if (_tracks.empty()) return {};
    return {EventOn(DayOf(now), false), EventOn(DayOf(now), true)};
}

std::optional<HotLapEvents::Event> HotLapEvents::EventOf(const std::string& pool) const {
    const std::size_t at = pool.find('@'), dash = pool.rfind('-');
    if (at == std::string::npos || dash == std::string::npos || _tracks.empty()) return std::nullopt;
    const std::int64_t day = std::atoll(pool.c_str() + dash + 1);
    if (day < 0 || day > DayOf(Clock::Now())) return std::nullopt;
    const bool isVip = pool.compare(at + 1, 3, "vip") == 0;
    const Event event = EventOn(day, isVip);
    // A game may ask for a pool that never was, such as one with another track than the event of that day.
    const bool exists = event.Pool() == pool;
    return exists ? std::optional(event) : std::nullopt;
}

std::optional<HotLapEvents::Event> HotLapEvents::OpenEvent(const std::string& pool, std::int64_t now) const {
    const auto event = EventOf(pool);
    const bool isOpen = event && now >= event->Start() && now < PoolCloses(*event);
    return isOpen ? event : std::nullopt;
}

bool HotLapEvents::IsOver(const std::string& pool, std::int64_t now) const {
    const auto event = EventOf(pool);
    return event && now >= PoolCloses(*event);
}

vexa::EventDataDTO HotLapEvents::Describe(const Event& event) const {
    // The first name is that of all VIP players' events, the others take turns.
    const std::size_t turn = static_cast<std::size_t>(event.Day) % (_names.size() - 1);
    vexa::EventDataDTO data;
    data.Name = event.IsVip ? _names.front() : _names[1 + turn];
    data.TrackId = event.Track;
    data.EndDate = event.End();
    data.EventId = data.UniqueId = event.Id();
    // The league whose colours the event wears.
    data.LeagueId = event.Track.starts_with("forest") ? "rally" : "street";
    if (event.IsVip) data.LeagueId = "touring";
    data.VIPEvent = event.IsVip;
    data.TimeLimit = Limits::HotLapSeconds;
    return data;
}

void HotLapEvents::Join(const std::string& player, int trophies, const Event& event) {
    _database.Transaction([&] {
        _database.Run("INSERT OR IGNORE INTO entries (player, event, pool, ends, trophies) VALUES (?, ?, ?, ?, ?)",
                      {player, event.Id(), event.Pool(), event.End(), std::max(0, trophies)});
    });
}

bool HotLapEvents::HasJoined(const std::string& player, const Event& event) {
    return !_database.Run("SELECT pool FROM entries WHERE player = ? AND event = ?", {player, event.Id()}).empty();
}

int HotLapEvents::TrophiesOf(const std::string& player, const std::string& pool) const {
    const auto entry = _database.Run("SELECT trophies FROM entries WHERE player = ? AND pool = ?", {player, pool});
    return entry.empty() ? 0 : NumberIn<int>(entry[0][0]);
}

// The times of the made-up drivers in an event follow from this. If they followed from the best lap, they would be too
// quick on tracks where that was a lucky one.
static double MeanTime(const std::vector<vexa::GhostDTO>& laps) {
    double sum = 0;
    for (const vexa::GhostDTO& lap : laps) sum += static_cast<double>(lap.Time);
    return sum / static_cast<double>(laps.size());
}

// The share of a lap's time that a car saves by its upgrades. A driver with more trophies has more upgrades.
static double SavedByUpgrades(int trophies) {
    constexpr double All = 0.26;                   // by all upgrades
    constexpr double TrophiesForTwoThirds = 4000;  // trophies at which a car saves two thirds of that
    return All * (1 - std::exp(-trophies / TrophiesForTwoThirds));
}

// How much slower than usual a made-up driver is, as a share of a lap's time; below 0 for a quicker one. `weakness` and
// `practice` go from 0 to 1.
static double SlowerBy(double weakness, double practice) {
    constexpr double Strongest = -0.075, Weakest = 0.086;  // with a weakness of 0 and of 1
    constexpr double Unpractised = 0.03;                   // with a practice of 0
    // Very good drivers are few, so their times are spread wider.
    constexpr double VeryGood = 0.25;     // the weakness below which a driver saves extra time
    constexpr double ExtraGrowth = 0.15;  // extra time for each unit of weakness below that
    const double usual = Strongest + (Weakest - Strongest) * weakness;
    const double extra = ExtraGrowth * std::max(0.0, VeryGood - weakness);
    return usual - extra + Unpractised * (1 - practice);
}

// Up to a tenth of a second, so that no two people have the same time. Draw returns a number from 0 to 1 that looks
// random, but is always the same for this person and this text.
static double OwnFraction(const Person& person) { return person.Draw("ms") / 10; }

std::vector<HotLapEvents::Lap> HotLapEvents::Drivers(const Event& event, int trophies, std::int64_t now) const {
    constexpr double PartInEvents = 0.07;      // share of all made-up people that drives in each event
    constexpr std::int64_t HeadStart = 43200;  // seconds; laps driven before the day fill the board at its opening
    constexpr double BestForm = 0.3;           // what a person's best day adds to his skill, which goes from 0 to 1
    std::vector<Lap> laps;
    const std::vector<vexa::GhostDTO>& recorded = _recorded.at(event.Track);
    const double usual = MeanTime(recorded) * (1 - SavedByUpgrades(trophies));  // in cars as good as the player's
    for (const Person& person : _people.All()) {
        if (person.Joined() > now || person.Draw(event.Pool()) > PartInEvents) continue;
        const double practice = person.ProgressAt(now, event.Start() - HeadStart, event.End());
        if (practice <= 0) continue;  // he hasn't driven yet
        const double form = BestForm * person.Draw(event.Pool() + "/form");
        const double weakness = std::clamp(1 - person.Skill - form, 0.0, 1.0);
        const double seconds = usual * (1 + SlowerBy(weakness, practice)) + OwnFraction(person);
        const auto recording = static_cast<std::size_t>(person.Draw("style") * static_cast<double>(recorded.size()));
        laps.push_back({&person, seconds, recording});
    }
    return laps;
}

std::vector<HotLapEvents::Lap> HotLapEvents::Regulars(const std::string& track) const {
    constexpr double RegularsPart = 0.02;  // share of all made-up people that are regulars of a track
    // Shares of the time of the best recorded lap.
    constexpr double Step = 0.015;     // by which each regular is quicker than the regular before him
    constexpr double Quickest = 0.76;  // no car can drive a lap in less
    std::vector<Lap> laps;
    const auto recorded = _recorded.find(track);
    if (recorded == _recorded.end() || recorded->second.empty()) return laps;
    double shareOfTime = 1;
    for (const Person& person : _people.All()) {
        if (person.Draw(track + "/regular") > RegularsPart) continue;
        shareOfTime -= Step;
        if (shareOfTime < Quickest) break;
        const double seconds = static_cast<double>(recorded->second.front().Time) * shareOfTime;
        laps.push_back({&person, seconds + OwnFraction(person), laps.size() % recorded->second.size()});
    }
    return laps;
}

std::size_t HotLapEvents::CountRegularsPassed(const std::string& track, const std::vector<Lap>& regulars) const {
    const auto best = _database.Run(
        "SELECT min(time) FROM ghosts WHERE pool = ? AND player NOT IN (SELECT player FROM unranked) "
        "HAVING count(*) > 0",
        {track});
    if (best.empty()) return 0;  // no ranked player has a lap on this board
    const double seconds = NumberIn<double>(best[0][0]);
    return static_cast<std::size_t>(
        std::ranges::count_if(regulars, [&](const Lap& lap) { return lap.Seconds > seconds; }));
}

std::size_t HotLapEvents::CountRegularsOfToday(const std::string& track, const std::vector<Lap>& regulars,
                                               std::int64_t now) const {
    constexpr std::size_t Fewest = 3;
    const auto kept = _database.Run("SELECT there FROM regulars WHERE track = ? AND day = ?", {track, DayOf(now)});
    if (!kept.empty()) return std::min(NumberIn<std::size_t>(kept[0][0]), regulars.size());
    // One more than the players have passed, so that they find somebody ahead.
    const std::size_t wanted = std::max(Fewest, CountRegularsPassed(track, regulars) + 1);
    return std::min(wanted, regulars.size());
}

void HotLapEvents::KeepRegularsOfToday(const std::string& track, std::int64_t now) {
    const std::vector<Lap> regulars = Regulars(track);
    if (regulars.empty()) return;
    const auto shown = static_cast<std::int64_t>(CountRegularsOfToday(track, regulars, now));
    _database.Transaction([&] {
        // When a number was already kept today, it stays.
        _database.Run(
            "INSERT INTO regulars (track, day, there) VALUES (?, ?, ?) ON CONFLICT (track) DO UPDATE SET "
            "day = excluded.day, there = excluded.there WHERE day <> excluded.day",
            {track, DayOf(now), shown});
    });
}

Json HotLapEvents::Record(const Lap& lap, const std::string& track) const {
    const vexa::GhostDTO& recorded = _recorded.at(track)[lap.Recording];
    vexa::GhostDTO ghost;
    ghost.Id = lap.Driver->Id;
    ghost.TrackId = track;
    ghost.Time = static_cast<float>(lap.Seconds);
    ghost.ContentVersion = recorded.ContentVersion;
    ghost.Player = _people.Record(*lap.Driver);
    if (recorded.Player) ghost.Player->Setups = recorded.Player->Setups;
    return engine::ToJson(ghost, engine::JsonStyle::Wire);
}

Json::List HotLapEvents::Laps(const std::string& pool, int trophies, std::int64_t now) const {
    Json::List laps;
    if (const auto event = EventOf(pool)) {
        for (const Lap& lap : Drivers(*event, trophies, std::min(now, event->End())))
            laps.push_back(Record(lap, event->Track));
        return laps;
    }
    const std::string& track = pool;
    const std::vector<Lap> regulars = Regulars(track);
    const std::size_t shown = CountRegularsOfToday(track, regulars, now);
    for (std::size_t i = 0; i < shown; ++i) laps.push_back(Record(regulars[i], track));
    return laps;
}

Json HotLapEvents::LapOf(const std::string& pool, int trophies, const std::string& driver, std::int64_t now) const {
    const auto event = EventOf(pool);
    const std::string& track = event ? event->Track : pool;
    const std::vector<Lap> laps = event ? Drivers(*event, trophies, std::min(now, event->End())) : Regulars(track);
    const auto lap = std::ranges::find_if(laps, [&](const Lap& each) { return each.Driver->Id == driver; });
    if (lap == laps.end()) return Json();
    // The recording takes the driver's time, by being a little slower or quicker everywhere.
    const vexa::GhostDTO& recorded = _recorded.at(track)[lap->Recording];
    vexa::Data3D path = vexa::GhostData::Parse(recorded.GhostData).Unpack();
    const float stretch = static_cast<float>(lap->Seconds) / recorded.Time;
    for (vexa::DataPoint& point : path.Points) point.TimeStamp *= stretch;
    Json ghost = Record(*lap, track);
    ghost.Set(vexa::GhostWords::Lap, vexa::GhostData::Pack(path).Text());
    return ghost;
}

// Counts the players in this pool who are faster than this player. Only a few count from each `home`, the address of a
// faster player: otherwise anybody could register many players to push others down. Players whose home is unknown (''),
// or the same as this player's (`own`), all count.
int HotLapEvents::CountPlayersAhead(const std::string& player, const std::string& pool) {
    const auto ahead = _database.Run(
        "SELECT ifnull(sum(CASE WHEN home IN ('', own) THEN count ELSE min(count, ?) END), 0) FROM ("
        "SELECT faster.home, me.home AS own, count(*) AS count "
        "FROM ghosts me JOIN ghosts faster ON faster.pool = me.pool AND faster.time < me.time "
        "WHERE me.pool = ? AND me.player = ? AND faster.player NOT IN (SELECT player FROM unranked) "
        "GROUP BY faster.home)",
        {Caller::MostCounted, pool, player});
    return NumberIn<int>(ahead[0][0]);
}

std::optional<vexa::PlayerMailboxMessageDTO> HotLapEvents::LetterAbout(const std::string& pool,
                                                                       const std::string& player, int trophies) {
    const auto event = EventOf(pool);  // missing when the game has got other tracks since
    const auto own = _database.Run("SELECT time FROM ghosts WHERE pool = ? AND player = ?", {pool, player});
    if (!event || own.empty()) return std::nullopt;
    const double time = NumberIn<double>(own[0][0]);
    const std::vector<Lap> madeUp = Drivers(*event, trophies, event->End());
    const auto madeUpAhead = std::ranges::count_if(madeUp, [&](const Lap& lap) { return lap.Seconds < time; });
    const auto players = _database.Run(
        "SELECT count(*) FROM ghosts WHERE pool = ? AND (player = ? OR player NOT IN (SELECT player FROM unranked))",
        {pool, player});
    const vexa::EventDataDTO data = Describe(*event);
    vexa::PlayerMailboxMessageDTO letter;
    letter.MessageId = "place-" + event->Id();
    letter.Type = vexa::MailboxMessageType::EVENTREWARDMESSAGE;
    letter.Header = data.Name;
    letter.TimeStamp = event->End();
    letter.EventPlacement = {
        .UniqueId = event->Id(),
        .EventId = event->Id(),
        .EventName = data.Name,
        .Placement = static_cast<int>(madeUpAhead) + CountPlayersAhead(player, pool) + 1,
        .PoolSize = NumberIn<int>(players[0][0]) + static_cast<int>(madeUp.size()),
        .VipEvent = event->IsVip,
    };
    return letter;
}

void HotLapEvents::TellPlaces(const std::string& player, std::int64_t now) {
    const auto ended =
        _database.Run("SELECT event, pool, trophies FROM entries WHERE player = ? AND told = 0 AND ends + ? <= ?",
                      {player, Limits::HotLapOnItsWay, now});
    for (const auto& row : ended) {
        const std::string &event = row[0], &pool = row[1];
        const auto letter = LetterAbout(pool, player, NumberIn<int>(row[2]));
        _database.Transaction([&] {
            _database.Run("UPDATE entries SET told = 1 WHERE player = ? AND event = ?", {player, event});
            if (letter) _mail.Put(player, *letter);
        });
    }
}

void HotLapEvents::ForgetOldDays() {
    // Only days on which somebody joined an event are counted. A limit by age would delete too much when the clock runs
    // ahead.
    constexpr int daysKept = 10;
    constexpr int mostAtOnce = 500;  // players
    const auto old = _database.Run("SELECT DISTINCT ends FROM entries ORDER BY ends DESC LIMIT 1 OFFSET ?", {daysKept});
    if (old.empty()) return;
    const auto end = NumberIn<std::int64_t>(old[0][0]);
    // Before the old events are deleted, their players get their places by mail. TellPlaces gets the moment at
    // which only the old events are final, instead of the present time. So it leaves later events alone.
    const std::int64_t whenFinal = end + Limits::HotLapOnItsWay;
    for (const auto& row :
         _database.Run("SELECT DISTINCT player FROM entries WHERE told = 0 AND ends <= ? LIMIT ?", {end, mostAtOnce}))
        TellPlaces(row[0], whenFinal);
    _database.Transaction([&] {
        _database.Run("DELETE FROM entries WHERE told = 1 AND ends <= ?", {end});
        // Only the pools of events have an '@' in their names.
        _database.Run(
            "DELETE FROM ghosts WHERE pool IN (SELECT DISTINCT pool FROM ghosts WHERE pool LIKE '%@%' EXCEPT "
            "SELECT pool FROM entries)");
    });
}

}  // namespace server
