#pragma once

#include <string>
#include <vector>

// Works out how a race changes trophies: each player is compared with each other player. No player's trophies fall
// below the tier that he has reached.
namespace vexa::RankingSystem {

// The tier to which a player with `score` trophies belongs. TierMinimun is the number of trophies at which the tier
// begins, and ExtraScore is how many trophies a player in this tier gets for taking part in a race.
class RankTier {
public:
    explicit RankTier(double score);
    double TierMinimun() const;
    double ExtraScore() const;

private:
    std::size_t _tier = 0;
};

class Player {
public:
    Player(std::string id, double score, int position);

    std::string Id;
    double Score = 0;  // trophies
    int Position = 0;  // from 1; no two players share one
    RankTier Tier;     // the tier before the race; AddRating doesn't change it
    // Set by AddRating: how it has changed the score.
    double RatingChange = 0;
    double OldRating = 0;
    double NewRating = 0;

    // Adds to the score, which never falls below the TierMinimun of `Tier`.
    void AddRating(double change);
};

// Compares two players after a race. RatingA and RatingB are their trophies, as in Player::Score. ScoreA and ScoreB
// aren't trophies: the player who was faster has the score 1, and the other one has 0.
class EloRating {
public:
    static constexpr double K = 10;  // the most that one comparison can change a rating

    EloRating(const Player& playerA, const Player& playerB, double ratingA, double ratingB, double scoreA,
              double scoreB);

    const Player &PlayerA, &PlayerB;
    double RatingA, RatingB;
    double ScoreA, ScoreB;
    double ExpectedScoreA = 0, ExpectedScoreB = 0;
    double NewRatingA = 0, NewRatingB = 0;
    double RatingChange = 0;  // of A, a whole number
};

class RankingCalculator {
public:
    // Changes the player's score by the comparisons with all other players, and by what taking part is worth.
    static void CalculateTrophies(Player& player, const std::vector<Player>& all);
};

}  // namespace vexa::RankingSystem
