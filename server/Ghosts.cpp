#include "server/Ghosts.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/base/Files.h"
#include "protocol/GhostData.h"
#include "protocol/GhostWords.h"
#include "protocol/RecordWords.h"
#include "server/Caller.h"

namespace server {

using engine::Files;
using vexa::GhostWords, vexa::RecordWords;

static constexpr double Slowest = 180;                               // seconds
static constexpr std::size_t LongestLap = 256 << 10;                 // bytes
static constexpr std::size_t LongestDriver = 2 << 10;                // bytes
static constexpr std::ptrdiff_t ShownAtTop = 100, ShownAround = 10;  // places on a board sent with their drivers

// A pool is a board of laps: that of an event, or a track's own.
Ghosts::Ghosts(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS ghosts (pool TEXT NOT NULL, player TEXT NOT NULL, time REAL, driver TEXT, "
        "lap TEXT, PRIMARY KEY (pool, player))");
    // The address that the lap came from, as Caller::Home gives it.
    _database.AddColumn("ghosts", "home", "TEXT NOT NULL DEFAULT ''");
    // With this index, laps are counted without reading them.
    _database.Run("CREATE INDEX IF NOT EXISTS ghosts_by_time ON ghosts (pool, time, player, home)");
    _database.Transaction([this] {
        // Old files may hold drivers and laps of any length. One such driver would make the whole board unreadable.
        constexpr std::int64_t ShortestLap = 500;  // bytes; a lap round any track has more
        _database.Run("DELETE FROM ghosts WHERE length(driver) > ? OR length(lap) NOT BETWEEN ? AND ?",
                      {std::int64_t{LongestDriver}, ShortestLap, std::int64_t{LongestLap}});
        DropRefused();
        for (const std::string& file : Files::List("ghosts")) {
            const Json ghosts = Files::ReadJson(Files::Content() / (file + ".json"));
            for (const Json& ghost : ghosts.Items())
                Write(std::filesystem::path(file).filename().string(), ghost[GhostWords::Id].AsString(), ghost);
        }
    });
}

void Ghosts::Write(const std::string& pool, const std::string& player, Json ghost) {
    const std::string lap = ghost[GhostWords::Lap].AsString();
    const std::string time = std::to_string(ghost[GhostWords::Time].AsNumber());
    ghost.Remove(GhostWords::Lap);
    ghost.Set(GhostWords::Id, player);
    _database.Run("INSERT OR REPLACE INTO ghosts (pool, player, time, driver, lap, home) VALUES (?, ?, ?, ?, ?, ?)",
                  {pool, player, time, ghost.Text(), lap, Caller::Home()});
}

// True for a lap as the game records it: the car's place ten times a second, to the step of its physics. In a copied
// lap that somebody has made quicker, the points follow each other sooner.
static bool IsAsRecorded(const std::vector<vexa::DataPoint>& points) {
    constexpr float interval = 0.1f, rounding = 0.002f;  // seconds
    const auto isOff = [](const vexa::DataPoint& one, const vexa::DataPoint& next) {
        return !(std::abs(next.TimeStamp - one.TimeStamp - interval) < rounding);
    };
    return std::ranges::adjacent_find(points, isOff) == points.end();
}

std::optional<double> Ghosts::TimeOf(const std::string& track, const std::string& lap, double told) const {
    try {
        const auto points = vexa::GhostData::Parse(lap).Unpack().Points;
        if (!IsAsRecorded(points) || !_roads.CanBeLap(track, points, told)) return std::nullopt;
        return _roads.TimeOf(track, points, told);
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

// True for a copy of another's lap, also when it was made quicker: no driver keeps to another's line within a hand's
// breadth.
static bool IsSameWay(const std::vector<vexa::DataPoint>& lap, const std::vector<engine::Vector3>& other) {
    constexpr float breadth = 0.05f;  // metres
    const auto isBetween = [](engine::Vector3 place, engine::Vector3 from, engine::Vector3 to) {
        const engine::Vector3 step = to - from, offset = place - from;
        const float part = std::clamp(Dot(offset, step) / std::max(Dot(step, step), 1e-6f), 0.0f, 1.0f);
        return Length(offset - step * part) < breadth;
    };
    std::size_t at = 0, strays = 0;  // a place in the other lap; points of this lap that aren't on its line
    for (const vexa::DataPoint& point : lap) {
        // Searched from the last match on, since the next one lies near it.
        std::size_t untried = other.size();
        while (untried > 0 && !isBetween(point.Position(), other[at], other[std::min(at + 1, other.size() - 1)])) {
            at = (at + 1) % other.size();
            --untried;
        }
        const bool hasStrayed = untried == 0;
        if (hasStrayed && ++strays > lap.size() / 10) return false;
    }
    return true;
}

std::shared_ptr<const Ghosts::Way> Ghosts::WayOf(const std::string& pool, const std::string& player,
                                                 const std::string& time) {
    constexpr std::size_t MostPoints = 2'000'000;               // in 24 MB
    const std::string name = pool + " " + player + " " + time;  // a quicker lap of the player gets another name
    {
        const std::lock_guard lock(_reading);
        if (const auto known = _ways.find(name); known != _ways.end()) return known->second;
    }
    // Unpacked without the lock: that takes long, and other threads have laps to compare, too.
    Way way;
    for (const auto& row : _database.Run("SELECT lap FROM ghosts WHERE pool = ? AND player = ?", {pool, player}))
        for (const vexa::DataPoint& point : vexa::GhostData::Parse(row[0]).Unpack().Points)
            way.push_back(point.Position());
    const auto read = std::make_shared<const Way>(std::move(way));
    const std::lock_guard lock(_reading);
    if (_points + read->size() > MostPoints) {
        _ways.clear();
        _points = 0;
    }
    _points += read->size();
    return _ways[name] = read;
}

bool Ghosts::IsCopied(const std::string& player, const std::string& pool, const std::string& track,
                      const std::vector<vexa::DataPoint>& lap, double time) {
    // The next slower laps, on the event's board and on the track's own: a copy that was made quicker has its original
    // behind it.
    const auto slower = _database.Run(
        "SELECT pool, player, time FROM ghosts WHERE pool IN (?, ?) AND player != ? AND time > CAST(? AS REAL) "
        "ORDER BY time LIMIT ?",
        {pool, track, player, std::to_string(time), int{ShownAtTop}});
    return std::ranges::any_of(
        slower, [&](const Database::Row& row) { return IsSameWay(lap, *WayOf(row[0], row[1], row[2])); });
}

// Drops laps that earlier versions took, but this one would refuse.
void Ghosts::DropRefused() {
    constexpr int version = 3;  // raised when laps are checked more closely
    if (NumberIn<int>(_database.Run("PRAGMA user_version")[0][0]) >= version) return;
    for (const auto& row : _database.Run("SELECT pool, player, time FROM ghosts")) {
        const auto lap = _database.Run("SELECT lap FROM ghosts WHERE pool = ? AND player = ?", {row[0], row[1]});
        const std::string track = row[0].substr(0, row[0].find('@'));  // a pool is called "track" or "track@event"
        if (!TimeOf(track, lap[0][0], NumberIn<double>(row[2])))
            _database.Run("DELETE FROM ghosts WHERE pool = ? AND player = ?", {row[0], row[1]});
    }
    _database.Run("PRAGMA user_version = " + std::to_string(version));
}

// The part of a sent ghost that is kept beside the lap. Of the player's record that is his profile and his cars: the
// rest is nobody's business.
static vexa::GhostDTO OnlyKept(const vexa::GhostDTO& sent, const std::string& player) {
    vexa::GhostDTO kept;
    kept.EventGhostData = sent.EventGhostData;
    kept.ContentVersion = sent.ContentVersion;
    vexa::PlayerDTO& driver = kept.Player.emplace();
    driver.Id = player;
    driver.Profile = sent.Player->Profile;
    driver.Setups = sent.Player->Setups;
    return kept;
}

bool Ghosts::Keep(const std::string& player, const Json& shown, const vexa::GhostDTO& sent, const std::string& track) {
    const auto told = static_cast<double>(sent.Time);
    if (!sent.EventGhostData || !sent.Player || !_roads.Has(track)) return false;
    const std::string& pool = sent.EventGhostData->PoolId;
    if (!(told < Slowest) || sent.GhostData.size() > LongestLap) return false;
    const auto time = TimeOf(track, sent.GhostData, told);
    if (!time) return false;
    // A lap that isn't quicker than the player's kept one changes nothing. It may be the kept one itself, sent again
    // because the answer got lost. So it isn't compared with others' laps: somebody may have copied it since.
    const auto known = _database.Run("SELECT time FROM ghosts WHERE pool = ? AND player = ?", {pool, player});
    constexpr double Rounding = 1e-5;  // of a stored time
    if (!known.empty() && *time > NumberIn<double>(known[0][0]) - Rounding) return true;
    const vexa::Data3D path = vexa::GhostData::Parse(sent.GhostData).Unpack();
    if (IsCopied(player, pool, track, path.Points, *time)) return false;
    vexa::GhostDTO kept = OnlyKept(sent, player);
    kept.TrackId = track;
    kept.Time = static_cast<float>(*time);
    kept.GhostData = vexa::GhostData::Pack(path).Text();  // packed anew, so that it holds nothing else
    Json ghost = engine::ToJson(kept, engine::JsonStyle::Wire);
    if (ghost[GhostWords::Driver].Text().size() + ghost[GhostWords::Event].Text().size() > LongestDriver) return false;
    // Name and team are those that the server shows of the player, whatever his game has sent.
    Json record = ghost[GhostWords::Driver];
    for (const RecordWords::Word part : {RecordWords::Profile, RecordWords::Team}) record.Set(part, shown[part]);
    ghost.Set(GhostWords::Driver, std::move(record));
    _database.Transaction([&] {
        // Read again, since the player may have sent another lap meanwhile.
        const auto before = _database.Run("SELECT time FROM ghosts WHERE pool = ? AND player = ?", {pool, player});
        if (before.empty() || *time <= NumberIn<double>(before[0][0])) Write(pool, player, std::move(ghost));
    });
    return true;
}

// Laps that a player sees: those of ranked players, and always his own.
static const std::string IsShown = "(player = ? OR player NOT IN (SELECT player FROM unranked))";

Json::List Ghosts::Leaderboard(const std::string& pool, const std::string& player) {
    Json::List ghosts;
    for (const auto& row :
         _database.Run("SELECT player, time FROM ghosts WHERE pool = ? AND " + IsShown + " ORDER BY time, player",
                       {pool, player}))
        ghosts.push_back(Json::Object({{GhostWords::Id, row[0]}, {GhostWords::Time, NumberIn<double>(row[1])}}));
    const auto show = [&](std::int64_t from, std::int64_t count) {
        const auto drivers = _database.Run(
            "SELECT driver FROM ghosts WHERE pool = ? AND " + IsShown + " ORDER BY time, player LIMIT ? OFFSET ?",
            {pool, player, count, from});
        // The board may have grown since the first query.
        for (std::size_t i = 0, at = static_cast<std::size_t>(from); i < drivers.size() && at < ghosts.size();
             ++i, ++at)
            ghosts[at] = engine::ParseJson(drivers[i][0]).Value;
    };
    const auto own =
        std::ranges::find(ghosts, player, [](const Json& ghost) { return ghost[GhostWords::Id].AsString(); });
    const std::int64_t place = own - ghosts.begin();
    if (own != ghosts.end() && place >= ShownAtTop) show(place - ShownAround, 2 * ShownAround + 1);
    show(0, ShownAtTop);
    return ghosts;
}

Json::List Ghosts::WithIds(const std::string& pool, const Json& ids) {
    Json::List ghosts;
    for (const Json& id : ids.Items()) {
        const auto found =
            _database.Run("SELECT driver, lap FROM ghosts WHERE pool = ? AND player = ?", {pool, id.AsString()});
        if (found.empty()) continue;
        Json ghost = engine::ParseJson(found[0][0]).Value;
        ghost.Set(GhostWords::Lap, found[0][1]);
        ghosts.push_back(std::move(ghost));
    }
    return ghosts;
}

}  // namespace server
