#include "career/RankingSystem.h"

#include <cmath>

#include "core/UseEngine.h"

namespace vexa::RankingSystem {

struct TierRow {
    double Minimum, Extra;  // the trophies at which the tier begins, and those for taking part in a race
};
static constexpr TierRow Tiers[] = {{0, 30}, {160, 25}, {440, 20}, {1200, 15}, {2200, 10}, {3400, 5}, {5000, 0}};

RankTier::RankTier(double score) {
    while (_tier + 1 < std::size(Tiers) && Tiers[_tier + 1].Minimum <= score) ++_tier;
}

double RankTier::TierMinimun() const { return Tiers[_tier].Minimum; }
double RankTier::ExtraScore() const { return Tiers[_tier].Extra; }

Player::Player(std::string id, double score, int position)
    : Id(std::move(id)), Score(score), Position(position), Tier(score) {
    if (Id.find_first_not_of(" \t\r\n") == std::string::npos) LogError("Invalid user id");
}

void Player::AddRating(double change) {
    OldRating = Score;
    RatingChange = std::max(change, Tier.TierMinimun() - Score);  // nobody falls out of a tier
    Score += RatingChange;
    NewRating = Score;
}

// The ratings are trophies, as in Player::Score. Here a score is 1 for the faster player, and 0 for the other one.
EloRating::EloRating(const Player& playerA, const Player& playerB, double ratingA, double ratingB, double scoreA,
                     double scoreB)
    : PlayerA(playerA), PlayerB(playerB), RatingA(ratingA), RatingB(ratingB), ScoreA(scoreA), ScoreB(scoreB) {
    // The chance to win: 400 points more make it ten to one.
    const auto expected = [](double own, double other) { return 1 / (1 + std::pow(10, (other - own) / 400)); };
    ExpectedScoreA = expected(RatingA, RatingB);
    ExpectedScoreB = expected(RatingB, RatingA);
    NewRatingA = RatingA + K * (ScoreA - ExpectedScoreA);
    NewRatingB = RatingB + K * (ScoreB - ExpectedScoreB);
    RatingChange = std::trunc(NewRatingA - RatingA);
}

void RankingCalculator::CalculateTrophies(Player& player, const std::vector<Player>& all) {
    double sum = 0;
    for (const Player& other : all) {
        if (other.Id == player.Id) continue;
        const double won = player.Position < other.Position;
        const double lost = other.Position < player.Position;
        sum += EloRating(player, other, player.Score, other.Score, won, lost).RatingChange;
    }
    player.AddRating(sum + player.Tier.ExtraScore());
}

}  // namespace vexa::RankingSystem
