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

// Made-up people begin to drive an event so many seconds before its day: its pool isn't empty at midnight.
static constexpr std::int64_t EarlyBirds = 43200;
static constexpr double PartInEvents = 0.07;  // share of the made-up people that drives in each event

static constexpr double BestForm = 0.3;  // what the best day adds to a person's skill, which goes from 0 to 1

// How much slower than the mean recorded lap people are, as shares of its time. Their weakness goes from 0 to 1.
static constexpr double BestPart = -0.075;      // without weakness
static constexpr double SlowestPart = 0.086;    // with a weakness of 1
static constexpr double BeforePractice = 0.03;  // added at first, and lost by practice during the event
// The few very good drivers lie further apart.
static constexpr double Ace = 0.25;       // weakness below which a driver is very good
static constexpr double AcesPart = 0.15;  // share of the time that is gained for each 1 of weakness below `Ace`

static constexpr double Upgraded = 0.26;        // share of a lap that all upgrades win
static constexpr double MostlyUpgraded = 4000;  // trophies at which upgrades win two thirds of that share

// Regulars are made-up people on a track's own board, which is there every day.
static constexpr double RegularsPart = 0.02;      // share of the made-up people that are regulars of a track
static constexpr double RegularsStep = 0.015;     // share of the best recorded lap between two regulars
static constexpr double QuickestRegular = 0.76;   // share of the best recorded lap: nobody could be quicker
static constexpr std::size_t FewestRegulars = 3;  // on a board, however slow the players are

HotLapEvents::HotLapEvents(Database& database, const People& people, Mail& mail)
    : _database(database), _people(people), _mail(mail) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS entries (player TEXT NOT NULL, event TEXT NOT NULL, pool TEXT NOT NULL, ends "
        "INTEGER NOT NULL, told INTEGER DEFAULT 0, PRIMARY KEY (player, event))");
    _database.AddColumn("entries", "trophies", "INTEGER NOT NULL DEFAULT 0");
    _database.Run("CREATE TABLE IF NOT EXISTS regulars (track TEXT PRIMARY KEY, day INTEGER, there INTEGER)");
    _database.Transaction([this] {
        // An event that ended too early, since a clock ran ahead, goes on. The mail takes only one letter about it.
        _database.Run("UPDATE entries SET told = 0 WHERE told = 1 AND ends > ?", {Clock::Now()});
    });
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

HotLapEvents::Event HotLapEvents::EventOn(std::int64_t day, bool isVip) const {
    // Neighbours in the list lie in the same landscape, and steps of five mix them. Each track has its turn, as long as
    // five doesn't divide their number. The event for VIP players is seven tracks ahead.
    const std::size_t turn = static_cast<std::size_t>(day) * 5 + (isVip ? 7 : 0);
    return {day, isVip, _tracks[turn % _tracks.size()]};
}

std::vector<HotLapEvents::Event> HotLapEvents::EventsAt(std::int64_t now) const {
    if (_tracks.empty()) return {};
    return {EventOn(now / 86400, false), EventOn(now / 86400, true)};
}

std::optional<HotLapEvents::Event> HotLapEvents::EventOf(const std::string& pool) const {
    const std::size_t at = pool.find('@'), day = pool.rfind('-');  // as in "forest_1@vip-lap-20000"
    if (at == std::string::npos || day == std::string::npos || _tracks.empty()) return std::nullopt;
    const std::int64_t number = std::atoll(pool.c_str() + day + 1);
    if (number < 0 || number > Clock::Now() / 86400) return std::nullopt;
    const Event event = EventOn(number, pool.compare(at + 1, 3, "vip") == 0);
    return event.Pool() == pool ? std::optional(event) : std::nullopt;
}

std::optional<HotLapEvents::Event> HotLapEvents::OpenEvent(const std::string& pool, std::int64_t now) const {
    const auto event = EventOf(pool);
    return event && now >= event->Start() && now < event->End() + Limits::HotLapOnItsWay ? event : std::nullopt;
}

bool HotLapEvents::IsOver(const std::string& pool, std::int64_t now) const {
    const auto event = EventOf(pool);
    return event && now >= event->End() + Limits::HotLapOnItsWay;
}

vexa::EventDataDTO HotLapEvents::Describe(const Event& event) const {
    vexa::EventDataDTO data;
    // The first name is for the VIP players' events, the others take turns.
    data.Name = _names[event.IsVip ? 0 : 1 + static_cast<std::size_t>(event.Day) % (_names.size() - 1)];
    data.TrackId = event.Track;
    data.EndDate = event.End();
    data.EventId = data.UniqueId = event.Id();
    // The league whose colours the event wears.
    data.LeagueId = event.IsVip ? "touring" : event.Track.starts_with("forest") ? "rally" : "street";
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

// The mean, not the best lap: how lucky the best one was differs from track to track.
static double MeanTime(const std::vector<vexa::GhostDTO>& laps) {
    double sum = 0;
    for (const vexa::GhostDTO& lap : laps) sum += static_cast<double>(lap.Time);
    return sum / static_cast<double>(laps.size());
}

// Up to a tenth of a second, so that no two people have the same time.
static double OwnFraction(const Person& person) { return person.Draw("ms") / 10; }

std::vector<HotLapEvents::Lap> HotLapEvents::Drivers(const Event& event, int trophies, std::int64_t now) const {
    std::vector<Lap> laps;
    const std::vector<vexa::GhostDTO>& recorded = _recorded.at(event.Track);
    // Made-up drivers have cars as good as those of a player with so many trophies.
    const double usual = MeanTime(recorded) * (1 - Upgraded * (1 - std::exp(-trophies / MostlyUpgraded)));
    for (const Person& person : _people.All()) {
        if (person.Joined > now || person.Draw(event.Pool()) > PartInEvents) continue;
        const double practice = person.ProgressAt(now, event.Start() - EarlyBirds, event.End());
        if (practice <= 0) continue;
        const double form = BestForm * person.Draw(event.Pool() + "/form");
        const double weakness = std::clamp(1 - person.Skill - form, 0.0, 1.0);
        const double slower = BestPart + (SlowestPart - BestPart) * weakness -
                              AcesPart * std::max(0.0, Ace - weakness) + BeforePractice * (1 - practice);
        const auto recording = static_cast<std::size_t>(person.Draw("style") * static_cast<double>(recorded.size()));
        laps.push_back({&person, usual * (1 + slower) + OwnFraction(person), recording});
    }
    return laps;
}

std::vector<HotLapEvents::Lap> HotLapEvents::Regulars(const std::string& track) const {
    std::vector<Lap> laps;
    const auto recorded = _recorded.find(track);
    if (recorded == _recorded.end() || recorded->second.empty()) return laps;
    double part = 1;  // of the best recorded lap's time
    for (const Person& person : _people.All()) {
        if (person.Draw(track + "/regular") > RegularsPart) continue;
        part -= RegularsStep;
        if (part < QuickestRegular) break;
        const double seconds = static_cast<double>(recorded->second.front().Time) * part;
        laps.push_back({&person, seconds + OwnFraction(person), laps.size() % recorded->second.size()});
    }
    return laps;
}

std::size_t HotLapEvents::CountRegularsPassed(const std::string& track, const std::vector<Lap>& regulars) const {
    const auto best = _database.Run(
        "SELECT min(time) FROM ghosts WHERE pool = ? AND player NOT IN (SELECT player FROM unranked) "
        "HAVING count(*) > 0",
        {track});
    if (best.empty()) return 0;
    const double seconds = NumberIn<double>(best[0][0]);
    return static_cast<std::size_t>(
        std::ranges::count_if(regulars, [&](const Lap& lap) { return lap.Seconds > seconds; }));
}

std::size_t HotLapEvents::CountRegularsOfToday(const std::string& track, const std::vector<Lap>& regulars,
                                               std::int64_t now) const {
    const auto kept = _database.Run("SELECT there FROM regulars WHERE track = ? AND day = ?", {track, now / 86400});
    // One more than the players have passed, so that they find somebody ahead.
    const std::size_t there = kept.empty() ? std::max(FewestRegulars, CountRegularsPassed(track, regulars) + 1)
                                           : NumberIn<std::size_t>(kept[0][0]);
    return std::min(there, regulars.size());
}

void HotLapEvents::KeepRegularsOfToday(const std::string& track, std::int64_t now) {
    const std::vector<Lap> regulars = Regulars(track);
    if (regulars.empty()) return;
    const auto there = static_cast<std::int64_t>(CountRegularsOfToday(track, regulars, now));
    _database.Transaction([&] {
        _database.Run(
            "INSERT INTO regulars (track, day, there) VALUES (?, ?, ?) ON CONFLICT (track) DO UPDATE SET "
            "day = excluded.day, there = excluded.there WHERE day <> excluded.day",
            {track, now / 86400, there});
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
    const std::string& track = pool;  // a track's own pool bears its name
    const std::vector<Lap> regulars = Regulars(track);
    const std::size_t there = CountRegularsOfToday(track, regulars, now);
    for (std::size_t i = 0; i < there; ++i) laps.push_back(Record(regulars[i], track));
    return laps;
}

Json HotLapEvents::LapOf(const std::string& pool, int trophies, const std::string& driver, std::int64_t now) const {
    const auto event = EventOf(pool);
    const std::string& track = event ? event->Track : pool;  // a track's own pool bears its name
    for (const Lap& lap : event ? Drivers(*event, trophies, std::min(now, event->End())) : Regulars(track)) {
        if (lap.Driver->Id != driver) continue;
        // A recorded lap, driven a little slower or quicker everywhere.
        const vexa::GhostDTO& recorded = _recorded.at(track)[lap.Recording];
        vexa::Data3D path = vexa::GhostData::Parse(recorded.GhostData).Unpack();
        const float stretch = static_cast<float>(lap.Seconds) / recorded.Time;
        for (vexa::DataPoint& point : path.Points) point.TimeStamp *= stretch;
        Json ghost = Record(lap, track);
        ghost.Set(vexa::GhostWords::Lap, vexa::GhostData::Pack(path).Text());
        return ghost;
    }
    return Json();
}

void HotLapEvents::ForgetOldDays() {
    // The last days on which somebody raced are kept, whatever the clock says: it may run ahead.
    constexpr int daysKept = 10;
    constexpr int mostAtOnce = 500;  // players
    const auto old = _database.Run("SELECT DISTINCT ends FROM entries ORDER BY ends DESC LIMIT 1 OFFSET ?", {daysKept});
    if (old.empty()) return;
    const auto end = NumberIn<std::int64_t>(old[0][0]);
    // Players who haven't come back since will find their places in their mail.
    for (const auto& row :
         _database.Run("SELECT DISTINCT player FROM entries WHERE told = 0 AND ends <= ? LIMIT ?", {end, mostAtOnce}))
        TellPlaces(row[0], end + Limits::HotLapOnItsWay);
    _database.Transaction([&] {
        _database.Run("DELETE FROM entries WHERE told = 1 AND ends <= ?", {end});
        // Only the pools of events have an '@' in their names.
        _database.Run(
            "DELETE FROM ghosts WHERE pool IN (SELECT DISTINCT pool FROM ghosts WHERE pool LIKE '%@%' EXCEPT "
            "SELECT pool FROM entries)");
    });
}

// Only a few players of each address count, for anybody can make up more. From the player's own address and from this
// machine all count.
int HotLapEvents::CountPlayersAhead(const std::string& player, const std::string& pool) {
    const auto ahead = _database.Run(
        "SELECT ifnull(sum(CASE WHEN home IN ('', own) THEN count ELSE min(count, ?) END), 0) FROM (SELECT g.home, "
        "me.home AS own, count(*) AS count FROM ghosts me JOIN ghosts g ON g.pool = me.pool AND g.time < me.time WHERE "
        "me.pool = ? AND me.player = ? AND g.player NOT IN (SELECT player FROM unranked) GROUP BY g.home)",
        {Caller::MostCounted, pool, player});
    return NumberIn<int>(ahead[0][0]);
}

void HotLapEvents::TellPlaces(const std::string& player, std::int64_t now) {
    const auto ended =
        _database.Run("SELECT event, pool, trophies FROM entries WHERE player = ? AND told = 0 AND ends + ? <= ?",
                      {player, Limits::HotLapOnItsWay, now});
    for (const auto& row : ended) {
        const std::string &id = row[0], &pool = row[1];
        const auto event = EventOf(pool);  // missing when the game has got other tracks since
        const auto own = _database.Run("SELECT time FROM ghosts WHERE pool = ? AND player = ?", {pool, player});
        vexa::PlayerMailboxMessageDTO message;
        if (event && !own.empty()) {
            const double time = NumberIn<double>(own[0][0]);
            const auto laps = Drivers(*event, NumberIn<int>(row[2]), event->End());
            const auto faster = std::ranges::count_if(laps, [&](const Lap& lap) { return lap.Seconds < time; });
            const auto players = _database.Run(
                "SELECT count(*) FROM ghosts WHERE pool = ? AND (player = ? OR player NOT IN (SELECT player FROM "
                "unranked))",
                {pool, player});
            const vexa::EventDataDTO data = Describe(*event);
            message.MessageId = "place-" + id;
            message.Type = vexa::MailboxMessageType::EVENTREWARDMESSAGE;
            message.Header = data.Name;
            message.TimeStamp = event->End();
            message.EventPlacement = {
                .UniqueId = id,
                .EventId = id,
                .EventName = data.Name,
                .Placement = static_cast<int>(faster) + CountPlayersAhead(player, pool) + 1,
                .PoolSize = NumberIn<int>(players[0][0]) + static_cast<int>(laps.size()),
                .VipEvent = event->IsVip,
            };
        }
        _database.Transaction([&] {
            _database.Run("UPDATE entries SET told = 1 WHERE player = ? AND event = ?", {player, id});
            if (message.EventPlacement) _mail.Put(player, message);
        });
    }
}

}  // namespace server
