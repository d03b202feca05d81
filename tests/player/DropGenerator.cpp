/*
 * Checks what DropGenerator puts into chests: cards, parts, paints and coins. Most tests alter the
 * small recipe in Simple or build one of their own, let the generator draw from it, and compare
 * the stacks with the recipe and the catalog. Where chance decides, they draw many times and check
 * either limits that hold for each draw or the set of results that turned up. The trophies and
 * cards of the signed-in player also steer the drops, so some tests change him first.
 */
#include "player/DropGenerator.h"

#include <set>

#include "gamedata/MasterCatalog.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Drops : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        // A fixed seed makes the draws repeat from run to run, so a test that needs some result to
        // turn up among many draws doesn't fail now and then.
        RandomNumberGenerator::SetRandomizer(engine::Random(11));
        // Ten cards in total, of which the recipe names three, so seven are left for the generator
        // to fill up with.
        Simple.DropLogic = ChestDropLogic::Simple;
        Simple.CardsInTotal = 10;
        Simple.Gold = 5;
        Simple.Stacks = {{ProductType::RareCard, 3, 3, Always}};  // three cards of a rare car
    }
    // The chance that a stack of a recipe is drawn at all.
    static constexpr float Always = 1, Never = 0;
    // The id must be one of the catalog, as the card found is used without a check.
    static RarityId RarityOf(const DropCardStack& stack) { return MasterCatalog::FindCard(stack.CardId)->RarityId(); }

    DropGenerator Generator;
    ChestAssetData Simple;
};

// The order of the stacks matters here and in later tests: first the common car that fills the
// chest up, then the stacks of the recipe, and last the one for VIPs.
TEST_F(Drops, ASimpleChestFillsUpWithOneCommonCar) {
    Simple.VIPStack.Type = ProductType::RareCard;
    for (int i = 0; i < 100; ++i) {
        const auto stacks = Generator.GenerateChestContent(Simple);
        ASSERT_EQ(stacks.size(), 3u);
        // The VIP stack comes on top. Counted in, it would leave fewer than 7 cards for the common
        // car.
        EXPECT_EQ(stacks[0].CardAmount, 10 - 3);
        EXPECT_EQ(RarityOf(stacks[0]), RarityId::Common);
        EXPECT_EQ(stacks[1].CardAmount, 3);
        EXPECT_EQ(RarityOf(stacks[1]), RarityId::Rare);
        EXPECT_FALSE(stacks[1].OnlyForVIP);
        EXPECT_TRUE(stacks[2].OnlyForVIP);
        EXPECT_NE(stacks[1].CardId, stacks[2].CardId);
    }
    EXPECT_EQ(Generator.GetCurrencyDrops(Simple)[0].Amount, 5);
}

TEST_F(Drops, TheSimplestChestWithACardCanDropIt) {
    for (const CarValues* car : MasterCatalog::AllCars()) {
        const ChestAssetData* chest = DropGenerator::SimplestChestWith(*car);
        // Stops the test on null, since the next check reads the chest.
        ASSERT_TRUE(chest) << car->Id;
        // The free crate, "fcDaily", holds only common and rare cars.
        EXPECT_EQ(chest->Id, car->RarityId() < RarityId::Epic ? "fcDaily" : "dcSilver") << car->Id;
    }
    const ChestAssetData* chest = DropGenerator::SimplestChestWith(*MasterCatalog::FindCard("cp_eng#1"));
    EXPECT_TRUE(chest && chest->Id == "fcDaily") << "the free crate can drop a common part";
}

// A player who needs no more common cards gets rarer ones instead. Only when he needs none at all does he get cards
// that he can't use.
TEST_F(Drops, OnlyCardsThatAreStillNeeded) {
    // Gives the player a car at its highest level, which needs no more cards.
    const auto complete = [&](const CarValues& car) {
        constexpr int cards = 10, highestLevel = 10;
        Player->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>(car.Id, cards, highestLevel));
    };
    const auto completeAll = [&](RarityId rarity) {
        for (const CarValues* car : MasterCatalog::AllCars())
            if (car->RarityId() == rarity) complete(*car);
    };
    // Asks for a common card each time, so any other rarity in the answer shows that the generator
    // had to move on.
    const auto drop = [&] {
        return Generator.DropCardStack(RarityId::Common, /*amount=*/1, /*overrideEmptyPools=*/true);
    };
    Player->Progression.CareerTrophies = 100000;  // so all leagues are open
    // Taken from a real drop, so this car is certain to be one that the generator can give. All
    // other common cars are then completed.
    const std::string last = drop().CardId;
    for (const CarValues* car : MasterCatalog::AllCars())
        if (car->RarityId() == RarityId::Common && car->Id != last) complete(*car);
    for (int i = 0; i < 50; ++i) EXPECT_EQ(Generator.GenerateChestContent(Simple)[0].CardId, last);
    // The loop above has already completed the others, so what changes here is that `last` is no
    // longer needed either.
    completeAll(RarityId::Common);
    EXPECT_EQ(RarityOf(drop()), RarityId::Rare);
    for (const RarityId rarity : {RarityId::Rare, RarityId::Epic, RarityId::Legendary}) completeAll(rarity);
    // Nothing is needed now, so any card will do, but there must be one.
    EXPECT_FALSE(drop().CardId.empty());
}

TEST_F(Drops, PartsComeOnTopAndFitWhereThePlayerRaces) {
    // The epic part has no chance and the common one is certain, so each chest has three stacks:
    // the filling, the rare car and one part.
    Simple.PartStacks = {{ProductType::EpicCard, 2, 2, Never}, {ProductType::CommonCard, 4, 7, Always}};
    const std::set<std::string> firstLeague{"street"}, allLeagues{"street", "rally", "touring", "drift"};
    std::set<std::string> leagues;
    // The set of leagues is kept from round to round, so 0 trophies must come first: its result
    // has to be the first league alone.
    for (int trophies : {0, 100000}) {
        Player->Progression.CareerTrophies = trophies;
        // Enough chests for parts of all four leagues to turn up in the second round.
        for (int i = 0; i < 300; ++i) {
            const auto stacks = Generator.GenerateChestContent(Simple);
            ASSERT_EQ(stacks.size(), 3u);
            EXPECT_EQ(stacks[0].CardAmount + stacks[1].CardAmount, Simple.CardsInTotal) << "without those of the part";
            const CarPartAssetData& part = MasterCatalog::GetPartAssetData(stacks[2].CardId);
            EXPECT_EQ(part.RarityId(), RarityId::Common);
            EXPECT_EQ(part.Type, stacks[2].Type);
            leagues.insert(part.League->Id);
        }
        EXPECT_EQ(leagues, trophies == 0 ? firstLeague : allLeagues);
    }
}

// A stack reaches its upper limit only when both limits are equal.
TEST_F(Drops, AStackStaysBelowItsUpperLimit) {
    // The epic stack is never drawn and must leave no empty entry behind, hence two stacks below.
    Simple.Stacks = {{ProductType::RareCard, 2, 5, Always}, {ProductType::EpicCard, 1, 1, Never}};
    std::set<int> amounts;
    for (int i = 0; i < 500; ++i) {
        const auto stacks = Generator.GenerateChestContent(Simple);
        ASSERT_EQ(stacks.size(), 2u);
        amounts.insert(stacks[1].CardAmount);
    }
    // Equality checks both sides: 5 must not occur, and 2, 3 and 4 must each have occurred.
    EXPECT_EQ(amounts, (std::set{2, 3, 4}));
}

TEST_F(Drops, ACosmeticChestHoldsFourPaintsAndNoCoins) {
    // The rest of Simple stays as it was, with its rare stack and 5 gold. The checks below show
    // that a cosmetic chest passes over both.
    Simple.DropFocus = ChestDropFocus::Cosmetic;
    const auto stacks = Generator.GenerateChestContent(Simple);
    ASSERT_EQ(stacks.size(), 4u);
    // Every cosmetic chest holds paints of these rarities. The stacks of its recipe don't count.
    const RarityId rarities[] = {RarityId::Common, RarityId::Rare, RarityId::Epic, RarityId::Rare};
    for (std::size_t i = 0; i < 4; ++i) {
        EXPECT_EQ(stacks[i].Type, CarPartType::Cosmetic);
        EXPECT_EQ(stacks[i].CardAmount, 1);
        EXPECT_EQ(RarityOf(stacks[i]), rarities[i]);
    }
    EXPECT_TRUE(Generator.GetCurrencyDrops(Simple).empty());
}

TEST_F(Drops, RecipesThatCantBeDrawnSaySo) {
    ChestAssetData royale;  // the default recipe, which holds coins but no cards
    royale.CoinsMin = 5;
    royale.CoinsMax = 6;
    EXPECT_THROW(Generator.GenerateChestContent(royale), std::runtime_error);
    // With the limits 5 and 6, this holds for each draw only if the upper limit is left out, as
    // with the stacks of cards.
    EXPECT_EQ(Generator.GetCurrencyDrops(royale)[0].Amount, 5);
    // A simple chest without gold is refused, rather than giving 0 coins.
    Simple.Gold = 0;
    EXPECT_THROW(Generator.GetCurrencyDrops(Simple), std::runtime_error);
    // Gems aren't cards, so they have no rarity to return.
    EXPECT_THROW(DropGenerator::RarityForProductType(ProductType::Gems), std::invalid_argument);
}

TEST_F(Drops, ExpectedAmountsBecomeCards) {
    using Amounts = DropGenerator::PerRarity;
    // The list says how many rare, epic and legendary cards are to be expected among the ten.
    EXPECT_EQ(Generator.CalculateCardAmountsByRarity({1, 0, 0}, 10), (Amounts{9, 1, 0, 0}));
    // An expected 1.5 can't be met by a single chest, so the average has to: 2000 chests should
    // hold 3000 rare cards, give or take 120. Index 1 is the rare one, as the list of results
    // begins with the common cards.
    int rares = 0;
    for (int i = 0; i < 2000; ++i) rares += Generator.CalculateCardAmountsByRarity({1.5, 0, 0}, 10)[1];
    EXPECT_NEAR(rares, 2000 * 1.5, 120);

    ChestAssetData chest;
    // Three stacks are shared out by the numbers of cards. Of 10 common and 4 rare cards, the
    // common ones have 10/14 of 3 stacks, about 2.1, and the rare ones about 0.9, which gives 2
    // and 1. Without cards there are no stacks.
    chest.StacksInChest = 3;
    EXPECT_EQ(Generator.CalculateStackAmountsPerRarity(chest, {19, 0, 0, 0}), (Amounts{3, 0, 0, 0}));
    EXPECT_EQ(Generator.CalculateStackAmountsPerRarity(chest, {10, 4, 0, 0}), (Amounts{2, 1, 0, 0}));
    EXPECT_EQ(Generator.CalculateStackAmountsPerRarity(chest, {0, 0, 0, 0}), (Amounts{0, 0, 0, 0}));

    std::set<int> firstSizes;
    for (int i = 0; i < 500; ++i) {
        const std::vector<int> sizes = Generator.CalculateStackSizes(/*cards=*/10, /*stacks=*/2);
        firstSizes.insert(sizes[0]);
        EXPECT_EQ(sizes[0] + sizes[1], 10);
    }
    // The set is sorted, so its ends are the smallest and the largest first stack. Sizes run from
    // 1 and 9 to 8 and 2.
    EXPECT_EQ(*firstSizes.begin(), 1);
    EXPECT_EQ(*firstSizes.rbegin(), 8) << "the last stack has at least two cards";
}

TEST_F(Drops, AScalableChestHoldsDifferentCars) {
    ChestAssetData chest;
    chest.DropLogic = ChestDropLogic::RoyaleScalable;
    chest.TotalCardsInChest = 40;
    chest.StacksInChest = 6;
    chest.ExpectedUncommons = {8, 3, 1};
    for (int i = 0; i < 200; ++i) {
        std::set<std::string> ids;
        int cards = 0;
        for (const DropCardStack& stack : Generator.GenerateChestContent(chest)) {
            // insert reports false for an id that is already there, so two stacks of the same car
            // in one chest fail here.
            EXPECT_TRUE(ids.insert(stack.CardId).second);
            EXPECT_GT(stack.CardAmount, 0);
            cards += stack.CardAmount;
        }
        EXPECT_EQ(cards, 40);
    }
}

TEST_F(Drops, TheCoinsOfAScalableChestFollowItsCards) {
    ChestAssetData chest;
    chest.DropLogic = ChestDropLogic::RoyaleScalable;
    // Together 1/50, 1/10 and 1/4 make 0.37, so 63 cards in 100 are common.
    chest.Scalable_RarityFactors = {50, 10, 4};  // one card in 50 is legendary, in 10 epic, in 4 rare
    chest.Scalable_CoinRoundingAccuracy = 5;
    chest.Scalable_BaseCardsInChest = 10;
    for (int i = 0; i < 500; ++i) {
        // Ten cards with 15 % less or more are 8.5 to 11.5, which round to 9 and 12.
        const int cards = Generator.CalculateLeveledCardsInChest(chest);
        EXPECT_GE(cards, 9) << "chance adds or takes up to 15 %";
        EXPECT_LE(cards, 12);
        // This call gets the chest but not `cards`, so the limits below must allow for any number
        // from 9 to 12, not just the one drawn above.
        const int coins = Generator.CalculateChestCardAmountBasedCurrencyDropRange(chest);
        EXPECT_EQ(coins % 5, 0);
        // A card is worth 20 coins (common) to 23 (legendary), here 20.5 on average. The chest holds 0.7 to 1.5 times
        // the worth of its 9 to 12 cards.
        EXPECT_GE(coins, 130);
        // The limits are 9 * 20.5 * 0.7 = 129.15 and 12 * 20.5 * 1.5 = 369, rounded to steps of 5
        // coins.
        EXPECT_LE(coins, 370);
    }
}

TEST_F(Drops, ASingleStackHasTheRarityAndTheLeagueThatWereAskedFor) {
    // All the weight lies on the last rarity, so chance has no say.
    EXPECT_EQ(Generator.DropRarity({0, 0, 0, 1}), RarityId::Legendary);
    constexpr int amount = 4;
    EXPECT_EQ(RarityOf(Generator.DropCardStack(RarityId::Epic, amount, /*overrideEmptyPools=*/true)), RarityId::Epic);
    // This overload takes the league first and the rarity last, while the one above begins with
    // the rarity and names no league.
    const DropCardStack touring = Generator.DropCardStack("touring", amount, RarityId::Rare);
    EXPECT_EQ(touring.CardId, "v_tou#1") << "the only rare car of this league";
    EXPECT_EQ(RarityOf(Generator.DropCardStack("touring", amount, RarityId::Common)), RarityId::Common);
}

}  // namespace
}  // namespace vexa
