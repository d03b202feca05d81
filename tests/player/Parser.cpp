/*
 * Checks that player records survive the way to stored text and back, and that records of older
 * versions are brought up to date. The parser tests compress known values, compare the exact text,
 * and parse it again; others hand in damaged or short text and check what is thrown, reported or
 * filled in. The migration tests change the signed-in player in place, starting from a given
 * content version. Both rest on the fixture's clock standing still, so times worked out in a test
 * and in the parser agree to the second.
 */
#include "backend/ServerAPI.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerDataMigrationManager.h"
#include "player/record/PlayerDataParser.h"
#include "player/saving/PlayerDataServiceClient.h"
#include "protocol/CompactText.h"
#include "tests/player/SignedIn.h"

namespace vexa {

using ParserTest = SignedIn;

TEST_F(ParserTest, WritesCardsAsCompactTexts) {
    const PlayerDataParser parser;
    // A card's text begins with its id, amount, level and perk level.
    InventoryPartData part("cp_eng#1", 12, 3);
    EXPECT_EQ(parser.CompressCarPartData(part), "cp_eng#1|12|3|0|");
    // Parsing is checked against the same literal as writing, so the two directions can't drift
    // apart together.
    EXPECT_TRUE(Same(*parser.ParseCarPartDataFromString("cp_eng#1|12|3|0|"), part));

    // A car's text also has its three colours, each with a colon behind it, then its skin and its trophies.
    auto car = std::make_shared<InventoryCarData>("v_str#3", 5, 2);
    car->ColorIds = {"", "green", ""};  // painted in the second channel only
    car->Trophies = 80;
    // The three colours "", "green" and "" become ":", "green:" and ":", which join to ":green::".
    // The empty skin then leaves two bars side by side before the 80.
    EXPECT_EQ(parser.CompressCarData(*car), "v_str#3|5|2|0|:green::||80");
    EXPECT_TRUE(Same(*parser.DecompressCarData(parser.CompressCarData(*car)), *car));
    // Trophies that are missing or negative read as 0, and a text that ends after the perk level
    // is still accepted.
    EXPECT_EQ(parser.DecompressCarData("v_str#3|5|2|0|red:|skin")->Trophies, 0);
    EXPECT_EQ(parser.DecompressCarData("v_str#3|5|2|0|red:|skin|-80")->Trophies, 0);
    EXPECT_EQ(parser.DecompressCarData("v_str#3|5|2|0")->Amount, 5);

    CarPartBuild build{"street", car, {std::make_shared<InventoryPartData>(part)}};
    // A build names its car and parts by id alone; their amounts and levels stay out of the text.
    // The colours do go along with the build.
    EXPECT_EQ(parser.CompressCarPartBuild(build), "street|v_str#3|cp_eng#1|:green::||");

    // The id and a numeric amount are the least a car needs. The parser throws for these texts
    // instead of returning a half-filled car.
    for (const char* broken : {"", "v_str#3", "v_str#3|many|1|0"})
        EXPECT_THROW(parser.DecompressCarData(broken), std::invalid_argument) << broken;
}

TEST_F(ParserTest, OpponentsBuildsKeepTheirParts) {
    // Part ids are joined by colons. Of the three here, p_gone yields no part, and it must neither
    // leave an empty entry in Parts nor cost the build its other two.
    const auto builds =
        PlayerDataParser().DecompressCarPartBuildForOpponent({"street|v_str#3|cp_eng#1:p_gone:cp_tir#2|:::||"});
    ASSERT_EQ(builds.size(), 1u);
    ASSERT_EQ(builds[0]->Parts.size(), 2u);
    EXPECT_EQ(builds[0]->GetPartData(CarPartType::Engine)->Id, "cp_eng#1");
    EXPECT_EQ(builds[0]->GetPartData(CarPartType::Tires)->Id, "cp_tir#2");
}

TEST_F(ParserTest, ReadsModifiersWithADecimalPointOrComma) {
    const PlayerDataParser parser;
    // Whole numbers must be written with all their digits, without a decimal point or an exponent.
    // The large value would show a change to the scientific form.
    const std::vector<PlayerModifier> modifiers = {{"a", 1800000000}, {"b", 0.25}, {"c", -3}};
    const auto texts = parser.CompressModifiers(modifiers);
    EXPECT_EQ(texts, (std::vector<std::string>{"a|1800000000", "b|0.25", "c|-3"}));
    EXPECT_TRUE(Same(parser.DecompressModifiers(texts), modifiers));
    // A parser that stopped at the comma would give 0 here. The exact comparison works because
    // 0.25 has an exact binary form.
    EXPECT_EQ(parser.DecompressModifiers({"b|0,25"})[0].Value, 0.25);
}

TEST_F(ParserTest, MendsChestPoints) {
    const PlayerDataParser parser;
    const auto cars = Player->Inventory.CarDatas;
    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    // Read once for all texts. The clock is driven by hand, so the parser sees the same second as
    // this test.
    const int now = TimeUtils::CurrentTime();
    // The fields are silver points, silver chests, gold points, gold chests, the tank's points, and the time at which
    // the tank last got some. The leagues' chests would come next. They are missing here, so new ones are made.
    for (const char* text : {"", "1|2|3", "10|1|2|0|x|"}) {
        // The texts are empty, cut short before the tank, and complete but for an unreadable tank
        // and an empty time. In each case the player gets a full tank rather than an empty one.
        const LootBoxData data = parser.ParseLootBoxData(text, cars);
        EXPECT_EQ(data.UnclaimedChestPoints, Gval::maxChestPoints) << text;
        ASSERT_EQ(data.LastLeagueLootboxGenerationTime.size(), leagues) << text;
        // Each league has its first chest at once. The wait for the second one begins later from league to league.
        EXPECT_EQ(data.LastLeagueLootboxGenerationTime[1],
                  now + Gval::leagueChestCycleTime / static_cast<int>(leagues));
        EXPECT_EQ(data.LeagueLootboxAvailable, std::vector<std::uint8_t>(leagues, 1));
        EXPECT_EQ(data.LeagueLootboxCarId.size(), leagues);
    }
    LootBoxData data = parser.ParseLootBoxData("95|1|7|2|40|1699999000", cars);
    // Newly made chests are all available. Marking one as taken makes this data differ from them,
    // so the comparison below fails if the parser makes new chests instead of reading the stored
    // ones.
    data.LeagueLootboxAvailable[0] = 0;
    EXPECT_TRUE(Same(parser.ParseLootBoxData(parser.CompressLootBoxData(data), cars), data));
}

TEST_F(ParserTest, BringsTheWholeRecordBack) {
    const PlayerDataParser parser;
    const auto player = PlayerDataService::ReadTemplate("catalog/new-player.json");
    player->Profile = {"id", "Ann", "FI", "a", true, true, 7};
    const PlayerDTO sent = parser.CompressPlayerData(*player);
    // The record passes through JSON text as well, so a field that either conversion drops would
    // show up below.
    const auto again = parser.ParsePlayerData(FromJson<PlayerDTO>(ToJson(sent, JsonStyle::Wire)));
    // `sent` itself would differ: ParsePlayerData adds what a record lacks, such as the leagues' chests.
    EXPECT_TRUE(Same(parser.CompressPlayerData(*again), parser.CompressPlayerData(*parser.ParsePlayerData(sent))));
    EXPECT_TRUE(Same(again->Profile, player->Profile));
    // The next check indexes the first build, so an empty list has to end the test here.
    ASSERT_FALSE(again->PlayerBuilds.PlayerCarBuilds.empty());
    // This compares pointers, not contents. An equal copy would fail, and changes to the garage's
    // car would then not reach the build.
    EXPECT_EQ(again->PlayerBuilds.PlayerCarBuilds[0]->Car, again->Inventory.CarDatas[0])
        << "the build's car is the one in the garage";
}

TEST_F(ParserTest, LeavesOutOnlyWhatItCannotRead) {
    const PlayerDataParser parser;
    PlayerDTO record = parser.CompressPlayerData(*PlayerDataService::ReadTemplate("catalog/new-player.json"));
    const PlayerDTO whole = record;
    // The broken car stands in front, so the readable cars behind it show that reading goes on
    // after a failure.
    record.Inventory->Cars.insert(record.Inventory->Cars.begin(), "v_ral#1|many|1|0|");
    record.Inventory->CarParts.emplace_back("");
    record.Progression->Modifiers.emplace_back("a|b");
    record.Wallet->Boxes = {"fcDaily|x|9"};
    Problems unreadable;
    const auto player = parser.ParsePlayerData(record, &unreadable);
    // The texts are listed in the order in which the parser meets them: modifiers, parts, cars,
    // then boxes. Reading the sections in another order changes this list.
    EXPECT_EQ(unreadable, (Problems{"a|b", "", "v_ral#1|many|1|0|", "fcDaily|x|9"}));
    EXPECT_EQ(player->Wallet.FreeLootBox.Id, "fcDaily");
    // Only the two broken entries may be gone; the rest of the inventory must equal what it was
    // before the damage.
    EXPECT_TRUE(Same(parser.CompressPlayerInventoryToDTO(player->Inventory), *whole.Inventory));
}

TEST_F(ParserTest, NobodyWaitsLongerForAFreeChestThanItsUnlockTime) {
    const PlayerDataParser parser;
    PlayerDTO record = parser.CompressPlayerData(*PlayerDataService::ReadTemplate("catalog/new-player.json"));
    record.Wallet->Boxes = {"fcDaily|1|2000000000|"};  // opens in the year 2033
    const LootChestData chest = parser.ParsePlayerData(record)->Wallet.FreeLootBox;
    // The wait is cut to one full unlock time counted from now. It isn't dropped, so the chest
    // doesn't open at once.
    EXPECT_EQ(chest.OpensAt(), TimeUtils::CalculateTargetTime(chest.BaseData().BoxUnlockTime));
}

TEST_F(ParserTest, KeepsTimesOfALaterCentury) {
    const PlayerDataParser parser;
    // 4000000000 is more than a signed 32-bit integer can hold (2147483647), so the time must stay
    // in a wider type both in the text and in the chest.
    const LootChestData chest("fcDaily", ChestTypes::Free, 4'000'000'000, LootChestStates::Idle);
    EXPECT_EQ(parser.ParseLootChestData(parser.CompressLootChestData(chest)).ReadyTime, 4'000'000'000);
}

TEST_F(ParserTest, ReadsARecordThatLacksEverything) {
    const auto player = PlayerDataParser().ParsePlayerData(PlayerDTO());
    EXPECT_EQ(player->Progression.Level, 1);
    EXPECT_EQ(player->Wallet.Currencies.size(), 3u);  // coins, gems, and one that isn't used
    // Even an empty record gets one build, but its car is null. Code that takes the first build
    // must expect that.
    ASSERT_EQ(player->PlayerBuilds.PlayerCarBuilds.size(), 1u);
    EXPECT_EQ(player->PlayerBuilds.PlayerCarBuilds[0]->Car, nullptr);
    EXPECT_FALSE(player->Wallet.LootBoxData.LeagueLootboxAvailable.empty());
}

using MigrationTest = SignedIn;

// Counts the entries with this id, not the amount of money, so that an entry added twice can be
// seen.
static int Count(const PlayerData& player, std::string_view currency) {
    return static_cast<int>(std::ranges::count(player.Wallet.Currencies, currency, &Currency::Id));
}

TEST_F(MigrationTest, RunsTheStepsAboveTheStoredVersion) {
    const PlayerDataMigrationManager migrations;
    const std::string before = ToJson(*Player).Text();
    // Version 12 is the present one, so no step runs and the player's text stays the same.
    migrations.Migrate(*Player, /*contentVersion=*/12);
    EXPECT_EQ(ToJson(*Player).Text(), before);
    // The steps don't look whether their work is already done; this one adds a second entry. Only
    // the stored version keeps a step from running twice, so it has to be right.
    migrations.Migrate(*Player, 11);
    EXPECT_EQ(Count(*Player, "CC"), 2) << "a new player has this currency, and the step to version 12 adds it";

    Player->Progression.LeaguesProgression = {{.Id = "street", .Trophies = 5}, {.Id = "rally"}, {.Id = "touring"}};
    migrations.Migrate(*Player, 7);
    ASSERT_EQ(Player->Progression.LeaguesProgression.size(), 1u)
        << "from version 8 on, all leagues share the first entry";
    EXPECT_EQ(Player->Progression.LeaguesProgression[0].Trophies, 5);
    // The trophies of the first league are kept, while its difficulty, which wasn't set above,
    // becomes the starting value.
    EXPECT_EQ(Player->Progression.LeaguesProgression[0].DifficultyMultiplier, GameConfig::InitialDifficulty("street"));
}

TEST_F(MigrationTest, LeadsTheOldestRecordToThePresent) {
    Player->Wallet.Currencies = {{"SC", 0}};
    Player->Progression.Modifiers = {{"CommercialBreaksDisabled", 1}, {"CommercialBreaksDisabled", 2}};
    Player->Mailbox.PlayerMessages.resize(3);
    // The three messages cover the cases: a reward with an event placement, a reward alone, and
    // neither. The migration derives each message's type from these, and the placement decides
    // when both are there.
    Player->Mailbox.PlayerMessages[0].PendingReward.emplace();
    Player->Mailbox.PlayerMessages[0].EventPlacement.emplace();
    Player->Mailbox.PlayerMessages[1].PendingReward.emplace();
    PlayerDataMigrationManager().Migrate(*Player, 0);

    EXPECT_TRUE(Player->PlayerStatistics->AllTutorialsComplete.Completed);
    EXPECT_EQ(Player->PlayerStatistics->TutorialRacesFinished.Amount, 3) << "all races of the first cup";
    EXPECT_EQ(Count(*Player, "ET"), 1);
    EXPECT_TRUE(Player->Progression.GetModifier("EventTicketGain"));
    EXPECT_TRUE(Player->Progression.GetModifier("InterstitialProgress"));
    EXPECT_EQ(Player->Progression.GetModifier("CommercialBreaksDisabled")->Value, 1) << "the first of the two stays";
    // Two equal modifiers became one, and the steps added two others: 2 - 1 + 2 = 3.
    EXPECT_EQ(Player->Progression.Modifiers.size(), 3u);
    EXPECT_EQ(Player->Progression.LeaguesProgression.size(), 1u);
    EXPECT_EQ(Player->Mailbox.PlayerMessages[0].Type, MailboxMessageType::EVENTREWARDMESSAGE);
    EXPECT_EQ(Player->Mailbox.PlayerMessages[1].Type, MailboxMessageType::PENDINGREWARDMESSAGE);
    EXPECT_EQ(Player->Mailbox.PlayerMessages[2].Type, MailboxMessageType::PLAYERMAILBOX);
}

}  // namespace vexa
