/*
 * Checks what crates and rewards put into the player's record, and that the texts shown for a
 * crate agree with what it holds. OpenOwnedChest uses up a crate that the player owns, while
 * OpenChest and GiveRewards need none. They return a Loot that tells what was given and what was
 * held back for VIPs, and the tests compare it with the wallet and the inventory. The largest test
 * draws the content of each crate many times through DropGenerator and holds the results against
 * the rows of ContentOf.
 */
#include "store/LootGrants.h"

#include <map>
#include <set>

#include "core/values/FormattingExtensions.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/saving/ServicesController.h"
#include "store/CrateContent.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Grants : public SignedIn {
protected:
    int Coins() { return PlayerWalletManager::Instance().GetCurrencyById("SC").Amount; }
    // A card that the player doesn't have counts as 0, so tests needn't ask first whether it
    // exists.
    int Cards(const char* id) {
        const auto card = Player->Inventory.GetCardIfItExists(id);
        return card ? card->Amount : 0;
    }
};

TEST_F(Grants, AnOpenedCrateGivesWhatItShows) {
    Player->Wallet.LootBoxData.SilverChestsUnlocked = 1;
    Player->Wallet.LootBoxData.GoldChestPoints = 7;  // one more silver crate brings a golden one
    const Loot loot = OpenOwnedChest(LootBoxType::Silver);
    EXPECT_EQ(Player->Wallet.LootBoxData.SilverChestsUnlocked, 0);
    EXPECT_EQ(Player->Wallet.LootBoxData.GoldChestsUnlocked, 1);
    EXPECT_EQ(Coins(), MasterCatalog::GetChest("dcSilver").Gold);
    EXPECT_GE(loot.Cards.size(), 2u);
    for (const auto& card : loot.Cards) EXPECT_EQ(Cards(card->Id.c_str()), card->Amount);
    EXPECT_EQ(Counted("DropChestsOpened"), 1);
    // The only silver crate was used up above, so a second one must be refused rather than given.
    EXPECT_THROW(OpenOwnedChest(LootBoxType::Silver), std::logic_error);
}

TEST_F(Grants, ANewRankNamesTheOpenLeaguesThatHaveACupForIt) {
    // Each call gives the reward anew, so its news depends on the trophies at that moment. The
    // same rank 4 names one league before the trophies are raised and two after.
    const auto reach = [](int rank) {
        return GiveRewards({{.RewardType = RewardType::RewardTrackUnlock, .Amount = 1, .Rank = rank}}, "careerPath");
    };
    const std::string street = MasterCatalog::GetLeague("street").Name(),
                      rally = MasterCatalog::GetLeague("rally").Name();
    EXPECT_EQ(reach(4).Title, "Rookie 5") << "ranks count from 0";
    EXPECT_NE(reach(4).News.find(street), std::string::npos);
    EXPECT_EQ(reach(4).News.find(rally), std::string::npos);
    // Exactly the required number of trophies is enough to open the league.
    Player->Progression.CareerTrophies = MasterCatalog::GetLeague("rally").UnlockTrophyRequirement;
    EXPECT_NE(reach(4).News.find(street + ", " + rally), std::string::npos);
    EXPECT_EQ(reach(9).News.find(street), std::string::npos) << "the street league has no cup for this rank";
}

TEST_F(Grants, OnlyVIPPlayersGetTheExtraCards) {
    const ChestAssetData& chest = MasterCatalog::GetChest("dcGold");
    const Loot loot = OpenChest(chest);
    ASSERT_EQ(loot.VipCards.size(), 1u);
    // The card that is held back is listed in the loot but must not be in the inventory.
    EXPECT_EQ(Cards(loot.VipCards[0]->Id.c_str()), 0);
    Player->Profile.IsVIP = true;
    const Loot more = OpenChest(chest);
    EXPECT_TRUE(more.VipCards.empty()) << "nothing is held back from a VIP";
}

TEST_F(Grants, CratesTellHowRareTheirCardsAre) {
    // Gives the amounts in the order of the rows, because the checks below compare them by
    // position.
    const auto content = [](const ChestAssetData& chest) {
        std::vector<std::string> rows;
        for (const ChestContentRow& row : ContentOf(chest)) rows.push_back(row.Amount);
        return rows;
    };
    using Rows = std::vector<std::string>;
    ChestAssetData chest;
    chest.DropLogic = ChestDropLogic::Royale;
    // 4.6 gives "4 - 5", 0 gives no row, and exactly 1 gives "1 - 2". The coins come last.
    chest.ExpectedUncommons = {4.6, 0, 1};  // rare, epic and legendary cards
    chest.CoinsMin = 500;
    chest.CoinsMax = 1500;
    chest.TotalCardsInChest = 30;
    EXPECT_EQ(CardsIn(chest, "Menu/Shop/Cards"), "30 cards");
    // Common cards have no row in this kind of crate. A row of other cards names a whole number and the next one, even
    // when exactly 1 card is expected.
    EXPECT_EQ(content(chest), (Rows{"4 - 5", "1 - 2", ToMoneyFormat(500) + " - " + ToMoneyFormat(1500)}));
    chest.DropLogic = ChestDropLogic::RoyaleScalable;
    // One card in 1000 is legendary, none is epic, half are rare, and half are common.
    chest.Scalable_RarityFactors = {1000, 0, 2, 2};
    // One level below the unlock level, the row of legendary cards is missing. From that level on
    // it stands after the rare cards: one in 1000 of 30 cards makes 0.03, which is shown as "0 -
    // 1".
    Player->Progression.Level = chest.Scalable_LegendaryDropUnlockLevel - 1;
    const Rows rows = content(chest);
    ASSERT_EQ(rows.size(), 3u) << "common, rare and coins";
    // Both factors are 2, so common and rare cards have equal shares and show the same range.
    EXPECT_EQ(rows[0], rows[1]);
    Player->Progression.Level = chest.Scalable_LegendaryDropUnlockLevel;
    EXPECT_EQ(content(chest)[2], "0 - 1");
}

// The least and the most cards that a row promises. It may promise more to VIP players, like "4 - 5 (6 - 7 VIP)".
static std::pair<int, int> Promised(const std::string& row, bool isVIP) {
    // Numbers that the text doesn't have stay 0. Reading "30 cards" stops after one number and "4
    // - 5" after two. Only a text with a part for VIPs gives four.
    int least = 0, most = 0, leastForVIPs = 0, mostForVIPs = 0;
    const int read =
        std::sscanf(row.c_str(), "%d - %d <size=80%%>(%d - %d VIP)", &least, &most, &leastForVIPs, &mostForVIPs);
    // A row without a part for VIPs promises them the same as other players.
    if (read == 4 && isVIP) return {leastForVIPs, mostForVIPs};
    // A single number is both the least and the most: "30 cards" gives {30, 30}.
    return {least, read == 1 ? least : most};
}

// The picture of the row that tells of these cards.
static Sprite RowOf(const DropCardStack& stack, const ChestAssetData& chest) {
    // Crates with simple drop logic have one row for cosmetics and one for other parts, whatever
    // their rarity. Cars, and the cards of the other crates, are told apart by rarity. For these
    // the card must be in the catalogue, because the result of FindCard is used without a check.
    if (chest.DropLogic == ChestDropLogic::Simple) {
        if (stack.Type == CarPartType::Cosmetic) return MasterCatalog::SpriteCatalog().CosmeticsCardIcon;
        if (stack.Type != CarPartType::Car) return "part-engine-1-green";
    }
    return MasterCatalog::GetRarity(MasterCatalog::FindCard(stack.CardId)->RarityId()).CardIconMystery;
}

// The content of each crate is drawn 2000 times for three kinds of player. The smallest and the
// largest number seen for a row must lie within its promised range, and for the rarer cards of
// players without VIP they must reach both ends. The draws are random, so a much smaller count
// could miss the ends.
TEST_F(Grants, CratesHoldWhatTheirPopupPromises) {
    const Sprite commons = MasterCatalog::GetRarity(RarityId::Common).CardIconMystery;
    for (const ChestAssetData& chest : MasterCatalog::AllChests())
        // With 9000 trophies all leagues are open.
        for (const auto& [trophies, isVIP] : {std::pair(0, false), std::pair(0, true), std::pair(9000, false)}) {
            SCOPED_TRACE(chest.Id + " " + std::to_string(trophies) + (isVIP ? " VIP" : ""));
            Player->Progression.CareerTrophies = trophies;
            Player->Profile.IsVIP = isVIP;
            std::map<Sprite, std::set<int>> drawn;  // for each row, all numbers of cards that came
            std::set<int> totals;
            for (int i = 0; i < 2000; ++i) {
                std::map<Sprite, int> cards;
                // Each row starts at 0, so that a crate without such cards counts as a draw of 0.
                // Cards whose picture no row has add a key of their own, which makes drawn larger
                // than rows below.
                for (const ChestContentRow& row : ContentOf(chest)) cards[row.Icon] = 0;
                int total = 0;
                for (const DropCardStack& stack : DropGenerator().GenerateChestContent(chest)) {
                    // What is held back doesn't reach this player, so it counts neither for a row
                    // nor for the total.
                    if (stack.OnlyForVIP && !isVIP) continue;
                    cards[RowOf(stack, chest)] += stack.CardAmount;
                    total += stack.CardAmount;
                }
                for (const auto& [row, amount] : cards) drawn[row].insert(amount);
                totals.insert(total);
            }
            const auto [fewest, most] = Promised(CardsIn(chest, "Menu/Shop/Cards"), isVIP);
            // The sets are sorted, so their first and last elements are the fewest and the most
            // cards seen.
            EXPECT_GE(*totals.begin(), fewest);
            EXPECT_LE(*totals.rbegin(), most);
            const std::vector<ChestContentRow> rows = ContentOf(chest);
            // Rows are told apart by their picture alone, so two rows with the same picture would
            // make the sizes differ too.
            ASSERT_EQ(drawn.size(), rows.size()) << "a kind of cards that no row tells of";
            for (const ChestContentRow& row : rows) {
                // The coin row got its 0 above, which keeps the sizes equal, but its numbers are
                // amounts of money and not of cards.
                if (row.Icon == MasterCatalog::SpriteCatalog().GetCurrencyIconSprite("SC")) continue;
                const auto [from, to] = Promised(row.Amount, isVIP);
                const std::set<int>& seen = drawn[row.Icon];
                EXPECT_GE(*seen.begin(), from) << row.Amount;
                EXPECT_LE(*seen.rbegin(), to) << row.Amount;
                // Common cards fill the crate up, so their number depends on all others. VIPs draw from one stack
                // twice. Chance hardly ever brings such sums to the fewest or the most that there could be.
                if (row.Icon != commons && !isVIP)
                    EXPECT_EQ(std::pair(*seen.begin(), *seen.rbegin()), std::pair(from, to));
            }
        }
}

TEST_F(Grants, APlayerWhoBecomesAVIPGetsTheCardThatWasHeldBack) {
    const Loot loot = OpenChest(MasterCatalog::GetChest("dcSilver"));
    ASSERT_EQ(loot.VipCards.size(), 1u);
    GiveVipCard(loot.VipCards[0]);
    // The whole stack must arrive, not a single card of it.
    EXPECT_EQ(Cards(loot.VipCards[0]->Id.c_str()), loot.VipCards[0]->Amount);
    EXPECT_EQ(GiveRewards({{"dcSilver", RewardType::Chest, 2}}, "event").VipCards.size(), 2u) << "one from each crate";
}

// A car can be driven with 10 of its cards, or once it is above level 1.
TEST_F(Grants, TellWhatIsNewAndWhichCarCanBeDriven) {
    // Owned and Level describe the card before the gain, and Owned 0 means that the player doesn't
    // have it. 9 + 3 passes 10 and unlocks the car, but 10 + 5 doesn't, because 10 were enough
    // already. At level 3 the car could be driven even with 2 cards. Twelve cards of cp_eng#1 are
    // new but unlock no car.
    static constexpr struct {
        const char* Card;
        int Owned, Level, Gained;
        bool IsNew, UnlocksCar;
    } cases[] = {
        {"v_ral#8", 0, 1, 4, true, false},   {"v_ral#8", 0, 1, 10, true, true},  {"v_ral#8", 9, 1, 3, false, true},
        {"v_ral#8", 10, 1, 5, false, false}, {"v_ral#8", 2, 3, 9, false, false}, {"cp_eng#1", 0, 1, 12, true, false},
    };
    for (const auto& [card, owned, level, gained, isNew, unlocks] : cases) {
        // An empty inventory for each case keeps the cards of the case before out of its sums.
        Player->Inventory = {};
        if (owned > 0) Player->Inventory.AddCard(std::make_shared<InventoryCarData>(card, owned, level));
        const Loot loot = GiveRewards({{card, RewardType::CardDrop, gained}}, "careerPath");
        const CardGain gain = GainOf(*loot.Cards.front());
        EXPECT_EQ(gain.IsNew, isNew) << card << " " << owned << " + " << gained;
        EXPECT_EQ(gain.UnlocksCar, unlocks) << card << " " << owned << " + " << gained;
    }
}

TEST_F(Grants, AnUnknownRewardIsLeftOutAndTheOthersAreGiven) {
    // The unknown crate stands between two good rewards: 20 + 5 coins arrive only if the list goes
    // on after it.
    GiveRewards({{"SC", RewardType::Currency, 20}, {"lcNone", RewardType::Chest, 1}, {"SC", RewardType::Currency, 5}},
                "pendingReward");
    EXPECT_EQ(Coins(), 25);
}

TEST_F(Grants, TheFreeCrateComesBackLater) {
    // The first call never finds a new player's free crate ready. OpenOwnedChest makes the second one.
    PlayerWalletManager::Instance().FreeChestIsReady();
    OpenOwnedChest(LootBoxType::Free);
    // The free crate has just been taken and the test doesn't move the clock on, so no other is
    // ready.
    EXPECT_THROW(OpenOwnedChest(LootBoxType::Free), std::logic_error);
    EXPECT_EQ(Counted("FreeChestsOpened"), 1);
}

TEST_F(Grants, RewardsOfAllKinds) {
    // The level is set before the rewards are given, because the size of the league's card stack
    // depends on it.
    Player->Progression.Level = 5;
    const Loot loot = GiveRewards({{"SC", RewardType::Currency, 500},
                                   {"v_ral#8", RewardType::CardDrop, 10},
                                   {"v_none#1", RewardType::CardDrop, 10},
                                   {"", RewardType::EpicCard, 3},
                                   {"street", RewardType::LeagueCardDrop, 1},
                                   {"lcRally", RewardType::Chest, 2},
                                   {"rally", RewardType::LeagueUnlock},
                                   {"", RewardType::Trophies, 5}},
                                  "careerPath");
    EXPECT_EQ(Coins(), 500 + 2 * 500) << "each crate holds 500 coins";
    EXPECT_EQ(Cards("v_ral#8"), 10);
    EXPECT_EQ(Cards("v_none#1"), 0);
    EXPECT_GE(Cards("v_ral#1"), 2 * 20) << "each crate holds 20 cards of this car";
    EXPECT_EQ(loot.Pictures.size(), 2u) << "the league and its car";
    // The size must be right before elements are read by index. The unknown v_none#1 leaves no
    // gap, so the epic card is at 1 and the league's card at 2, in the order of the rewards.
    ASSERT_EQ(loot.Cards.size(), 3 + 2 * MasterCatalog::GetChest("lcRally").PredeterminedCardStacks.size())
        << "v_ral#8, an epic card, a card of the street league, and those of both crates";
    EXPECT_EQ(loot.Cards[1]->BaseData()->RarityId(), RarityId::Epic);
    // The league's card may be of any rarity. The number of cards depends on the rarity and on the player's level.
    static constexpr int atLevelFive[] = {18, 6, 2, 1};
    const InventoryCardData& leagueCard = *loot.Cards[2];
    // The rarity's number is the index, so the table must follow the order of RarityId, and a
    // number above 3 would read past its end.
    EXPECT_EQ(leagueCard.Amount, atLevelFive[static_cast<int>(leagueCard.BaseData()->RarityId())]);
}

}  // namespace
}  // namespace vexa
