/*
 * Checks that the fee for founding or renaming a team is charged once, and only for the team that
 * was promised. Promise notes the fee without touching the wallet, Take charges it when the team
 * matches, and Forget drops it.
 */
#include "social/team/FoundingFee.h"

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "social/team/TeamUpdateFee.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST_F(SignedIn, PaysForAFoundedTeamOnce) {
    const auto coins = [] { return PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_SOFT).Amount; };
    // Enough for three fees, so that a second charge would go through and show in the balance.
    PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_SOFT).Amount = 3 * Gval::teamCreationCost;
    FoundingFee::Promise("mine");
    EXPECT_EQ(coins(), 3 * Gval::teamCreationCost) << "the team doesn't exist yet";
    EXPECT_TRUE(FoundingFee::Take("mine"));
    EXPECT_FALSE(FoundingFee::Take("mine"));
    EXPECT_EQ(coins(), 2 * Gval::teamCreationCost);

    FoundingFee::Promise("declined");
    FoundingFee::Forget("declined");
    EXPECT_FALSE(FoundingFee::IsDue("declined"));

    FoundingFee::Promise("never founded");
    // Taking for another team charges nothing, but it also ends the old promise.
    EXPECT_FALSE(FoundingFee::Take("somebody's")) << "The player has joined another team instead.";
    EXPECT_FALSE(FoundingFee::IsDue("never founded"));
    EXPECT_EQ(coins(), 2 * Gval::teamCreationCost);
}

TEST_F(SignedIn, PaysForTheTeamsNewNameOnce) {
    GameConfig::Economy.TeamUpdatePrice = 20;
    // A reference to the balance itself, so the checks below see each charge.
    int& gems = PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_HARD).Amount;
    gems = 50;
    TeamDTO team, renamed;
    team._id = renamed._id = "mine";
    renamed.TeamName = "New";
    TeamUpdateFee::Promise(renamed);
    TeamUpdateFee::Take(team);
    EXPECT_EQ(gems, 50) << "The team still has its old name.";
    // The first round takes 20 of the 50 gems. A second charge would leave 10.
    for (int time = 0; time < 2; ++time) TeamUpdateFee::Take(renamed);
    EXPECT_EQ(gems, 30);

    TeamUpdateFee::Promise(renamed);
    TeamUpdateFee::Forget(renamed);
    TeamUpdateFee::Take(renamed);
    EXPECT_EQ(gems, 30) << "The server has declined the change.";
}

}  // namespace
}  // namespace vexa
