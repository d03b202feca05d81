#include "server/Ghosts.h"

#include <filesystem>

#include "engine/base/Files.h"

namespace server {

using engine::Files;

static constexpr double Quickest = 5, Slowest = 180;  // seconds
static constexpr std::size_t LongestLap = 256 * 1024;
static constexpr int MostShown = 100;

Ghosts::Ghosts(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS ghosts (pool TEXT NOT NULL, player TEXT NOT NULL, time REAL, driver TEXT, lap "
        "TEXT, "
        "PRIMARY KEY (pool, player))");
    for (const std::string& file : Files::List("tracks"))
        _pools.insert(std::filesystem::path(file).filename().string());
    _database.Transaction([this] {
        for (const std::string& file : Files::List("ghosts")) {
            const Json ghosts = Files::ReadJson(Files::Content() / (file + ".json"));
            for (const Json& ghost : ghosts.Items())
                Write(std::filesystem::path(file).filename().string(), ghost["_id"].AsString(), ghost);
        }
        return true;
    });
}

void Ghosts::Write(const std::string& pool, const std::string& player, Json ghost) {
    const std::string lap = ghost["GD"].AsString();
    const std::string time = std::to_string(ghost["T"].AsNumber());
    ghost.Remove("GD");
    ghost.Set("_id", player);
    _database.Run("INSERT OR REPLACE INTO ghosts (pool, player, time, driver, lap) VALUES (?, ?, ?, ?, ?)",
                  {pool, player, time, ghost.Text(), lap});
}

bool Ghosts::Keep(const std::string& player, const Json& ghost) {
    const std::string& pool = ghost["ED"]["PID"].AsString();
    const double time = ghost["T"].AsNumber();
    const std::size_t size = ghost["GD"].AsString().size();
    if (!_pools.contains(pool) || !(time > Quickest && time < Slowest) || size == 0 || size > LongestLap) return false;
    Json own = ghost;
    Json driver = ghost["PD"];
    driver.Set("_id", player);
    own.Set("PD", std::move(driver));
    return _database.Transaction([&] {
        const auto before = _database.Run("SELECT time FROM ghosts WHERE pool = ? AND player = ?", {pool, player});
        if (before.empty() || time <= std::stod(before[0][0])) Write(pool, player, std::move(own));
        return true;
    });
}

Json::List Ghosts::Leaderboard(const std::string& pool) {
    Json::List ghosts;
    for (const auto& row :
         _database.Run("SELECT driver FROM ghosts WHERE pool = ? ORDER BY time LIMIT ?", {pool, MostShown}))
        ghosts.push_back(engine::ParseJson(row[0]).Value);
    return ghosts;
}

Json::List Ghosts::WithIds(const std::string& pool, const Json& ids) {
    constexpr std::size_t MostAsked = 10;
    Json::List ghosts;
    for (const Json& id : ids.Items()) {
        if (ghosts.size() == MostAsked) break;
        const auto found =
            _database.Run("SELECT driver, lap FROM ghosts WHERE pool = ? AND player = ?", {pool, id.AsString()});
        if (found.empty()) continue;
        Json ghost = engine::ParseJson(found[0][0]).Value;
        ghost.Set("GD", found[0][1]);
        ghosts.push_back(std::move(ghost));
    }
    return ghosts;
}

}  // namespace server
