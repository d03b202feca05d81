/*
 * Checks how a scalable crate turns its settings and the player's level into stacks of cards and
 * into coins. The number of cards per rarity leads to the number of stacks per rarity, and both
 * decide how the cards are dealt out; the tests take these steps singly and then the whole drop.
 * Where chance takes part, they check limits and sums instead of exact results.
 */
#include "spare/player/ScalableDrops.h"

#include <gtest/gtest.h>

#include <numeric>
#include <set>

#include "gamedata/MasterCatalog.h"
#include "player/RecordedPlayer.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// Gives each test a signed-in player and a crate of its own. A test changes only the fields of
// Chest that it is about.
struct ScalableCrate : SignedIn {
    ChestAssetData Chest;
    ScalableDrops Drops;
    RecordedPlayer Owner;

    ScalableCrate() {
        SignedInPlayer::Bind(Owner);
        Chest.DropLogic = ChestDropLogic::RoyaleScalable;
        Chest.Scalable_RarityFactors = {50, 10, 4};  // one card in 50 is Legendary, in 10 Epic, in 4 Rare
        Chest.Scalable_BaseCardsInChest = 100;
        // The generator is shared, and a fixed seed makes the draws of a test repeat, so a failure
        // can be seen again.
        RandomNumberGenerator::SetRandomizer(engine::Random(5));
    }
};

TEST_F(ScalableCrate, LegendaryCardsWaitForALevel) {
    constexpr std::size_t legendary = 0;  // rarities begin with the rarest
    // The unlock level itself already counts as unlocked, so the two checks stand on either side
    // of the limit.
    Player->Progression.Level = Chest.Scalable_LegendaryDropUnlockLevel - 1;
    EXPECT_EQ(Drops.CalculateCardsPerRarity(Chest)[legendary], 0);
    Player->Progression.Level = Chest.Scalable_LegendaryDropUnlockLevel;
    EXPECT_GE(Drops.CalculateCardsPerRarity(Chest)[legendary], 1);
}

TEST_F(ScalableCrate, StacksStayWithinTheirLimits) {
    // These add up to Scalable_BaseCardsInChest: 100 / 50 = 2, 100 / 10 = 10, 100 / 4 = 25, and
    // the other 63 are Common.
    constexpr ScalableDrops::PerRarity cards = {2, 10, 25, 63};
    for (int i = 0; i < 200; ++i) {
        const auto stacks = Drops.CalculateStackCountPerRarity(Chest, cards);
        EXPECT_LE(std::accumulate(stacks.begin(), stacks.end(), 0), Chest.Scalable_StacksInChest);
        for (std::size_t rarity = 0; rarity < stacks.size(); ++rarity) {
            // Each rarity has cards here, so none may end up without a stack to hold them.
            EXPECT_GE(stacks[rarity], 1);
            EXPECT_LE(stacks[rarity], Chest.Scalable_MaximumStacksPerRarity[rarity]);
        }
    }
}

TEST_F(ScalableCrate, NoCardIsLostWhenThePoolIsSmall) {
    constexpr int cardsWanted = 60, stacksWanted = 40;
    const auto stacks = Drops.CreateCardStackForRarity(Chest, RarityId::Common, cardsWanted, stacksWanted);
    std::set<std::string> ids;
    int cards = 0;
    for (const DropCardStack& stack : stacks) {
        ids.insert(stack.CardId);
        cards += stack.CardAmount;
        EXPECT_GT(stack.CardAmount, 0);
    }
    // The set drops repeated ids, so equal sizes mean that no car has two stacks.
    EXPECT_EQ(ids.size(), stacks.size());
    EXPECT_LT(std::ssize(stacks), stacksWanted) << "there are fewer common cars";
    // Fewer stacks must not mean fewer cards: all 60 are spread over the stacks that there are.
    EXPECT_EQ(cards, cardsWanted);
}

TEST_F(ScalableCrate, EachCardStandsInOneStackAndCosmeticsComeOnTop) {
    // A chance of 1 makes the cosmetics certain, so the test can tell by position which stacks
    // must be cars.
    Chest.Scalable_CosmeticsDropChance = 1;
    Chest.Scalable_CosmeticsMaxStacks = 2;
    const auto stacks = Drops.DropCardStacksScalable(Chest);
    // This also keeps size() - 2 below from wrapping around, since sizes are unsigned.
    ASSERT_GT(stacks.size(), 3u);
    std::set<std::string> cars;
    const std::size_t carStacks = stacks.size() - 2;  // the last two stacks are cosmetics
    for (std::size_t i = 0; i < carStacks; ++i) {
        EXPECT_EQ(stacks[i].Type, CarPartType::Car);
        EXPECT_TRUE(cars.insert(stacks[i].CardId).second);
    }
    EXPECT_EQ(stacks.back().Type, CarPartType::Cosmetic);

    Chest.DropFocus = ChestDropFocus::Cosmetic;
    for (const DropCardStack& stack : Drops.DropCardStacksScalable(Chest)) EXPECT_EQ(stack.Type, CarPartType::Cosmetic);
}

TEST_F(ScalableCrate, ANewCarIsOneThatThePlayerLacks) {
    int found = 0;
    // A draw may find nothing and return null, so only the cars that are found get checked.
    for (int i = 0; i < 200; ++i)
        if (const CarValues* car = Drops.TryToUnlockNewCar()) {
            EXPECT_FALSE(Player->Inventory.HasCard(car->Id));
            ++found;
        }
    EXPECT_GT(found, 50);  // chance decides whether a draw finds one: about two of three do

    // To a player with all cars, none is new.
    for (const CarValues* car : MasterCatalog::AllCars())
        Player->Inventory.AddCar(std::make_shared<InventoryCarData>(car->Id, InventoryCarData::CardsToUnlock));
    EXPECT_EQ(Drops.TryToUnlockNewCar(), nullptr);
}

TEST_F(ScalableCrate, CoinsFollowTheCrateAndThePlayersLevel) {
    Chest.DropLogic = ChestDropLogic::Royale;  // such a crate draws its coins between CoinsMin and CoinsMax
    Chest.CoinsMin = 10;
    Chest.CoinsMax = 12;
    for (int i = 0; i < 50; ++i) {
        const int coins = Drops.GetCoinDrop(Chest).Amount;
        EXPECT_TRUE(coins == 10 || coins == 11) << coins << ": an amount lies below CoinsMax";
    }

    // A player who lacks coins gets a share of the missing ones. It grows from 0.3 at level 1 to 0.6 at level 15.
    EXPECT_DOUBLE_EQ(ScalableDrops::CalculateCoinDeficitMultiplier(Chest, 0), 0.3);
    // Level 8 is halfway from 1 to 15: 0.3 + 0.3 * 7 / 14 = 0.45. Levels outside are held at the
    // ends, so 0 counts as 1 and 40 as 15.
    EXPECT_DOUBLE_EQ(ScalableDrops::CalculateCoinDeficitMultiplier(Chest, 8), 0.45);
    EXPECT_DOUBLE_EQ(ScalableDrops::CalculateCoinDeficitMultiplier(Chest, 40), 0.6);
}

TEST_F(ScalableCrate, ACardCanBeDrawnFromALeague) {
    EXPECT_FALSE(Drops.DropCardStack("street", /*amount=*/3).CardId.empty());
}

}  // namespace
}  // namespace vexa
