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
    // An earlier version kept any score that a game sent. This deletes scores that can't be true: those above the
    // trophies in the player's record. But no score up to MostBrought is deleted, because the player may have brought
    // that many trophies from elsewhere.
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
    const std::vector<vexa::AchievementDTO> kept = Of(player);
    const bool isKnown = std::ranges::count(kept, achievement.Id, &vexa::AchievementDTO::Id) > 0;
    if (!isKnown && kept.size() >= MostKept) return false;
    return _database.Transaction([&] {
        _database.Run(
            "INSERT INTO achievements (player, id, percent) VALUES (?, ?, ?) ON CONFLICT (player, id) DO UPDATE "
            "SET percent = max(percent, excluded.percent)",
            {player, achievement.Id, static_cast<int>(std::clamp(achievement.Percent, 0.0, 100.0))});
        return true;
    });
}

// The caller has checked that the player can have this score.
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
    Scores board = Best(people, now);
    const bool isAmongBest = std::ranges::find(board, player, &vexa::TrophyScoreDTO::PlayerId) != board.end();
    if (isAmongBest) return board;
    AddPlayers(board, "WHERE player = ?", player);  // adds his own score as the last one, if he has any
    const bool hasScore = !board.empty() && board.back().PlayerId == player;
    if (hasScore) board.back().Place = PlaceOf(board.back().Score, people, now);
    return board;
}

Achievements::Scores Achievements::Best(const People& people, std::int64_t now) {
    Scores board;
    // The server makes up people who compete with the players.
    for (const Person& person : people.All())
        if (const int trophies = person.TrophiesAt(now))
            board.push_back({.Score = trophies,
                             .PlayerId = person.Id,
                             .Name = person.Name,
                             .Avatar = person.Avatar,
                             .CountryCode = person.CountryCode});
    // The table "unranked" holds players whose scores nobody else sees.
    AddPlayers(board, "WHERE player NOT IN (SELECT player FROM unranked) ORDER BY score DESC LIMIT ?", MostShown);
    std::ranges::stable_sort(board, std::greater(), &vexa::TrophyScoreDTO::Score);
    board.resize(std::min<std::size_t>(board.size(), MostShown));
    for (std::size_t i = 0; i < board.size(); ++i) board[i].Place = static_cast<int>(i) + 1;
    return board;
}

void Achievements::AddPlayers(Scores& board, const char* clause, const Database::Value& value) {
    const std::string sql = "SELECT player, score FROM trophy_scores ";
    for (const auto& row : _database.Run(sql + clause, {value})) {
        const engine::Json card = _cards.Of(row[0]);  // what others see of the player
        if (card.IsNull()) continue;
        const engine::Json& profile = card[RecordWords::Profile];
        board.push_back({.Score = NumberIn<int>(row[1]),
                         .PlayerId = row[0],
                         .Name = profile[RecordWords::Name].AsString(),
                         .Avatar = profile[RecordWords::Avatar].AsString(),
                         .CountryCode = profile[RecordWords::Country].AsString()});
    }
}

int Achievements::PlaceOf(int score, const People& people, std::int64_t now) {
    const auto betterPlayers = _database.Run(
        "SELECT count(*) FROM trophy_scores WHERE score > ? AND player NOT IN (SELECT player FROM unranked)", {score});
    const auto betterPeople =
        std::ranges::count_if(people.All(), [&](const Person& person) { return person.TrophiesAt(now) > score; });
    return 1 + NumberIn<int>(betterPlayers[0][0]) + static_cast<int>(betterPeople);
}

}  // namespace server
