#include "server/accounts/Achievements.h"

#include <algorithm>
#include <cmath>

namespace server {

static constexpr std::size_t LongestId = 64;
static constexpr int MostKept = 200;

Achievements::Achievements(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS achievements (player TEXT NOT NULL, id TEXT NOT NULL, percent INTEGER NOT NULL, "
        "PRIMARY KEY (player, id))");
    _database.Run("CREATE TABLE IF NOT EXISTS trophy_scores (player TEXT PRIMARY KEY, score INTEGER NOT NULL)");
}

std::vector<vexa::AchievementDTO> Achievements::Of(const std::string& player) {
    std::vector<vexa::AchievementDTO> all;
    for (const auto& row : _database.Run("SELECT id, percent FROM achievements WHERE player = ?", {player}))
        all.push_back({row[0], std::stod(row[1])});
    return all;
}

bool Achievements::Report(const std::string& player, const vexa::AchievementDTO& achievement) {
    if (achievement.Id.empty() || achievement.Id.size() > LongestId || !std::isfinite(achievement.Percent))
        return false;
    if (Of(player).size() >= MostKept) return false;
    return _database.Transaction([&] {
        _database.Run(
            "INSERT INTO achievements (player, id, percent) VALUES (?, ?, ?) ON CONFLICT (player, id) DO UPDATE "
            "SET percent = max(percent, excluded.percent)",
            {player, achievement.Id, static_cast<int>(std::clamp(achievement.Percent, 0.0, 100.0))});
        return true;
    });
}

void Achievements::ReportScore(const std::string& player, std::int64_t score) {
    _database.Transaction([&] {
        _database.Run(
            "INSERT INTO trophy_scores (player, score) VALUES (?, ?) ON CONFLICT (player) DO UPDATE "
            "SET score = max(score, excluded.score)",
            {player, score});
        return true;
    });
}

}  // namespace server
