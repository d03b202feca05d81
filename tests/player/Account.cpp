#include "tests/player/Account.h"

#include "backend/ServerAPI.h"
#include "core/popups/PopupNotification.h"
#include "core/values/Gval.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "server/Database.h"
#include "services/PopupRateApp.h"

using namespace vexa;

TEST_F(Account, KeepsTheRecordOverRestarts) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const std::string id = PlayerData::Self->Profile.Id;
    const auto cars = PlayerData::Self->Inventory.CarDatas.size();
    EXPECT_GT(cars, 0u);
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;

    PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, SaveNow);
    PlayerData::Self->UpdatePlayerInformation("Ann Lee", "", "FI");
    ServicesController::PlayerDataService().UpdatePlayerPublicInformation(PlayerData::Self);
    game.End();
    game.StartServer();  // ends the running server first

    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Profile.Id, id);
    EXPECT_EQ(PlayerData::Self->Profile.Name, "Ann Lee");
    EXPECT_EQ(PlayerData::Self->Profile.CountryCode, "FI");
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins + 50);
    EXPECT_EQ(PlayerData::Self->Inventory.CarDatas.size(), cars + 1);
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
}

TEST_F(Account, HasTheFlagOfTheDesktopsCountry) {
    AccountGame game(Folder);
    // The earlier flag stays when the desktop names no country, or one without a flag in the game, like "ZZ".
    for (const auto& [country, flag] : {std::pair("DE", "DE"), {"FI", "FI"}, {"", "FI"}, {"ZZ", "FI"}}) {
        PlayerData::HomeCountry = country;
        game.StartServer();
        ASSERT_TRUE(game.LogIn());
        EXPECT_EQ(PlayerData::Self->Profile.CountryCode, flag);
        game.End();
    }
    PlayerData::HomeCountry.clear();
}

TEST_F(Account, IsAskedForAnOpinionOnce) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    StatsManager::Instance().Complete(StatIds::ALL_TUTORIALS_COMPLETE);
    StatsManager::Instance().Record()->OverallLeagueStats.TotalRaceTime = 3600;  // long enough to be asked
    game.Service->SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    ASSERT_TRUE(game.LogIn());
    RateAppManager::NoteRace(/*isWon=*/false);
    EXPECT_FALSE(RateAppManager::IsDue()) << "nobody is asked after a lost race";
    RateAppManager::NoteRace(/*isWon=*/true);
    ASSERT_TRUE(RateAppManager::IsDue());
    Object::Create("Question").Add<PopupRateApp>().No();
    ASSERT_TRUE(game.LogIn());
    EXPECT_FALSE(RateAppManager::IsDue());
}

TEST_F(Account, GoesOnInAnotherCarWhileTheCatalogLacksItsOwn) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());

    // The player's car gets an id that the catalog doesn't know.
    const auto part = std::make_shared<InventoryPartData>("cp_eng#1", 1);
    PlayerData::Self->Inventory.CarPartDatas = {part};
    PlayerData::Self->PlayerBuilds.ActiveBuild()->Parts = {part};
    PlayerData::Self->Inventory.CarDatas[0]->Id = "v_gone#1";
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    ASSERT_TRUE(game.LogIn());
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    ASSERT_TRUE(build->Car && build->Car->BaseCarValues());
    EXPECT_TRUE(build->Car->IsUnlocked());
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard(build->Car->Id));
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_gone#1")) << "a later catalog may know the car again";

    // The login has given the other car the same part. The player takes the part out again. Then the lost car gets an
    // id that the catalog knows.
    build->Parts.clear();
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.End();
    std::filesystem::remove(AccountGame::KeptFile());  // so that only the server has the record
    server::Database(Folder / "server/players.sqlite")
        .Run("UPDATE players SET record = replace(record, 'v_gone#1', 'v_str#5')");
    ASSERT_TRUE(game.LogIn());
    const auto back = PlayerData::Self->PlayerBuilds.ActiveBuild();
    EXPECT_EQ(back->Car->Id, "v_str#5");
    ASSERT_EQ(back->Parts.size(), 1u) << "the car still has the part that was fitted in it";
    EXPECT_EQ(back->Parts[0]->Id, "cp_eng#1");
}

// The damaged record that the game has put into a file of its own; empty when there is none.
static std::string UnreadableRecord() {
    for (const auto& file : std::filesystem::directory_iterator(Files::Data()))
        if (file.path().filename().string().starts_with("unreadable-record-")) return *Files::Read(file.path());
    return "";
}

TEST_F(Account, SavesWhenTheServerIsBack) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.StopServer();
    bool isLost = false;
    const int listener = OrvelHTTPManager::OnCallsLost.Add([&] { isLost = true; });
    PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    EXPECT_TRUE(game.Happens([&] { return isLost; }));
    OrvelHTTPManager::OnCallsLost.Remove(listener);
    EXPECT_FALSE(game.Service->IsSaved());
    game.StartServer();
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins);
}

// A record lists the runs of the game that have saved it ("RN"). The device's and the server's record hold the same
// list, so another device can tell that both are the same state.
TEST_F(Account, LeavesTheSameStateHereAndOnTheServerWhenItEndsWhileSaving) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
    game.Service->KeepNow();
    World::Instance().Frame(0.02f);  // writes the device's file, and begins to save on the server
    EXPECT_FALSE(game.Service->IsSaved());
    game.End();
    const auto runsOnServer =
        server::Database(Folder / "server/players.sqlite").Run("SELECT json_extract(record, '$.RN') FROM players");
    EXPECT_EQ(Files::ReadJson(AccountGame::KeptFile())["Record"]["RN"].Text(), runsOnServer.at(0).at(0));
}

// When a login has merged the records of two devices, the result is written to this device at once. An older file would
// bring back what the merge has taken away here.
TEST_F(Account, KeepsAMergedRecordBeforeTheServerHasIt) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    game.StopServer();
    PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
    game.End();
    // Meanwhile, another device has won 5 coins ("W.C[0].A"), and its run of the game has saved them ("WR" and "RN").
    server::Database(Folder / "server/players.sqlite")
        .Run("UPDATE players SET record = json_set(record, '$.W.C[0].A', " + std::to_string(coins + 5) +
             R"(, '$.WR', 'another', '$.RN[#]', json('{"W":"another","N":99}')))");
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins + 50 + 5);
    World::Instance().Frame(0.02f);
    EXPECT_TRUE(AccountGame::IsKept());
}

TEST_F(Account, PutsAsideARecordWithValuesOfTheWrongKind) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    const std::pair<const char*, const char*> damages[] = {
        {"$.W.C[0].A", "'many'"},  // the coins
        {"$.I", "5"},              // the inventory
        {"$.I.C", "'zzz'"},        // its cars
        {"$.W", "5"},              // the wallet
        {"$.W.BD", "'70|2|0|x'"},  // its chests
        {"$.CV", "'xyz'"},         // the content's version
    };
    for (const auto& [place, value] : damages) {
        server::Database(Folder / "server/players.sqlite")
            .Run(std::string("UPDATE players SET record = json_set(record, '") + place + "', " + value + ")");
        ASSERT_TRUE(game.LogIn()) << place;
        const std::string kept = UnreadableRecord();
        // The first letters of the value, without the quote of SQL, are enough to find it.
        const bool isQuoted = *value == '\'';
        const std::string beginning = std::string(value).substr(isQuoted ? 1 : 0, 3);
        EXPECT_NE(kept.find(beginning), std::string::npos) << place;
        EXPECT_EQ(kept.find(OrvelHTTPManager::Password()), std::string::npos) << "the file must not hold the password";
        for (const auto& file : std::filesystem::directory_iterator(Files::Data()))
            if (file.path().filename().string().starts_with("unreadable-record-")) std::filesystem::remove(file);
        ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
        ASSERT_TRUE(game.LogIn());
        EXPECT_EQ(UnreadableRecord(), "") << "the server has a whole record again";
    }
}

// The player's record lies on the server and on the device. What is damaged in one of them comes from the other. What
// is damaged in both comes from the backup that the server makes of its records.
TEST_F(Account, LosesNothingThatTheServerOrTheDeviceStillHolds) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    constexpr int trophies = 240;
    PlayerData::Self->Progression.CareerTrophies = trophies;
    PlayerWalletManager::Instance().IncrementBy("SC", 360, SaveNow);
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, SaveNow);
    PlayerData::Self->Inventory.CustomizationDatas = {std::make_shared<InventoryCustomizationData>("col#4", 1, 0)};
    PlayerData::Self->Progression.AddModifier("LeagueKit.rally", 1);
    PlayerData::Self->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex = 1;
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CUP_COMPLETE);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.End();
    const auto everything = [] {
        PlayerDTO record = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
        std::ranges::sort(record.Progression->Modifiers);
        return std::tuple(PlayerData::Self->Progression.CareerTrophies,
                          PlayerWalletManager::Instance().GetMoneyById("SC").Amount, record.Inventory->Cars,
                          record.Inventory->CarCustomizations, record.Setups->CarBuilds, record.Progression->Modifiers,
                          record.Profile->Avatar, *record.JSONData->RewardTracks,
                          StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE));
    };
    ASSERT_TRUE(game.LogIn());
    const auto expected = everything();
    EXPECT_EQ(std::get<0>(expected), trophies);

    server::Database scratch(Folder / "scratch.sqlite");  // empty: only its JSON functions are used
    const char* damages[] = {
        "json_remove(?, '$.W')",                                        // the wallet
        "json_remove(?, '$.I')",                                        // the inventory
        "json_remove(?, '$.P', '$.W.C', '$.JD')",                       // three parts at once
        "json_set(?, '$.P', json('{}'))",                               // the progression
        "json_set(?, '$.I.C', json('[]'))",                             // the cars
        "json_set(?, '$.I.C[0]', 'nonsense')",                          // a car
        "json_set(?, '$.W.C', json('[]'))",                             // the currencies
        "json_set(?, '$.CV', 0)",                                       // the content's version
        "json_set(?, '$.W.C[0].A', '4x0')",                             // the coins
        "json_set(?, '$.JD.PS', 'nonsense')",                           // the statistics
        "json_set(?, '$.JD.RT', '{\"Progressions\":5}')",               // the reward tracks
        "json_set(?, '$.I.CC', json('[]'), '$.S.CB', json('[null]'))",  // paints, and the cars' builds
        "json_remove(?, '$.P.M[#-1]')",                                 // the last modifier of the progression
        "json_set(?, '$.P.M[0]', null)",                                // the first modifier
        "json_set(?, '$.P.T', -5)",                                     // the trophies
        "json_set(?, '$.P.T', 99999999)",                               // far too many trophies
        "json_set(?, '$.PD.A', hex(zeroblob(9000)))",                   // the avatar, far too long
        "json_set(?, '$.S.CB[0]', hex(zeroblob(90000)))",               // a build, far too long
    };
    int laterSave = 1000;  // more than this test ever saves
    const std::pair<bool, bool> places[] = {{true, false}, {false, true}, {true, true}};
    for (const auto& [isOnServer, isOnDevice] : places)
        for (const std::string damage : damages) {
            SCOPED_TRACE(damage + (isOnServer ? " on the server" : "") + (isOnDevice ? " on the device" : ""));
            ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
            game.End();
            game.StopServer();
            const std::filesystem::path file = AccountGame::KeptFile();
            Json kept = Files::ReadJson(file);
            const auto damaged = [&](const std::string& record) {
                return scratch.Run("SELECT " + damage, {record})[0][0];
            };
            if (isOnServer) {
                server::Database players(Folder / "server/players.sqlite");
                players.Run("UPDATE players SET record = ?",
                            {damaged(players.Run("SELECT record FROM players")[0][0])});
            }
            if (isOnDevice) {
                Json record = ParseJson(damaged(kept["Record"].Text())).Value;
                if (!isOnServer) {
                    // One more save makes the damaged record the newer one.
                    Json runs = record["RN"];
                    runs.Add(Json::Object({{"W", "later"}, {"N", ++laterSave}}));
                    record.Set("RN", runs);
                    record.Set("WR", "later");
                }
                kept.Set("Record", record);
                Files::Write(file, kept.Text());
            }
            game.StartServer();
            ASSERT_TRUE(game.LogIn());
            EXPECT_EQ(everything(), expected);
            // The game keeps the server's damaged record as "unreadable-record-...", and the device's as
            // "unsaved-record-...".
            EXPECT_TRUE(isOnServer ? !UnreadableRecord().empty() : AccountGame::HasSetAside());
            EXPECT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
            for (const auto& each : std::filesystem::directory_iterator(Files::Data())) {
                const std::string name = each.path().filename().string();
                const bool wasPutAside = name.starts_with("unreadable-record") || name.starts_with("unsaved-record");
                if (wasPutAside) std::filesystem::remove(each.path());
            }
        }
}

TEST_F(Account, TakesADamagedPartFromTheNewestRecordThatHasIt) {
    constexpr auto all = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    constexpr const char* backupFile = "players-copy.sqlite";  // the server's backup of its records
    const std::filesystem::path server = Folder / "server";
    AccountGame game(Folder);
    const auto coins = [] { return PlayerWalletManager::Instance().GetMoneyById("SC").Amount; };
    struct Moment {
        std::filesystem::path Server;  // a copy of the server's folder
        std::string Device;            // the text of the device's file
        int Coins;
    };
    std::vector<Moment> moments;
    for (const char* name : {"first", "second", "last"}) {
        game.StartServer();
        ASSERT_TRUE(game.LogIn());
        PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
        ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
        const int had = coins();
        game.End();
        game.StopServer();
        std::filesystem::copy(server, Folder / name, all);
        moments.push_back({Folder / name, *Files::Read(AccountGame::KeptFile()), had});
    }
    const struct {
        const char* Damage;  // of the server's newest record
        // The moments from which the device's file and the server's backup are, and the one whose coins come back. When
        // Device is -1, the device has no file.
        int Device, Backup, Expected;
    } cases[] = {
        {"json_set(record, '$.W', 5)", 0, 2, 2},
        {"json_set(record, '$.W', 5)", 0, 1, 1},
        {"json_set(record, '$.W', 5)", 1, 0, 1},
        {"json_set(record, '$.W.C', json('[]'))", -1, 1, 1},
    };
    for (const auto& [damage, device, backup, expected] : cases) {
        SCOPED_TRACE(std::string(damage) + " " + std::to_string(device) + " " + std::to_string(backup));
        std::filesystem::copy(moments.back().Server, server, all);
        std::filesystem::copy(moments[backup].Server / backupFile, server / backupFile, all);
        if (device < 0)
            std::filesystem::remove(AccountGame::KeptFile());
        else
            Files::Write(AccountGame::KeptFile(), moments[device].Device);
        server::Database(server / "players.sqlite").Run(std::string("UPDATE players SET record = ") + damage);
        game.StartServer();
        ASSERT_TRUE(game.LogIn());
        EXPECT_EQ(coins(), moments[expected].Coins);
        game.End();
        game.StopServer();
    }
}

TEST_F(Account, SurvivesARecordThatIsDamagedInPlaces) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    PlayerData::Self->Progression.CareerTrophies = 300;
    PlayerDTO damaged = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
    damaged.Inventory->Cars.emplace_back("v_ral#1|many|1|0|");
    damaged.JSONData->PlayerStats = "nonsense";
    damaged.JSONData->RewardTracks = "{";
    bool isSaved = false;
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    ServerAPI::PlayerAPI::SyncPlayer([&](const Result<PlayerDTO>&) { isSaved = true; }, damaged);
    ASSERT_TRUE(game.Happens([&] { return isSaved; }));

    game.End();
    std::filesystem::remove(AccountGame::KeptFile());
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, 300);
    EXPECT_EQ(PlayerData::Self->Inventory.CarDatas.size(), 1u);
    EXPECT_TRUE(StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE))
        << "a player with trophies skips the tutorials";
    const CareerRewardTrack& career = PlayerData::Self->RewardTracks->CareerTrack;
    EXPECT_GE(career.ProgressData.ClaimedRewardIndex, 0);
    EXPECT_FALSE(career.IsClaimable(career.ProgressData.ClaimedRewardIndex + 1)) << "no reward comes twice";
    const std::string kept = UnreadableRecord();
    EXPECT_NE(kept.find("v_ral#1|many|1|0|"), std::string::npos);
    EXPECT_EQ(kept.find(OrvelHTTPManager::Password()), std::string::npos);

    World::Instance().LoadScene(std::string(Gval::MenuSceneName));
    const auto shown = [] {
        const PopUpManager* popups = PopUpManager::Instance();
        return popups ? dynamic_cast<PopupNotification*>(popups->ActivePopup()) : nullptr;
    };
    World::Instance().Frame(0.02f);
    KeptRecord::ShowNotice();
    ASSERT_TRUE(game.Happens([&] { return shown() != nullptr; }));
    EXPECT_EQ(shown()->inspPopUpTitle->Value, "Part of your garage is lost");
}

TEST_F(Account, AlwaysHasACarToDrive) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const auto damage = [&](const char* cars) {
        ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
        game.End();
        std::filesystem::remove(AccountGame::KeptFile());
        server::Database(Folder / "server/players.sqlite")
            .Run("UPDATE players SET record = json_set(record, '$.I.C', json(?))", {cars});
        ASSERT_TRUE(game.LogIn());
    };
    const auto driven = [] { return PlayerData::Self->ActiveCarCards(); };
    // The first car can't be read, and of the second the player has too few cards. The last one is the strongest.
    damage(R"(["v_str#3|3x0|?","v_str#5|9|1|50|","v_str#1|12|1|0|","v_str#2|30|1|20|"])");
    ASSERT_TRUE(driven());
    EXPECT_EQ(driven()->Id, "v_str#2");
    damage(R"(["?"])");
    ASSERT_TRUE(driven());
    EXPECT_TRUE(driven()->IsUnlocked());
}

TEST_F(Account, KeepsItsCarsWithoutTheWallet) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, SaveNow);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.End();
    std::filesystem::remove(AccountGame::KeptFile());
    server::Database(Folder / "server/players.sqlite").Run("UPDATE players SET record = json_remove(record, '$.W')");
    ASSERT_TRUE(game.LogIn());
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
}

TEST_F(Account, TellsAfterALostLoginThatTheGarageIsLocked) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.End();
    Preferences::Save();
    for (const char* passwords : {"secrets.json", "secrets.json.copy"})
        std::filesystem::remove(Files::Data() / passwords);
    Preferences::Reload();

    // This logs in without game.LogIn(), which can't show popups.
    Object& services = Object::Create("Services");
    auto& service = services.Add<PlayerDataServiceClient>();
    auto& client = services.Add<OrvelHTTPManager>();
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    bool isConnected = false;
    const int listener = OrvelHTTPManager::OnConnectedEvent.Add([&](bool) { isConnected = true; });
    client.Init();
    ASSERT_TRUE(game.Happens([&] { return isConnected; }));
    OrvelHTTPManager::OnConnectedEvent.Remove(listener);
    service.Login();
    ASSERT_TRUE(game.Happens([&] { return popups.ActivePopup() != nullptr; }));
    const auto* notice = dynamic_cast<PopupNotification*>(popups.ActivePopup());
    ASSERT_TRUE(notice);
    EXPECT_EQ(notice->inspPopUpTitle->Value, "Your garage here is locked");
}
