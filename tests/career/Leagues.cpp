#include "career/Leagues.h"

#include "app/Boot.h"
#include "backend/ContentVersionConstants.h"
#include "career/CupManager.h"
#include "career/RacePay.h"
#include "career/RivalsManager.h"
#include "career/events/EventRaceManager.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "gamedata/MasterCatalog.h"
#include "garage/Fitting.h"
#include "multiplayer/MultiplayerController.h"
#include "player/CatalogOpponents.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/PlayerDataServiceClient.h"
#include "progression/RewardClaims.h"
#include "progression/rewards/UIRewardItem.h"
#include "protocol/Limits.h"
#include "race/results/RaceRewardPanel.h"
#include "race/rules/SettleRace.h"
#include "reports/GuestRace.h"
#include "reports/PaperRace.h"
#include "server/relay/RelayRace.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

namespace vexa {
namespace {

class Career : public testing::Test {
protected:
    void SetUp() override {
        ConnectRooms();
        Preferences::DeleteAll();
        GuestRace::SignIn();
        for (const char* id : {"v_str#3", "v_ral#1"}) Cars.push_back(std::make_shared<InventoryCarData>(id, 10));
        PlayerData::Self->Inventory.CarDatas = Cars;
        ASSERT_TRUE(Leagues::Drive(Cars[0]));
        StatsManager::Instance().Complete("TutorialControlsComplete");
        CupManager::Instance().Initialize("street");
    }
    void TearDown() override {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    static int& Trophies() { return PlayerData::Self->Progression.CareerTrophies; }
    static const RacingLeague& League(const char* id) { return MasterCatalog::GetLeague(id); }

    std::vector<std::shared_ptr<InventoryCarData>> Cars;
};

TEST_F(Career, ACarsPowerIsThatOfTheBuildItWouldRaceIn) {
    const PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    const int alone = builds.PowerOf(Cars[0]);
    const int elsewhere = builds.PowerOf(Cars[1]);
    const auto engine = std::make_shared<InventoryPartData>("cp_eng#1", 1, 2);
    const int added = builds.PowerOf(engine);
    EXPECT_GT(added, 0);
    builds.ActiveBuild()->Fit(engine);
    EXPECT_EQ(builds.PowerOf(Cars[0]), alone + added);
    EXPECT_EQ(builds.PowerOf(engine), added);
    EXPECT_EQ(builds.PowerOf(Cars[0]), builds.ActiveBuild()->GetBuildSpecValue());
    EXPECT_EQ(builds.PowerOf(Cars[1]), elsewhere) << "another league's parts";
}

TEST_F(Career, APartThatWasWonWaitsUntilThePlayerFitsIt) {
    auto& service = Object::Create("Services").Add<PlayerDataServiceClient>();
    const auto comeBack = [&] {
        PlayerDTO stored = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
        stored.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
        PlayerData::Self = service.ParsePlayerData(stored);
    };
    const auto part = [](int number) { return PlayerData::Self->Inventory.CarPartDatas.at(number); };
    Trophies() = League("rally").UnlockTrophyRequirement;
    PlayerData::Self->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>("v_str#1", 10));
    for (const char* id : {"cp_eng#1", "cp_eng#5"})
        PlayerData::Self->Inventory.CarPartDatas.push_back(std::make_shared<InventoryPartData>(id, 1));

    comeBack();
    ASSERT_TRUE(ChooseCar(PlayerData::Self->Inventory.CarDatas.back()));
    EXPECT_TRUE(PlayerData::Self->PlayerBuilds.ActiveBuild()->Parts.empty());
    EXPECT_EQ(BetterParts(), std::vector{part(0)});
    EXPECT_FALSE(FitPart(part(1))) << "for a league where he hasn't raced yet";
    ASSERT_TRUE(FitPart(part(0)));
    EXPECT_TRUE(BetterParts().empty());

    comeBack();
    ASSERT_TRUE(Leagues::Enter(League("rally")));
    EXPECT_TRUE(IsFitted(*part(0))) << "in the car that waits in its league";
    EXPECT_EQ(BetterParts(), std::vector{part(1)});
}

TEST_F(Career, APartThatNobodyWouldFeelIsNoReasonToStop) {
    const auto& build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    build->Car->Amount = 0;
    build->Car->StatLevel = 5;
    build->Fit(std::make_shared<InventoryPartData>("cp_sus#1", 1));
    const auto better = std::make_shared<InventoryPartData>("cp_sus#2", 1);
    PlayerData::Self->Inventory.CarPartDatas = {better};
    EXPECT_EQ(BetterParts(), std::vector{better});
    EXPECT_TRUE(NoticeableParts().empty());
    better->StatLevel = 4;
    EXPECT_EQ(NoticeableParts(), std::vector{better});
}

TEST_F(Career, AnotherCarIsOfferedOnlyWhenItCanBecomeStronger) {
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 100000});
    auto& cars = PlayerData::Self->Inventory.CarDatas;
    const auto own = cars[0];
    own->Amount = 0;
    own->StatLevel = 5;
    own->UpdateSpec();
    cars[1]->Amount = 1000;
    EXPECT_EQ(StrongerCar(), nullptr) << "another league's car";
    cars.push_back(std::make_shared<InventoryCarData>("of another version", 1000));
    EXPECT_EQ(StrongerCar(), nullptr);
    cars.push_back(std::make_shared<InventoryCarData>(own->Id, 99, 1));
    EXPECT_EQ(StrongerCar(), nullptr) << "it stays weaker with all its cards";
    cars.back()->Amount = 1000;
    EXPECT_EQ(StrongerCar(), cars.back());
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 2000});
    EXPECT_EQ(StrongerCar(), nullptr) << "and with all his coins";
    cars.back()->StatLevel = 6;
    cars.back()->Amount = 0;
    cars.back()->UpdateSpec();
    EXPECT_EQ(StrongerCar(), cars.back()) << "it only has to be driven";
}

TEST_F(Career, EachLeagueIsRacedInItsOwnCar) {
    EXPECT_FALSE(Leagues::Enter(League("rally"))) << "still closed";
    EXPECT_FALSE(ChooseCar(Cars[1]));
    EXPECT_EQ(PlayerData::Self->PlayerBuilds.ActiveBuild()->Car, Cars[0]);

    Trophies() = League("rally").UnlockTrophyRequirement;
    ASSERT_TRUE(Leagues::Enter(League("rally")));
    EXPECT_EQ(PlayerData::Self->PlayerBuilds.ActiveBuild()->Car, Cars[1]);
    CupManager& cups = CupManager::Instance();
    EXPECT_EQ(cups.ActiveLeague->Id, "rally");
    EXPECT_EQ(cups.ActiveRace->BaseData.LeagueId, "rally");
    for (const auto& opponent : *cups.ActiveRace->RaceInfo.OpponentData)
        EXPECT_EQ(opponent->Build.Car->BaseData()->League->Id, "rally") << opponent->Name;

    // The car leads back to its league, whose build has waited.
    ASSERT_TRUE(ChooseCar(Cars[0]));
    EXPECT_EQ(cups.ActiveLeague->Id, "street");
    EXPECT_EQ(PlayerData::Self->PlayerBuilds.PlayerCarBuilds.size(), 2u);
    EXPECT_FALSE(Leagues::Enter(League("drift"))) << "not yet";
}

TEST_F(Career, TrophiesThatWereWonLeadToTheNextLeague) {
    const struct {
        int Now, Won;
        const char* Goal;
    } cases[] = {
        {240, 50, "Rally 240/300"}, {310, 50, "Rally is open!"}, {2400, 50, "Touring 2,400/2,500"}, {9000, 50, ""}};
    for (const auto& c : cases) {
        Trophies() = c.Now;
        Object& page = *Instantiate("widgets/race/cup-result");
        auto& panel = *page.GetInChildren<RaceRewardPanel>(InactiveToo);
        panel.Initialize(0, {{"trophies", RewardType::Trophies, c.Won}}, {});
        const ProgressBar& goal = *page.GetInChildren<UIRewardItem>(InactiveToo)->Goal;
        EXPECT_EQ(goal.Owner().ActiveSelf() ? goal.inspBarValueText->Value : "", c.Goal);
        page.DestroyNow();
    }
}

TEST_F(Career, ARacesRewardsTellHowManyCratePointsAreLeft) {
    const struct {
        int Career, Left;
        const char* Note;
    } cases[] = {{500, 200, ""}, {900, 165, "165 left to win"}, {900, 0, "Out of crate points. More in "}};
    for (const auto& c : cases) {
        Trophies() = c.Career;
        PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints = c.Left;
        Object& page = *Instantiate("widgets/race/cup-result");
        auto& panel = *page.GetInChildren<RaceRewardPanel>(InactiveToo);
        std::vector<RewardDataDTO> rewards{{"trophies", RewardType::Trophies, 50}};
        if (c.Left > 0) rewards.push_back({"silverChestPoints", RewardType::SilverChestPoints, 35});
        panel.Initialize(0, rewards, {});
        const Text& alone = *panel.unclaimedChestTokensText;
        EXPECT_EQ(alone.Owner().ActiveSelf(), c.Left == 0) << c.Career;
        const std::string note =
            c.Left > 0 ? dynamic_cast<UIRewardItem&>(*panel.inspUIRewardItemCollection->Items.back()).Note->Value
                       : alone.Value;
        EXPECT_EQ(note.empty(), *c.Note == 0) << note;
        EXPECT_TRUE(note.starts_with(c.Note)) << note;
        page.DestroyNow();
    }
}

TEST_F(Career, APlacePaysTheSameWhateverHasBeenWon) {
    for (const int won : {0, 2499, 9000}) {
        const int pay[] = {Limits::TrophiesOfRace, 45, 35, 25, 15, 5};
        for (int place = 0; place < 6; ++place) {
            Trophies() = Cars[0]->Trophies = won;
            SettleRace(*DriveOnPaper(place));
            EXPECT_EQ(Trophies() - won, pay[place]) << won << ", place " << place + 1;
            EXPECT_EQ(Cars[0]->Trophies - won, pay[place]) << won << ", place " << place + 1;
            EXPECT_EQ(CupManager::Instance().LastReward->Trophies, pay[place]) << "told otherwise";
        }
    }
}

// The game may be killed before the place is sure, or right after the pay was saved.
TEST_F(Career, AnOnlineRaceIsPaidOnce) {
    for (const bool isKilled : {true, false}) {
        const auto race = DriveOnPaper(1);
        race->BaseData.RaceType = RaceType::Multiplayer;
        PlayerData::Self->Progression.Modifiers.clear();
        const int before = Trophies();
        OweRace(*race);
        EXPECT_EQ(Trophies(), before);
        if (!isKilled) SettleRace(*race);
        const int settled = Trophies();
        EXPECT_EQ(settled > before, !isKilled);

        const std::string id = std::exchange(PlayerData::Self->Profile.Id, "a sister on the same device");
        RacePay::PayOwed();
        EXPECT_EQ(Trophies(), settled) << "it isn't hers";
        OweRace(*race);
        PlayerData::Self->Profile.Id = id;
        RacePay::PayOwed();
        const int paid = Trophies();
        EXPECT_EQ(paid > settled, isKilled);
        RacePay::PayOwed();
        EXPECT_EQ(Trophies(), paid);
    }
}

TEST_F(Career, OnlineTheListMarksDriversOnTheRoadAndThoseThatLeft) {
    const auto race = DriveOnPaper(0);
    race->BaseData.RaceType = RaceType::Multiplayer;
    auto& home = race->Results.FinalPositions;
    for (std::size_t i = 2; i < home.size(); ++i) *home[i] = PlayerLapTimes(home[i]->Competitor(), 1);
    home[3]->Competitor()->Owner().SetActive(false);
    const std::size_t all = home.size();
    home.resize(2);
    EXPECT_EQ(RateRace(*race).size(), 2u);
    const CupRows rows = RateRace(*race, true);
    ASSERT_EQ(rows.size(), all);
    for (std::size_t i = 0; i < rows.size(); ++i)
        EXPECT_EQ(rows[i]->End, i < 2 ? RaceEnd::Home : i + 1 < all ? RaceEnd::StillRacing : RaceEnd::Left) << i;
    EXPECT_EQ(rows.back()->TrophyGain, 0);
    EXPECT_EQ(RateRace(*race).front()->TrophyGain, rows.front()->TrophyGain);
}

TEST_F(Career, GhostsStandByTheTimesThatTheyWereRecordedWith) {
    const auto race = DriveOnPaper(0);  // in a minute
    race->BaseData.RaceType = RaceType::ChampionshipSprint;
    const float times[] = {62, 0, 55, 61, 58};
    for (std::size_t i = 0; i < 5; ++i) race->BaseData.Opponents.at(i)->Time = times[i];
    const int before = Trophies();
    const RaceSettlement& settled = SettleRace(*race);
    std::vector<float> order;
    for (const auto& row : settled.Results) order.push_back(row->TotalTime);
    EXPECT_EQ(order, (std::vector<float>{55, 58, 60, 61, 62, CompetitorData::NotFinished}));
    EXPECT_EQ(settled.PlayersPlace, 2);
    EXPECT_FALSE(race->Results.RaceWon);
    EXPECT_EQ(Trophies(), before);
    EXPECT_NE(CupManager::Instance().ActiveRace, race) << "the cup goes on";
}

TEST_F(Career, OnlyTimesThatCanBeCount) {
    const float& total =
        dynamic_cast<LeagueStat&>(*StatsManager::Instance().StatDictionary.at(StatIds::OVERALL_LEAGUE_STATS))
            .TotalRaceTime;
    const float before = total;
    for (const float time : {1.8e9f, -5.0f}) {
        const auto race = DriveOnPaper(0);
        const auto own = std::make_shared<PlayerLapTimes>(race->Player.PlayerCar, 1);
        own->AddLapTime(time);
        race->Results.LapTimes->front() = race->Results.FinalPositions.front() = own;
        SettleRace(*race);
        EXPECT_EQ(total, before);
    }
}

TEST_F(Career, TheLeaguesCrateIsWonOnceInTheCarThatItNames) {
    LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    box.LeagueLootboxAvailable.assign(MasterCatalog::AllLeagues().size(), true);
    box.LeagueLootboxCarId.assign(box.LeagueLootboxAvailable.size(), "v_str#3");
    box.LastLeagueLootboxGenerationTime.assign(box.LeagueLootboxAvailable.size(), TimeUtils::CurrentTime());
    EXPECT_EQ(Leagues::CrateCar(League("rally")), "") << "closed leagues have none";
    SettleRace(*DriveOnPaper(1));
    EXPECT_EQ(Cars[0]->Amount, 10) << "only the winner gets it";
    for (int race = 0; race < 2; ++race) {
        SettleRace(*DriveOnPaper(0));
        EXPECT_EQ(Cars[0]->Amount, 10 + Leagues::CrateCards("v_str#3"));
    }
    EXPECT_GT(Leagues::NextCrate(League("street")), TimeUtils::CurrentTime());
    // A car that can't race there can't be asked for either.
    Trophies() = 300;
    EXPECT_EQ(Leagues::CrateCar(League("rally")), "v_ral#1");
}

TEST_F(Career, RoadsLeadToRanksAndOtherRivals) {
    RivalsManager& rivals = RivalsManager::Instance();
    const auto first = rivals.Standings();
    ASSERT_EQ(first.size(), 25u);
    const auto names = [](const std::vector<PlayerItemData>& rows) {
        std::set<std::string> all;
        for (const PlayerItemData& row : rows) all.insert(row.Name);
        return all;
    };
    EXPECT_EQ(names(first).size(), 25u);
    EXPECT_EQ(names(rivals.Standings()), names(first)) << "they stay";
    EXPECT_EQ(rivals.Nearest(2).size(), 2u);

    Trophies() = 500;
    int steps = 0;
    while (TakeCareerStep()) ++steps;
    EXPECT_EQ(steps, 5);
    EXPECT_EQ(PlayerData::Self->Progression.Rank, 1);
    for (const PlayerItemData& row : rivals.Standings())
        if (row.Id != "guest") EXPECT_GE(row.Trophies, 610) << row.Name;
}

TEST_F(Career, RivalsStandApartWhenTheRoadIsDriven) {
    for (const int trophies : {499, 700}) {  // its rewards aren't taken yet
        Trophies() = trophies;
        Preferences::DeleteAll();
        RivalsManager::Instance().Owner().DestroyNow();
        std::set<int> places;
        for (const PlayerItemData& row : RivalsManager::Instance().Standings()) places.insert(row.Trophies);
        EXPECT_GT(places.size(), 15u) << trophies;
    }
}

TEST_F(Career, RivalsSeenAtOnceWearDifferentHelmets) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    for (const Sprite& own : {Sprite(), sprites.Avatars[3]}) {  // he may not have chosen one
        PlayerData::Self->Profile.Avatar = own;
        Preferences::DeleteAll();
        RivalsManager::Instance().Owner().DestroyNow();
        for (const int trophies : {30, 250, 499}) {
            Trophies() = trophies;
            const auto rows = RivalsManager::Instance().Standings();
            ASSERT_EQ(rows.size(), 25u);
            for (std::size_t i = 1; i + 5 <= rows.size(); ++i) {
                std::set<Sprite> seen{sprites.GetPlayerAvatar(rows[0].Avatar)};
                for (std::size_t row = i; row < i + 5; ++row) seen.insert(sprites.GetPlayerAvatar(rows[row].Avatar));
                EXPECT_EQ(seen.size(), 6u) << "from " << rows[i].Name << " on";
            }
            EXPECT_EQ(std::ranges::find(rows, PlayerData::Self->Profile.Id, &PlayerItemData::Id)->Avatar, own);
        }
    }
}

TEST_F(Career, RivalsGoOnAfterAClockRanAhead) {
    const std::int64_t today = 1'700'000'000;
    TimeUtils::SaveServerTime(today + 3000LL * TimeUtils::DAY_AS_SECONDS);
    RivalsManager::Instance().FetchRivals();
    TimeUtils::SaveServerTime(today);
    RivalsManager::Instance().FetchRivals();
    TimeUtils::SaveServerTime(today + TimeUtils::DAY_AS_SECONDS);
    RivalsManager::Instance().FetchRivals();
    const Json kept = ParseJson(Preferences::GetString(RivalsManager::PREFS_RIVAL_JSON)).Value;
    EXPECT_EQ(kept["GrowAt"].AsInt(), TimeUtils::GetNextResetServerTime());
}

TEST_F(Career, NobodyBearsThePlayersName) {
    PlayerData::Self->Profile.Name = "Tess Underhill";
    for (int cup = 0; cup < 60; ++cup) {
        std::set<std::string> names{PlayerData::Self->Profile.Name};
        for (const auto& rival : GetOpponents(5)) EXPECT_TRUE(names.insert(rival->Profile.Name).second);
        EXPECT_EQ(names.size(), 6u);
    }
}

TEST_F(Career, DriversOfARaceDifferInFaceAndFlag) {
    for (int race = 0; race < 60; ++race) {
        std::set<std::string> faces, flags;
        for (const auto& rival : GetOpponents(5, 0, "", {"Tess Underhill"})) {
            EXPECT_TRUE(faces.insert(rival->Profile.Avatar).second) << rival->Profile.Name;
            EXPECT_TRUE(flags.insert(rival->Profile.CountryCode).second) << rival->Profile.Name;
        }
    }
}

TEST_F(Career, ADriverHasOneFaceAndOneFlagWhereverHeIsMet) {
    struct Member : server::RelayGuest {
        void Send(std::string_view) override {}
    };
    std::map<std::string, std::set<std::string>> drivers;
    const auto meet = [&](const auto& who) {
        if (who.Name != PlayerData::Self->Profile.Name) drivers[who.Name].insert(who.Avatar + " " + who.CountryCode);
    };
    for (const std::string& file : Files::List("ghosts"))
        for (const Json& ghost : Files::ReadJson(Files::Content() / (file + ".json")).Items())
            meet(*EventRaceManager::MakeOpponent(FromJson<GhostDTO>(ghost), {}));
    const std::vector<Sprite>& avatars = MasterCatalog::SpriteCatalog().Avatars;
    PlayerData::Self->Profile.Name = "Ada";
    CupManager& cups = CupManager::Instance();
    for (int day = 0; day < 40; ++day) {
        TimeUtils::SaveServerTime(1'700'000'000 + day * 86400);
        PlayerData::Self->Profile.Avatar = avatars[day % avatars.size()];
        Trophies() = 12 * day;
        for (const PlayerItemData& rival : RivalsManager::Instance().Standings()) meet(rival);
        for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
            cups.SetActiveCup(league.Id);
            for (const auto& row : cups.LineUp()) meet(*row);
        }
        cups.SetActiveCup("street");
        const auto race = DriveOnPaper(day % 6);
        for (const auto& row : SettleRace(*race).Results) meet(*row);

        const auto room = std::make_shared<relay::Room>("room " + std::to_string(day));
        room->AddBots(5, relay::User());
        for (const auto& bot : room->Clients) meet(*MultiplayerController::OpponentOf(*bot));
        Member host;
        server::RelayRoom online;
        online.Members = {&host};
        for (std::uint32_t id = 2; id < 7; ++id) {
            relay::Player bot(id);
            bot.ClientData = online.Bots.emplace_back(id, server::RelayRace::MakeBot(online, id, {})).ClientData;
            meet(*MultiplayerController::OpponentOf(bot));
        }
    }
    EXPECT_GT(drivers.size(), 80u);
    for (const auto& [name, looks] : drivers) EXPECT_EQ(looks.size(), 1u) << name;
}

TEST_F(Career, ANameIsAlwaysTheSamePerson) {
    const auto once = GetOpponents(1, 5, "street", {"Tess Underhill"}).front();
    const auto again = GetOpponents(6, 5, "rally", {"Tess Underhill"}).front();
    EXPECT_EQ(again->Profile.Name, "Tess Underhill");
    EXPECT_EQ(once->Profile.Id, again->Profile.Id);
    EXPECT_EQ(once->Profile.Avatar, again->Profile.Avatar);
    EXPECT_EQ(once->Profile.CountryCode, again->Profile.CountryCode);
    EXPECT_NE(once->PlayerBuilds.ActiveBuild()->Car->Id, again->PlayerBuilds.ActiveBuild()->Car->Id);
}

TEST_F(Career, EachOrdinaryCarHasItsDrivers) {
    std::set<std::string> driven;
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        for (const auto& driver : GetOpponents(400, 5, league.Id))
            driven.insert(driver->PlayerBuilds.PlayerCarBuilds.front()->Car->Id);
    for (const CarValues* car : MasterCatalog::AllCars())
        if (car->RarityId() <= RarityId::Rare) EXPECT_TRUE(driven.contains(car->Id)) << car->Name();
}

TEST_F(Career, DeclinedOffersToTripleRewardsCostNothing) {
    Object& page = *Instantiate("widgets/race/cup-result");
    auto& panel = *page.GetInChildren<RaceRewardPanel>(InactiveToo);
    panel.Initialize(0, {{"silverChestPoints", RewardType::SilverChestPoints, 35}}, {});
    panel.inspTripleOfferContainer->SetActive(true);
    panel.OnMissOutMultiplyClicked();
    EXPECT_FALSE(panel.inspTripleOfferContainer->ActiveSelf());
    EXPECT_EQ(dynamic_cast<UIRewardItem&>(*panel.inspUIRewardItemCollection->Items.back()).Reward.Amount, 35);
    page.DestroyNow();
}

}  // namespace
}  // namespace vexa
