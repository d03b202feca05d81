/*
 * Checks that the fee for founding a team is only promised at first, and paid once when the team
 * is there.
 */
#include "social/team/FoundingFee.h"

#include "core/values/Gval.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

TEST_F(SignedIn, PaysForAFoundedTeamOnce) {
    const auto coins = [] { return PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_SOFT).Amount; };
    // Enough for three fees: one is taken and two must remain, so a second payment would show in
    // the coins.
    PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_SOFT).Amount = 3 * Gval::teamCreationCost;
    FoundingFee::Promise("mine");
    EXPECT_EQ(coins(), 3 * Gval::teamCreationCost) << "the team doesn't exist yet";
    EXPECT_TRUE(FoundingFee::Take("mine"));
    EXPECT_FALSE(FoundingFee::Take("mine"));
    EXPECT_EQ(coins(), 2 * Gval::teamCreationCost);

    FoundingFee::Promise("declined");
    FoundingFee::Forget("declined");
    EXPECT_FALSE(FoundingFee::IsDue("declined"));
    FoundingFee::Promise("never");
    // Taking for a different team costs nothing and also drops the open promise.
    EXPECT_FALSE(FoundingFee::Take("somebody's")) << "he has joined another one";
    EXPECT_FALSE(FoundingFee::IsDue("never"));
    EXPECT_EQ(coins(), 2 * Gval::teamCreationCost);
}

}  // namespace
}  // namespace vexa
