#include "server/accounts/Achievements.h"

#include <algorithm>
#include <cmath>

#include "protocol/RecordWords.h"
#include "server/Players.h"

namespace server {

using vexa::RecordWords;

static constexpr std::size_t LongestId = 64;
static constexpr int MostKept = 200;  // achievements of one player; the game has far fewer
static constexpr int MostShown = 50;  // scores on the board, beside the player's own

Achievements::Achievements(Database& database) : _database(database), _cards(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS achievements (player TEXT NOT NULL, id TEXT NOT NULL, percent INTEGER NOT NULL, "
        "PRIMARY KEY (player, id))");
    _database.Run("CREATE TABLE IF NOT EXISTS trophy_scores (player TEXT PRIMARY KEY, score INTEGER NOT NULL)");
    _database.Run("CREATE INDEX IF NOT EXISTS trophy_scores_by_score ON trophy_scores (score)");
    // An earlier version kept any score that a game sent. Now a score is lowered to what the player can have before
    // ReportScore gets it.
    _database.Transaction([this] {
        _database.Run(
            "DELETE FROM trophy_scores WHERE score > max(?, ifnull((SELECT trophies FROM players WHERE id = player), "
            "0))",
            {Players::MostBrought});
    });
}

std::vector<vexa::AchievementDTO> Achievements::Of(const std::string& player) {
    std::vector<vexa::AchievementDTO> all;
    for (const auto& row : _database.Run("SELECT id, percent FROM achievements WHERE player = ?", {player}))
        all.push_back({row[0], NumberIn<double>(row[1])});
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

bool Achievements::ReportScore(const std::string& player, std::int64_t score) {
    if (score < 0) return false;
    return _database.Transaction([&] {
        _database.Run(
            "INSERT INTO trophy_scores (player, score) VALUES (?, ?) ON CONFLICT (player) DO UPDATE "
            "SET score = max(score, excluded.score)",
            {player, score});
        return true;
    });
}

std::vector<vexa::TrophyScoreDTO> Achievements::Board(const People& people, const std::string& player,
                                                      std::int64_t now) {
    std::vector<vexa::TrophyScoreDTO> board;
    for (const Person& person : people.All())
        if (const int trophies = person.TrophiesAt(now))
            board.push_back({.Score = trophies,
                             .PlayerId = person.Id,
                             .Name = person.Name,
                             .Avatar = person.Avatar,
                             .CountryCode = person.CountryCode});
    // Adds the scores for which that SQL clause holds; `value` is for its question mark.
    const auto add = [&](const char* which, const Database::Value& value) {
        const std::string sql = "SELECT player, score FROM trophy_scores ";
        for (const auto& row : _database.Run(sql + which, {value})) {
            const engine::Json card = _cards.Of(row[0]);
            if (card.IsNull()) continue;
            const engine::Json& profile = card[RecordWords::Profile];
            board.push_back({.Score = NumberIn<int>(row[1]),
                             .PlayerId = row[0],
                             .Name = profile[RecordWords::Name].AsString(),
                             .Avatar = profile[RecordWords::Avatar].AsString(),
                             .CountryCode = profile[RecordWords::Country].AsString()});
        }
    };
    add("WHERE player NOT IN (SELECT player FROM unranked) ORDER BY score DESC LIMIT ?", MostShown);
    std::ranges::stable_sort(board, std::greater(), &vexa::TrophyScoreDTO::Score);
    board.resize(std::min<std::size_t>(board.size(), MostShown));
    std::vector<People::Face> faces;
    for (std::size_t i = 0; i < board.size(); ++i) {
        board[i].Place = static_cast<int>(i) + 1;
        faces.push_back({&board[i].Avatar, People::IsMadeUp(board[i].PlayerId)});
    }
    people.TellApart(faces);  // gives made-up people other faces where neighbours look alike
    if (std::ranges::find(board, player, &vexa::TrophyScoreDTO::PlayerId) != board.end()) return board;
    // The player's own score follows: it is lower than these, or he is unranked.
    add("WHERE player = ?", player);
    if (board.empty() || board.back().PlayerId != player) return board;
    vexa::TrophyScoreDTO& own = board.back();
    const auto better = _database.Run(
        "SELECT count(*) FROM trophy_scores WHERE score > ? AND player NOT IN (SELECT player FROM unranked)",
        {own.Score});
    own.Place = 1 + NumberIn<int>(better[0][0]) +
                static_cast<int>(std::ranges::count_if(
                    people.All(), [&](const Person& person) { return person.TrophiesAt(now) > own.Score; }));
    return board;
}

}  // namespace server
