/*
 * Checks how statistics take updates, tell listeners, and are stored, and how the inventory and
 * the builds behave for the signed-in player. Updates go through the one StatsManager, which finds
 * the statistic by its id and lets it combine the update with its total in its own way. Listeners
 * hear of real changes only. The manager is shared by all tests, and the fixture gives it a fresh
 * record before each one.
 */
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class StatisticsTest : public SignedIn {
protected:
    StatsManager& Hub = StatsManager::Instance();
    template <class T>
    T& Of(const char* id) {
        // A wrong id or a wrong kind throws here, so a test can't go on with a statistic it didn't
        // mean.
        return dynamic_cast<T&>(*Hub.StatDictionary.at(id));
    }
};

// The updates of some statistics that a listener has heard of.
struct Heard {
    std::vector<std::string> Updates;
    // The listener keeps a pointer to this object, so a Heard must stay in place for as long as
    // its statistics are updated.
    explicit Heard(StatsManager& hub, std::vector<const char*> ids) {
        GameEventListener& listener = Object::Create("Listener").Add<GameEventListener>();
        for (const char* id : ids) listener.Stats.push_back(hub.StatDictionary.at(id));
        listener.ResponseAction = [this](const Stat& update, const Stat& total) {
            Updates.push_back(update.Id + ">" + total.Id);
        };
        listener.UnRegisterListeners();  // must do no harm, although nothing is registered yet
        listener.RegisterListeners();
    }
};

TEST_F(StatisticsTest, EachKindTakesUpdatesItsOwnWay) {
    Hub.Count("RaceCount", 2.5f);
    Hub.Count("RaceCount", -1);
    // A cumulative statistic adds negative amounts too: 2.5 - 1 = 1.5.
    EXPECT_EQ(Of<CumulativeStat>("RaceCount").Amount, 1.5f);

    Heard heard(Hub, {"BestAirTime", "TutorialCupComplete"});
    Hub.UpdateStat(MaxStat("BestAirTime", 3));
    Hub.UpdateStat(MaxStat("BestAirTime", 3));
    Hub.Complete("TutorialCupComplete");
    Hub.Complete("TutorialCupComplete");
    // Four updates were sent, but the second of each pair repeats what is already known.
    EXPECT_EQ(heard.Updates.size(), 2u) << "an update that changes nothing isn't told";
    EXPECT_TRUE(Hub.IsCompleted("TutorialCupComplete"));
    Hub.Count("NoSuchStatistic");  // does nothing

    MinStat fastest("Fastest");
    // The first time must count although nothing was recorded before it. Then 50 is slower and
    // ignored, and 30 replaces 40.
    for (const float seconds : {40.0f, 50.0f, 30.0f}) {
        MinStat update("Fastest", seconds);
        fastest.UpdateStat(update);
    }
    EXPECT_EQ(fastest.Amount, 30);
}

TEST_F(StatisticsTest, WhatOneCarDoesAlsoCountsForAllCarsTogether) {
    Heard heard(Hub, {"TsubameStats", "OverallCarStats"});
    CarStat update("TsubameStats");
    update.TotalDriftPoints = 149;
    update.TotalAirTime = 1.2f;
    Hub.UpdateStat(update);
    // The manager rewrites the id of the caller's object, so an update can't be sent a second time
    // as it is.
    EXPECT_EQ(update.Id, "OverallCarStats") << "the same update goes on to all cars";
    EXPECT_EQ(Of<CarStat>("TsubameStats").TotalDriftPoints, 149);
    EXPECT_EQ(Of<CarStat>("OverallCarStats").TotalDriftPoints, 149);
    // The single car is told first, then the total, each with its own id.
    EXPECT_EQ(heard.Updates,
              (std::vector<std::string>{"TsubameStats>TsubameStats", "OverallCarStats>OverallCarStats"}));

    // What counts only for all cars together changes no single car.
    CarStat overall("OverallCarStats");
    overall.TotalJumps = 1;
    Hub.UpdateStat(overall);
    EXPECT_EQ(Of<CarStat>("TsubameStats").TotalJumps, 0);

    Hub.Count("TsubameStats", 5);  // refused: a car's statistics hold more than one number
    EXPECT_EQ(Of<CarStat>("TsubameStats").TotalDriftPoints, 149);
}

TEST_F(StatisticsTest, TheStoredTextBringsEverythingBack) {
    LeagueStat league("StreetLeagueStats");
    league.CupsWon = 3;
    Hub.UpdateStat(league);
    Hub.Count("CoinsEarned", 1234.5f);
    Hub.Complete("TutorialCupComplete");
    const std::string text = Hub.SerializeJSON();
    const auto before = Hub.Record();
    const auto after = Hub.Initialize(text, /*dailyObjectives=*/nullptr);
    EXPECT_TRUE(Same(*before, *after));
    // Only the street league was updated; the total over all leagues grew along with it and was
    // stored too.
    EXPECT_EQ(after->OverallLeagueStats.CupsWon, 3);
    // Unreadable text throws, unlike the empty text in the fixture, which gives a fresh record.
    EXPECT_THROW(Hub.Initialize("not a stored text", nullptr), std::runtime_error);
}

TEST_F(StatisticsTest, CardsOfOneKindBecomeOneStack) {
    const auto part = std::make_shared<InventoryPartData>("p", /*amount=*/5, /*statLevel=*/4);
    Player->Inventory.AddPart(part);
    EXPECT_EQ(Player->Inventory.CarPartDatas.front(), part);
    EXPECT_EQ(Counted("PartsUnlocked"), 1);
    Player->Inventory.AddPart(std::make_shared<InventoryPartData>("p", 3));
    // The new cards join the first stack, 5 + 3 = 8, which keeps its own level. PartsUnlocked
    // counts kinds of parts, so it stays at 1.
    EXPECT_EQ(part->Amount, 8);
    EXPECT_EQ(part->StatLevel, 4);
    EXPECT_EQ(Counted("PartsUnlocked"), 1);

    Player->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_str#1", 1), nullptr,
                                        std::make_shared<InventoryCustomizationData>("col#1", 1)});
    EXPECT_EQ(Counted("CardsEarned"), 3) << "each entry of the list counts as one, even an empty one";
    EXPECT_TRUE(Player->Inventory.HasCard("v_str#1"));
    // Customizations are kept apart from cards, so each of the two questions finds only its own
    // kind.
    EXPECT_FALSE(Player->Inventory.HasCard("col#1"));
    EXPECT_TRUE(Player->Inventory.HasCustomization("col#1"));
    // The player owns a single car, so the random choice has one possible result.
    EXPECT_EQ(PlayerInventory::GetRandomOwnedCarId(), "v_str#1");
}

TEST_F(StatisticsTest, APlayerWithoutABuildRacesTheLeaguesDefaultBuild) {
    ASSERT_TRUE(Player->PlayerBuilds.PlayerCarBuilds.empty());
    EXPECT_EQ(Player->PlayerBuilds.ActiveBuild()->Car->Id, "v_str#1");
    // An empty entry in the list must lead to the default build just as an empty list does.
    Player->PlayerBuilds.PlayerCarBuilds = {nullptr};
    EXPECT_EQ(Player->PlayerBuilds.ActiveCar().Id, "v_str#1");
}

}  // namespace
}  // namespace vexa
