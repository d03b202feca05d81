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
        constexpr int Cards = InventoryCarData::CardsToUnlock;
        StreetCar = std::make_shared<InventoryCarData>("v_str#3", Cards);
        RallyCar = std::make_shared<InventoryCarData>("v_ral#1", Cards);
        PlayerData::Self->Inventory.CarDatas = {StreetCar, RallyCar};
        ASSERT_TRUE(Leagues::Drive(StreetCar));
        StatsManager::Instance().Complete("TutorialControlsComplete");
        CupManager::Instance().Initialize("street");
    }
    void TearDown() override {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    static int& Trophies() { return PlayerData::Self->Progression.CareerTrophies; }
    static const RacingLeague& League(const char* id) { return MasterCatalog::GetLeague(id); }

    static constexpr int NoPosition = 0;  // for a RaceRewardPanel that shows no place in the cup
    std::shared_ptr<InventoryCarData> StreetCar, RallyCar;
};

TEST_F(Career, ACarsPowerIsThatOfTheBuildItWouldRaceIn) {
    const PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    const int streetPower = builds.PowerOf(StreetCar);
    const int rallyPower = builds.PowerOf(RallyCar);
    const auto engine = std::make_shared<InventoryPartData>("cp_eng#1", /*amount=*/1, /*statLevel=*/2);
    const int enginePower = builds.PowerOf(engine);
    EXPECT_GT(enginePower, 0);
    builds.ActiveBuild()->Fit(engine);
    EXPECT_EQ(builds.PowerOf(StreetCar), streetPower + enginePower);
    EXPECT_EQ(builds.PowerOf(engine), enginePower);
    EXPECT_EQ(builds.PowerOf(StreetCar), builds.ActiveBuild()->GetBuildSpecValue());
    EXPECT_EQ(builds.PowerOf(RallyCar), rallyPower) << "an engine of the street league doesn't help a rally car";
}

TEST_F(Career, APartThatWasWonWaitsUntilThePlayerFitsIt) {
    auto& service = Object::Create("Services").Add<PlayerDataServiceClient>();
    // Saves the player and reads him again, as after a restart of the game.
    const auto restart = [&] {
        PlayerDTO stored = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
        stored.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
        PlayerData::Self = service.ParsePlayerData(stored);
    };
    const auto part = [](int number) { return PlayerData::Self->Inventory.CarPartDatas.at(number); };
    Trophies() = League("rally").UnlockTrophyRequirement;
    PlayerData::Self->Inventory.CarDatas.push_back(
        std::make_shared<InventoryCarData>("v_str#1", InventoryCarData::CardsToUnlock));
    constexpr int StreetEngine = 0, RallyEngine = 1;
    for (const char* id : {"cp_eng#1", "cp_eng#5"})
        PlayerData::Self->Inventory.CarPartDatas.push_back(std::make_shared<InventoryPartData>(id, 1));

    restart();
    ASSERT_TRUE(ChooseCar(PlayerData::Self->Inventory.CarDatas.back()));
    EXPECT_TRUE(PlayerData::Self->PlayerBuilds.ActiveBuild()->Parts.empty())
        << "neither a restart nor the choice of another car fits a part";
    EXPECT_EQ(BetterParts(), std::vector{part(StreetEngine)});
    EXPECT_FALSE(FitPart(part(RallyEngine))) << "the player hasn't raced in the rally league yet";
    ASSERT_TRUE(FitPart(part(StreetEngine)));
    EXPECT_TRUE(BetterParts().empty());

    restart();
    ASSERT_TRUE(Leagues::Enter(League("rally")));
    EXPECT_TRUE(IsFitted(*part(StreetEngine))) << "the street car keeps its engine while the player races elsewhere";
    EXPECT_EQ(BetterParts(), std::vector{part(RallyEngine)});
}

TEST_F(Career, ABetterPartIsNoticeableOnlyWhenItAddsEnoughPower) {
    const auto& build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    build->Car->StatLevel = 5;
    build->Fit(std::make_shared<InventoryPartData>("cp_sus#1", 1));
    const auto better = std::make_shared<InventoryPartData>("cp_sus#2", 1);
    PlayerData::Self->Inventory.CarPartDatas = {better};
    EXPECT_EQ(BetterParts(), std::vector{better});
    EXPECT_TRUE(NoticeableParts().empty()) << "it adds less than 1 % to the car's power";
    better->StatLevel = 4;
    EXPECT_EQ(NoticeableParts(), std::vector{better});
}

TEST_F(Career, AnotherCarIsOfferedOnlyWhenItCanBecomeStronger) {
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 100000});
    auto& cars = PlayerData::Self->Inventory.CarDatas;
    StreetCar->Amount = 0;
    StreetCar->StatLevel = 5;
    StreetCar->UpdateSpec();
    RallyCar->Amount = 1000;
    EXPECT_EQ(StrongerCar(), nullptr) << "a rally car can't replace a street car";
    cars.push_back(std::make_shared<InventoryCarData>("a car of another version", 1000));
    EXPECT_EQ(StrongerCar(), nullptr) << "this version doesn't know the car";

    const auto other = std::make_shared<InventoryCarData>(StreetCar->Id, /*amount=*/99, /*statLevel=*/1);
    cars.push_back(other);
    EXPECT_EQ(StrongerCar(), nullptr) << "99 cards are too few to make the other car stronger";
    other->Amount = 1000;
    EXPECT_EQ(StrongerCar(), other);
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 2000});
    EXPECT_EQ(StrongerCar(), nullptr) << "2000 coins are too few to make the other car stronger";
    other->StatLevel = 6;
    other->Amount = 0;
    other->UpdateSpec();
    EXPECT_EQ(StrongerCar(), other) << "the other car is stronger already";
}

TEST_F(Career, EachLeagueIsRacedInItsOwnCar) {
    EXPECT_FALSE(Leagues::Enter(League("rally"))) << "the league is still closed";
    EXPECT_FALSE(ChooseCar(RallyCar));
    EXPECT_EQ(PlayerData::Self->PlayerBuilds.ActiveBuild()->Car, StreetCar);

    Trophies() = League("rally").UnlockTrophyRequirement;
    ASSERT_TRUE(Leagues::Enter(League("rally")));
    EXPECT_EQ(PlayerData::Self->PlayerBuilds.ActiveBuild()->Car, RallyCar);
    CupManager& cups = CupManager::Instance();
    EXPECT_EQ(cups.ActiveLeague->Id, "rally");
    EXPECT_EQ(cups.ActiveRace->BaseData.LeagueId, "rally");
    for (const auto& opponent : *cups.ActiveRace->RaceInfo.OpponentData)
        EXPECT_EQ(opponent->Build.Car->BaseData()->League->Id, "rally") << opponent->Name;

    // The player chooses his street car again, and so comes back to the street league.
    ASSERT_TRUE(ChooseCar(StreetCar));
    EXPECT_EQ(cups.ActiveLeague->Id, "street");
    EXPECT_EQ(PlayerData::Self->PlayerBuilds.PlayerCarBuilds.size(), 2u) << "one build for each league";
    EXPECT_FALSE(Leagues::Enter(League("drift"))) << "the league is still closed";
}

TEST_F(Career, WonTrophiesAreShownWithTheNextLeagueToOpen) {
    const struct {
        int Trophies;  // with the 50 that the race has brought
        const char* Goal;
    } cases[] = {{240, "Rally 240/300"}, {310, "Rally is open!"}, {2400, "Touring 2,400/2,500"}, {9000, ""}};
    for (const auto& c : cases) {
        Trophies() = c.Trophies;
        Object& page = *Instantiate("widgets/race/cup-result");
        auto& panel = *page.GetInChildren<RaceRewardPanel>(InactiveToo);
        panel.Initialize(NoPosition, {{"trophies", RewardType::Trophies, 50}}, /*onDisplay=*/{});
        const ProgressBar& goal = *page.GetInChildren<UIRewardItem>(InactiveToo)->Goal;
        EXPECT_EQ(goal.Owner().ActiveSelf() ? goal.inspBarValueText->Value : "", c.Goal);
        page.DestroyNow();
    }
}

TEST_F(Career, ARacesRewardsTellHowManyCratePointsAreLeft) {
    const struct {
        int Trophies;  // with 500, the player is a newcomer, whose crate points never run out
        int PointsLeft;
        const char* Note;
    } cases[] = {{500, 200, ""}, {900, 165, "165 left to win"}, {900, 0, "Out of crate points. More in "}};
    for (const auto& c : cases) {
        Trophies() = c.Trophies;
        PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints = c.PointsLeft;
        Object& page = *Instantiate("widgets/race/cup-result");
        auto& panel = *page.GetInChildren<RaceRewardPanel>(InactiveToo);
        std::vector<RewardDataDTO> rewards{{"trophies", RewardType::Trophies, 50}};
        const bool hasWonPoints = c.PointsLeft > 0;
        if (hasWonPoints) rewards.push_back({"silverChestPoints", RewardType::SilverChestPoints, 35});
        panel.Initialize(NoPosition, rewards, /*onDisplay=*/{});
        // The note stands at the crate points that were won. When none were won, it has a line of its own.
        const Text& ownLine = *panel.unclaimedChestTokensText;
        EXPECT_EQ(ownLine.Owner().ActiveSelf(), !hasWonPoints) << c.Trophies;
        const std::string note =
            hasWonPoints ? dynamic_cast<UIRewardItem&>(*panel.inspUIRewardItemCollection->Items.back()).Note->Value
                         : ownLine.Value;
        EXPECT_EQ(note.empty(), *c.Note == 0) << note;
        EXPECT_TRUE(note.starts_with(c.Note)) << note;
        page.DestroyNow();
    }
}

TEST_F(Career, APlacePaysTheSameHoweverManyTrophiesThePlayerHas) {
    for (const int before : {0, 2499, 9000}) {
        const int pay[] = {Limits::TrophiesOfRace, 45, 35, 25, 15, 5};  // by place
        for (int place = 0; place < 6; ++place) {
            Trophies() = StreetCar->Trophies = before;
            SettleRace(*DriveOnPaper(place));
            EXPECT_EQ(Trophies() - before, pay[place]) << before << ", place " << place + 1;
            EXPECT_EQ(StreetCar->Trophies - before, pay[place]) << before << ", place " << place + 1;
            EXPECT_EQ(CupManager::Instance().LastReward->Trophies, pay[place]) << "the player reads another number";
        }
    }
}

// When the player has finished an online race, the game notes what the race will pay, and pays once his place is sure.
// If the game is killed before that, the next start pays what was noted.
TEST_F(Career, AnOnlineRaceIsPaidOnce) {
    for (const bool isKilled : {true, false}) {
        const auto race = DriveOnPaper(1);
        race->BaseData.RaceType = RaceType::Multiplayer;
        // Forgets the races of the other case.
        PlayerData::Self->Progression.Modifiers.clear();
        Preferences::DeleteAll();

        const int before = Trophies();
        OweRace(*race);
        EXPECT_EQ(Trophies(), before);
        if (!isKilled) SettleRace(*race);
        const int settled = Trophies();
        EXPECT_EQ(settled > before, !isKilled);

        // The player's sister plays on the same device.
        const std::string id = std::exchange(PlayerData::Self->Profile.Id, "sister");
        RacePay::PayOwed();
        EXPECT_EQ(Trophies(), settled) << "the sister was paid for her brother's race";
        OweRace(*race);  // a race of hers, which leaves the note of her brother's race as it is

        PlayerData::Self->Profile.Id = id;
        RacePay::PayOwed();
        const int paid = Trophies();
        EXPECT_EQ(paid > settled, isKilled);
        RacePay::PayOwed();
        EXPECT_EQ(Trophies(), paid);
    }
}

TEST_F(Career, OnlineTheListMarksDriversOnTheRoadAndThoseWhoHaveLeft) {
    const auto race = DriveOnPaper(0);
    race->BaseData.RaceType = RaceType::Multiplayer;
    // Two of the six cars have finished. Of the others, one has left the race.
    auto& order = race->Results.FinalPositions;
    ASSERT_EQ(order.size(), 6u);
    for (std::size_t i = 2; i < order.size(); ++i) *order[i] = PlayerLapTimes(order[i]->Competitor(), /*lapCount=*/1);
    order[3]->Competitor()->Owner().SetActive(false);
    order.resize(2);
    EXPECT_EQ(RateRace(*race).size(), 2u);

    const CupRows rows = RateRace(*race, /*withThoseOnTheRoad=*/true);
    std::vector<RaceEnd> ends;
    for (const auto& row : rows) ends.push_back(row->End);
    using enum RaceEnd;
    ASSERT_EQ(ends, (std::vector{Home, Home, StillRacing, StillRacing, StillRacing, Left}));
    EXPECT_EQ(rows.back()->TrophyGain, 0);
    EXPECT_EQ(RateRace(*race).front()->TrophyGain, rows.front()->TrophyGain);
}

TEST_F(Career, GhostsArePlacedByTheirRecordedTimes) {
    const auto race = DriveOnPaper(0);                       // the player needs 60 seconds
    race->BaseData.RaceType = RaceType::ChampionshipSprint;  // a race against ghosts
    const float times[] = {62, 0, 55, 61, 58};               // 0: a ghost without a time
    for (std::size_t i = 0; i < 5; ++i) race->BaseData.Opponents.at(i)->Time = times[i];
    const int before = Trophies();
    const RaceSettlement& settled = SettleRace(*race);
    std::vector<float> order;
    for (const auto& row : settled.Results) order.push_back(row->TotalTime);
    EXPECT_EQ(order, (std::vector<float>{55, 58, 60, 61, 62, CompetitorData::NotFinished}));
    EXPECT_EQ(settled.PlayersPlace, 2);
    EXPECT_FALSE(race->Results.RaceWon);
    EXPECT_EQ(Trophies(), before) << "a race against ghosts pays no trophies";
    EXPECT_NE(CupManager::Instance().ActiveRace, race) << "the next race must be ready";
}

TEST_F(Career, ImpossibleTimesAreNotCounted) {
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
    // Each league has a crate for the street car, even the rally league.
    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    box.LeagueLootboxAvailable.assign(leagues, true);
    box.LeagueLootboxCarId.assign(leagues, StreetCar->Id);
    box.LastLeagueLootboxGenerationTime.assign(leagues, TimeUtils::CurrentTime());
    EXPECT_EQ(Leagues::CrateCar(League("rally")), "") << "a closed league has no crate to win";
    const int before = StreetCar->Amount;
    SettleRace(*DriveOnPaper(1));
    EXPECT_EQ(StreetCar->Amount, before) << "only the winner gets the crate";
    for (int race = 0; race < 2; ++race) {
        SettleRace(*DriveOnPaper(0));
        EXPECT_EQ(StreetCar->Amount, before + Leagues::CrateCards(StreetCar->Id));
    }
    EXPECT_GT(Leagues::NextCrate(League("street")), TimeUtils::CurrentTime());

    Trophies() = League("rally").UnlockTrophyRequirement;
    EXPECT_EQ(Leagues::CrateCar(League("rally")), RallyCar->Id) << "a street car can't race there to win the crate";
}

TEST_F(Career, AfterAStretchOfTheCareerThePlayerHasANewRankAndOtherRivals) {
    RivalsManager& rivals = RivalsManager::Instance();
    const auto first = rivals.Standings();
    ASSERT_EQ(first.size(), RivalsManager::Amount + 1u) << "the rivals and the player";
    const auto names = [](const std::vector<PlayerItemData>& rows) {
        std::set<std::string> all;
        for (const PlayerItemData& row : rows) all.insert(row.Name);
        return all;
    };
    EXPECT_EQ(names(first).size(), first.size()) << "two have the same name";
    EXPECT_EQ(names(rivals.Standings()), names(first)) << "the rivals have changed without a reason";
    EXPECT_EQ(rivals.Nearest(2).size(), 2u);

    Trophies() = 500;  // the end of the first stretch, which has five steps
    int steps = 0;
    while (TakeCareerStep()) ++steps;
    EXPECT_EQ(steps, 5);
    EXPECT_EQ(PlayerData::Self->Progression.Rank, 1);
    constexpr int FirstStepOfNextStretch = 610;
    for (const PlayerItemData& row : rivals.Standings())
        if (row.Id != PlayerData::Self->Profile.Id) EXPECT_GE(row.Trophies, FirstStepOfNextStretch) << row.Name;
}

// The first stretch of the career ends at 500 trophies. The player stays on it until he takes its last reward.
TEST_F(Career, RivalsDontCrowdTogetherAtTheEndOfAStretch) {
    for (const int trophies : {499, 700}) {
        Trophies() = trophies;
        Preferences::DeleteAll();
        RivalsManager::Instance().Owner().DestroyNow();
        std::set<int> trophyCounts;
        for (const PlayerItemData& row : RivalsManager::Instance().Standings()) trophyCounts.insert(row.Trophies);
        EXPECT_GT(trophyCounts.size(), 15u) << trophies;
    }
}

TEST_F(Career, RivalsSeenAtOnceWearDifferentHelmets) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    for (const Sprite& own : {Sprite(), sprites.Avatars[3]}) {  // the first player hasn't chosen an avatar yet
        PlayerData::Self->Profile.Avatar = own;
        Preferences::DeleteAll();
        RivalsManager::Instance().Owner().DestroyNow();
        for (const int trophies : {30, 250, 499}) {
            Trophies() = trophies;
            const auto rows = RivalsManager::Instance().Standings();
            ASSERT_EQ(rows.size(), RivalsManager::Amount + 1u);
            // The list always shows its first row, and five others from the row `i` on.
            for (std::size_t i = 1; i + 5 <= rows.size(); ++i) {
                std::set<Sprite> seen{sprites.GetPlayerAvatar(rows[0].Avatar)};
                for (std::size_t row = i; row < i + 5; ++row) seen.insert(sprites.GetPlayerAvatar(rows[row].Avatar));
                EXPECT_EQ(seen.size(), 6u) << "from " << rows[i].Name << " on";
            }
            EXPECT_EQ(std::ranges::find(rows, PlayerData::Self->Profile.Id, &PlayerItemData::Id)->Avatar, own);
        }
    }
}

TEST_F(Career, RivalsGainTrophiesAgainSoonAfterAClockRanAhead) {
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
    PlayerData::Self->Profile.Name = "Tess Underhill";  // a driver of the career has this name, too
    for (int race = 0; race < 60; ++race) {
        std::set<std::string> names{PlayerData::Self->Profile.Name};
        for (const auto& rival : GetOpponents(5)) EXPECT_TRUE(names.insert(rival->Profile.Name).second);
        EXPECT_EQ(names.size(), 6u);
    }
}

TEST_F(Career, DriversOfARaceDifferInFaceAndFlag) {
    for (int race = 0; race < 60; ++race) {
        std::set<std::string> faces, flags;
        // The others must also look unlike a driver who was invited by name.
        for (const auto& rival : GetOpponents(5, /*mostParts=*/0, /*leagueId=*/"", /*invited=*/{"Tess Underhill"})) {
            EXPECT_TRUE(faces.insert(rival->Profile.Avatar).second) << rival->Profile.Name;
            EXPECT_TRUE(flags.insert(rival->Profile.CountryCode).second) << rival->Profile.Name;
        }
    }
}

TEST_F(Career, ADriverHasOneFaceAndOneFlagWhereverHeIsMet) {
    std::map<std::string, std::set<std::string>> looks;  // of each driver: all faces and flags that were seen with him
    const auto meet = [&](const auto& driver) {
        const bool isPlayer = driver.Name == PlayerData::Self->Profile.Name;
        if (!isPlayer) looks[driver.Name].insert(driver.Avatar + " " + driver.CountryCode);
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

        // The bots of a race without a relay.
        const auto room = std::make_shared<relay::Room>("room " + std::to_string(day));
        room->AddBots(5, relay::User());
        for (const auto& bot : room->Clients) meet(*MultiplayerController::OpponentOf(*bot));
        // The bots that a relay adds to its room.
        struct Host : server::RelayGuest {
            void Send(std::string_view) override {}
        } host;
        server::RelayRoom online;
        online.Members = {&host};
        for (std::uint32_t id = 2; id < 7; ++id) {
            relay::Player bot(id);
            bot.ClientData = online.Bots.emplace_back(id, server::RelayRace::MakeBot(online, id, {})).ClientData;
            meet(*MultiplayerController::OpponentOf(bot));
        }
    }
    EXPECT_GT(looks.size(), 80u) << "too few drivers were met";
    for (const auto& [name, seen] : looks) EXPECT_EQ(seen.size(), 1u) << name;
}

TEST_F(Career, ANameIsAlwaysTheSamePerson) {
    constexpr int MostParts = 5;
    const auto once = GetOpponents(1, MostParts, "street", {"Tess Underhill"}).front();
    const auto again = GetOpponents(6, MostParts, "rally", {"Tess Underhill"}).front();
    EXPECT_EQ(again->Profile.Name, "Tess Underhill");
    EXPECT_EQ(once->Profile.Id, again->Profile.Id);
    EXPECT_EQ(once->Profile.Avatar, again->Profile.Avatar);
    EXPECT_EQ(once->Profile.CountryCode, again->Profile.CountryCode);
    EXPECT_NE(once->PlayerBuilds.ActiveBuild()->Car->Id, again->PlayerBuilds.ActiveBuild()->Car->Id);
}

TEST_F(Career, EachOrdinaryCarHasItsDrivers) {
    std::set<std::string> driven;
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        for (const auto& driver : GetOpponents(400, /*mostParts=*/5, league.Id))
            driven.insert(driver->PlayerBuilds.PlayerCarBuilds.front()->Car->Id);
    for (const CarValues* car : MasterCatalog::AllCars())
        if (car->RarityId() <= RarityId::Rare) EXPECT_TRUE(driven.contains(car->Id)) << car->Name();
}

TEST_F(Career, RewardsStayWhenThePlayerDeclinesToTripleThem) {
    Object& page = *Instantiate("widgets/race/cup-result");
    auto& panel = *page.GetInChildren<RaceRewardPanel>(InactiveToo);
    panel.Initialize(NoPosition, {{"silverChestPoints", RewardType::SilverChestPoints, 35}}, /*onDisplay=*/{});
    panel.inspTripleOfferContainer->SetActive(true);
    panel.OnMissOutMultiplyClicked();
    EXPECT_FALSE(panel.inspTripleOfferContainer->ActiveSelf());
    EXPECT_EQ(dynamic_cast<UIRewardItem&>(*panel.inspUIRewardItemCollection->Items.back()).Reward.Amount, 35);
    page.DestroyNow();
}

}  // namespace
}  // namespace vexa
