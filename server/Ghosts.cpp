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

// A ghost is a lap that others race against: its time, its driver, and the recording. The laps on one board are a pool.
// Each track has a board that is always open, and the name of its pool is the track's id, such as "forest_1". The pool
// of an event has a name like "forest_1@hot-lap-20000". Each pool keeps the best lap of each player.

static constexpr double Slowest = 180;                 // seconds
static constexpr std::size_t LongestLap = 256 << 10;   // bytes of a recording
static constexpr std::size_t LongestDriver = 2 << 10;  // bytes that a game may send about the driver and the event
// A board is sent with the drivers of its `ShownAtTop` quickest laps, and with those of the `ShownAround` laps before
// and after the player's own lap.
static constexpr std::ptrdiff_t ShownAtTop = 100, ShownAround = 10;

Ghosts::Ghosts(Database& database) : _database(database) {
    // `lap` is the recording, and `driver` is all the rest of the ghost, as text.
    _database.Run(
        "CREATE TABLE IF NOT EXISTS ghosts (pool TEXT NOT NULL, player TEXT NOT NULL, time REAL, driver TEXT, "
        "lap TEXT, PRIMARY KEY (pool, player))");
    // The address that the lap came from, as Caller::AddressHash gives it. HotLapEvents reads it: of the laps that are
    // quicker than a player's own, only a few from each address push him down.
    _database.AddColumn("ghosts", "home", "TEXT NOT NULL DEFAULT ''");
    // With this index, laps are counted without reading them.
    _database.Run("CREATE INDEX IF NOT EXISTS ghosts_by_time ON ghosts (pool, time, player, home)");
    _database.Transaction([this] {
        // Earlier versions have kept texts of any length in the columns `driver` and `lap`. A single long text in
        // `driver` makes the whole board unreadable.
        constexpr std::int64_t ShortestLap = 500;                      // bytes; a lap round any track has more
        constexpr std::int64_t LongestDriverText = 2 * LongestDriver;  // with room for what this server adds
        _database.Run("DELETE FROM ghosts WHERE length(driver) > ? OR length(lap) NOT BETWEEN ? AND ?",
                      {LongestDriverText, ShortestLap, std::int64_t{LongestLap}});
        DropRefused();
        // The laps that come with the game.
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
                  {pool, player, time, ghost.Text(), lap, Caller::AddressHash()});
}

// True for a lap as the game records it: the car's place ten times a second. In a copied lap that somebody has made
// quicker, the points follow each other sooner.
static bool IsAsRecorded(const std::vector<vexa::DataPoint>& points) {
    constexpr float interval = 0.1f, rounding = 0.002f;  // seconds
    for (std::size_t i = 1; i < points.size(); ++i) {
        const float passed = points[i].TimeStamp - points[i - 1].TimeStamp;
        const bool isOnTime = std::abs(passed - interval) < rounding;
        if (!isOnTime) return false;
    }
    return true;
}

// `told` is the lap's time as the player's game has sent it.
std::optional<double> Ghosts::TimeOf(const std::string& track, const std::string& lap, double told) const {
    try {
        const auto points = vexa::GhostData::Parse(lap).Unpack().Points;
        if (!IsAsRecorded(points) || !_roads.CanBeLap(track, points, told)) return std::nullopt;
        return _roads.TimeOf(track, points, told);
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

// True when `place` lies on the straight line between `from` and `to`.
static bool IsBetween(engine::Vector3 place, engine::Vector3 from, engine::Vector3 to) {
    constexpr float Breadth = 0.05f;  // metres
    const engine::Vector3 step = to - from, offset = place - from;
    const float part = std::clamp(Dot(offset, step) / std::max(Dot(step, step), 1e-6f), 0.0f, 1.0f);
    return Length(offset - step * part) < Breadth;
}

// Finds the two neighbouring points of `way` between which `place` lies, and returns the index of the earlier one.
// Returns nothing when `place` lies beside the way. The search begins at the index `first` and goes once round.
static std::optional<std::size_t> FindOnWay(const std::vector<engine::Vector3>& way, engine::Vector3 place,
                                            std::size_t first) {
    for (std::size_t tried = 0; tried < way.size(); ++tried) {
        const std::size_t at = (first + tried) % way.size(), next = std::min(at + 1, way.size() - 1);
        if (IsBetween(place, way[at], way[next])) return at;
    }
    return std::nullopt;
}

// True for a copy of another's lap, also when it was made quicker. No driver keeps to another's line so closely.
static bool IsSameWay(const std::vector<vexa::DataPoint>& lap, const std::vector<engine::Vector3>& other) {
    const std::size_t mostBeside = lap.size() / 10;  // points of a copy that may lie beside the other lap
    std::size_t last = 0, beside = 0;
    for (const vexa::DataPoint& point : lap) {
        // Both laps go the same way round, so the search begins where the point before was found.
        if (const auto found = FindOnWay(other, point.Position(), last))
            last = *found;
        else
            ++beside;
        if (beside > mostBeside) return false;
    }
    return true;
}

std::shared_ptr<const Ghosts::Way> Ghosts::WayOf(const std::string& pool, const std::string& player,
                                                 const std::string& time) {
    constexpr std::size_t MostPoints = 2'000'000;               // kept in memory: 24 MB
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
    // A copy that was made quicker has its original behind it, on the event's board or on the track's own. So it is
    // compared with the next slower laps on both.
    constexpr int MostCompared = 100;
    const auto slower = _database.Run(
        "SELECT pool, player, time FROM ghosts WHERE pool IN (?, ?) AND player != ? AND time > CAST(? AS REAL) "
        "ORDER BY time LIMIT ?",
        {pool, track, player, std::to_string(time), MostCompared});
    return std::ranges::any_of(
        slower, [&](const Database::Row& row) { return IsSameWay(lap, *WayOf(row[0], row[1], row[2])); });
}

// Drops laps that earlier versions took, but this one would refuse.
void Ghosts::DropRefused() {
    // Raised when laps are checked more closely. The database keeps the version by which its laps were last checked.
    constexpr int version = 3;
    if (NumberIn<int>(_database.Run("PRAGMA user_version")[0][0]) >= version) return;
    for (const auto& row : _database.Run("SELECT pool, player, time FROM ghosts")) {
        const auto lap = _database.Run("SELECT lap FROM ghosts WHERE pool = ? AND player = ?", {row[0], row[1]});
        const std::string track = row[0].substr(0, row[0].find('@'));
        if (!TimeOf(track, lap[0][0], NumberIn<double>(row[2])))
            _database.Run("DELETE FROM ghosts WHERE pool = ? AND player = ?", {row[0], row[1]});
    }
    _database.Run("PRAGMA user_version = " + std::to_string(version));
}

std::optional<double> Ghosts::BestOf(const std::string& player, const std::string& pool) const {
    const auto kept = _database.Run("SELECT time FROM ghosts WHERE pool = ? AND player = ?", {pool, player});
    return kept.empty() ? std::nullopt : std::optional(NumberIn<double>(kept[0][0]));
}

// The part of a sent ghost that is kept beside the lap. The player's record in it is cut down to his profile and his
// cars, since the rest is nobody else's business.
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

// `sent` is the lap as the player's game has sent it. `shown` is what the server itself shows of the player.
bool Ghosts::Keep(const std::string& player, const Json& shown, const vexa::GhostDTO& sent, const std::string& track) {
    const auto told = static_cast<double>(sent.Time);
    if (!sent.EventGhostData || !sent.Player || !_roads.Has(track)) return false;
    if (!(told < Slowest) || sent.GhostData.size() > LongestLap) return false;
    const auto time = TimeOf(track, sent.GhostData, told);
    if (!time) return false;

    // A lap that isn't quicker than the player's kept one changes nothing. It may be the kept one itself, sent again
    // because the answer got lost. So it isn't compared with others' laps: somebody may have copied it since.
    constexpr double Rounding = 1e-5;  // of a stored time
    const std::string& pool = sent.EventGhostData->PoolId;
    const auto best = BestOf(player, pool);
    if (best && *time > *best - Rounding) return true;
    const vexa::Data3D path = vexa::GhostData::Parse(sent.GhostData).Unpack();
    if (IsCopied(player, pool, track, path.Points, *time)) return false;

    vexa::GhostDTO kept = OnlyKept(sent, player);
    kept.TrackId = track;
    kept.Time = static_cast<float>(*time);
    kept.GhostData = vexa::GhostData::Pack(path).Text();  // packed anew, so that it holds nothing else
    Json ghost = engine::ToJson(kept, engine::JsonStyle::Wire);
    if (ghost[GhostWords::Driver].Text().size() + ghost[GhostWords::Event].Text().size() > LongestDriver) return false;
    // The name and the team are those in `shown`, whatever the player's game has sent.
    Json driver = ghost[GhostWords::Driver];
    for (const RecordWords::Word part : {RecordWords::Profile, RecordWords::Team}) driver.Set(part, shown[part]);
    ghost.Set(GhostWords::Driver, std::move(driver));
    _database.Transaction([&] {
        // Read again, since the player may have sent another lap meanwhile.
        const auto bestNow = BestOf(player, pool);
        if (!bestNow || *time <= *bestNow) Write(pool, player, std::move(ghost));
    });
    return true;
}

// Laps that a player sees: always his own, and those of all others who aren't in the table of UnrankedPlayers.
static const std::string IsShown = "(player = ? OR player NOT IN (SELECT player FROM unranked))";

Json::List Ghosts::Leaderboard(const std::string& pool, const std::string& player) {
    Json::List ghosts;
    for (const auto& row :
         _database.Run("SELECT player, time FROM ghosts WHERE pool = ? AND " + IsShown + " ORDER BY time, player",
                       {pool, player}))
        ghosts.push_back(Json::Object({{GhostWords::Id, row[0]}, {GhostWords::Time, NumberIn<double>(row[1])}}));
    // Replaces `count` entries of the list, from the index `first` on, by the whole ghosts without their recordings.
    const auto addDrivers = [&](std::int64_t first, std::int64_t count) {
        const auto drivers = _database.Run(
            "SELECT driver FROM ghosts WHERE pool = ? AND " + IsShown + " ORDER BY time, player LIMIT ? OFFSET ?",
            {pool, player, count, first});
        for (std::size_t i = 0; i < drivers.size(); ++i) {
            const std::size_t place = static_cast<std::size_t>(first) + i;
            if (place >= ghosts.size()) break;  // the board has grown since the first query
            ghosts[place] = engine::ParseJson(drivers[i][0]).Value;
        }
    };
    const auto own =
        std::ranges::find(ghosts, player, [](const Json& ghost) { return ghost[GhostWords::Id].AsString(); });
    const std::int64_t ownPlace = own - ghosts.begin();
    const bool seesOthersFarDown = own != ghosts.end() && ownPlace + ShownAround >= ShownAtTop;
    if (seesOthersFarDown) addDrivers(ownPlace - ShownAround, 2 * ShownAround + 1);
    addDrivers(0, ShownAtTop);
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
