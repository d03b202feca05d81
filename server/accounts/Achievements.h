#pragma once

#include <string>
#include <vector>

#include "protocol/ServiceRecords.h"
#include "server/Database.h"
#include "server/PlayerCards.h"
#include "server/people/People.h"

namespace server {

// What the device's game service remembers of each of its users: achievements and best scores.
class Achievements {
public:
    explicit Achievements(Database& database);

    std::vector<vexa::AchievementDTO> Of(const std::string& player);
    // Keeps the highest percentage. False when the achievement can't be right, or the player has too many.
    bool Report(const std::string& player, const vexa::AchievementDTO& achievement);
    // Keeps the highest score; the caller has checked that the player can have it. False for a negative one.
    bool ReportScore(const std::string& player, std::int64_t score);
    // The highest scores of players and made-up people. If this player has a score that isn't among them, it follows
    // as the last one.
    std::vector<vexa::TrophyScoreDTO> Board(const People& people, const std::string& player, std::int64_t now);

private:
    using Scores = std::vector<vexa::TrophyScoreDTO>;

    // The highest scores of players and made-up people, with their places.
    Scores Best(const People& people, std::int64_t now);
    // Adds scores of players to the board. `clause` is the end of the SQL query and tells which scores to take. `value`
    // is put in for its question mark.
    void AddPlayers(Scores& board, const char* clause, const Database::Value& value);
    int PlaceOf(int score, const People& people, std::int64_t now);

    Database& _database;
    PlayerCards _cards;
};

}  // namespace server
