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

    PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, true);
    PlayerData::Self->UpdatePlayerInformation("Ann Lee", "", "FI");
    ServicesController::PlayerDataService().UpdatePlayerPublicInformation(PlayerData::Self);
    game.End();
    game.StartServer();

    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Profile.Id, id);
    EXPECT_EQ(PlayerData::Self->Profile.Name, "Ann Lee");
    EXPECT_EQ(PlayerData::Self->Profile.CountryCode, "FI");
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins + 50);
    EXPECT_EQ(PlayerData::Self->Inventory.CarDatas.size(), cars + 1);
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
}

TEST_F(Account, FliesTheFlagOfItsDesktop) {
    AccountGame game(Folder);
    // The last one has no flag in the game.
    for (const auto& [desktop, flag] : {std::pair("DE", "DE"), {"FI", "FI"}, {"", "FI"}, {"ZZ", "FI"}}) {
        PlayerData::HomeCountry = desktop;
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
    StatsManager::Instance().Record()->OverallLeagueStats.TotalRaceTime = 3600;
    game.Service->SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    ASSERT_TRUE(game.LogIn());
    RateAppManager::NoteRace(false);
    EXPECT_FALSE(RateAppManager::IsDue()) << "after a lost race";
    RateAppManager::NoteRace(true);
    ASSERT_TRUE(RateAppManager::IsDue());
    Object::Create("Question").Add<PopupRateApp>().No();
    ASSERT_TRUE(game.LogIn());
    EXPECT_FALSE(RateAppManager::IsDue());
}

TEST_F(Account, GoesOnInAnotherCarWhileTheCatalogLacksHis) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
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
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_gone#1")) << "it comes back with the catalog";

    build->Parts.clear();
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.End();
    std::filesystem::remove(AccountGame::KeptFile());
    server::Database(Folder / "server/players.sqlite")
        .Run("UPDATE players SET record = replace(record, 'v_gone#1', 'v_str#5')");
    ASSERT_TRUE(game.LogIn());
    const auto back = PlayerData::Self->PlayerBuilds.ActiveBuild();
    EXPECT_EQ(back->Car->Id, "v_str#5");
    ASSERT_EQ(back->Parts.size(), 1u) << "with what was fitted in it";
    EXPECT_EQ(back->Parts[0]->Id, "cp_eng#1");
}

static std::string RecordBeside() {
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
    PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    EXPECT_TRUE(game.Happens([&] { return isLost; }));
    OrvelHTTPManager::OnCallsLost.Remove(listener);
    EXPECT_FALSE(game.Service->IsSaved());
    game.StartServer();
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins);
}

// By the numbers of their saves, another device can tell later that they are the same.
TEST_F(Account, LeavesTheSameStateHereAndOnTheServerWhenItEndsWhileSaving) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
    game.Service->KeepNow();
    World::Instance().Frame(0.02f);
    EXPECT_FALSE(game.Service->IsSaved());
    game.End();
    const auto there =
        server::Database(Folder / "server/players.sqlite").Run("SELECT json_extract(record, '$.RN') FROM players");
    EXPECT_EQ(Files::ReadJson(AccountGame::KeptFile())["Record"]["RN"].Text(), there.at(0).at(0));
}

// The file from before would bring back what the merge has taken from this device.
TEST_F(Account, KeepsWhatWasMergedBeforeTheServerHasIt) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    game.StopServer();
    PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
    game.End();
    const std::string another = R"(json_set(record, '$.WR', 'another', '$.RN[#]', json('{"W":"another","N":99}'), )";
    server::Database(Folder / "server/players.sqlite")
        .Run("UPDATE players SET record = " + another + "'$.W.C[0].A', " + std::to_string(coins + 5) + ")");
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins + 55);
    World::Instance().Frame(0.02f);
    EXPECT_TRUE(AccountGame::IsKept());
}

TEST_F(Account, KeepsWhatIsOfTheWrongKind) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    const std::pair<const char*, const char*> damages[] = {{"$.W.C[0].A", "'many'"}, {"$.I", "5"},
                                                           {"$.I.C", "'zzz'"},       {"$.W", "5"},
                                                           {"$.W.BD", "'70|2|0|x'"}, {"$.CV", "'xyz'"}};
    for (const auto& [place, value] : damages) {
        server::Database(Folder / "server/players.sqlite")
            .Run(std::string("UPDATE players SET record = json_set(record, '") + place + "', " + value + ")");
        ASSERT_TRUE(game.LogIn()) << place;
        const std::string kept = RecordBeside();
        EXPECT_NE(kept.find(std::string(value).substr(*value == '\'', 3)), std::string::npos) << place;
        EXPECT_EQ(kept.find(OrvelHTTPManager::Password()), std::string::npos);
        for (const auto& file : std::filesystem::directory_iterator(Files::Data()))
            if (file.path().filename().string().starts_with("unreadable-record-")) std::filesystem::remove(file);
        ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
        ASSERT_TRUE(game.LogIn());
        EXPECT_EQ(RecordBeside(), "") << "saved whole again";
    }
}

// Whatever is missing from one record, or can't be read or saved there, comes from the other; else from the last copy.
TEST_F(Account, LosesNothingThatTheServerOrTheDeviceStillHolds) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    PlayerData::Self->Progression.CareerTrophies = 240;
    PlayerWalletManager::Instance().IncrementBy("SC", 360, true);
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, true);
    PlayerData::Self->Inventory.CustomizationDatas = {std::make_shared<InventoryCustomizationData>("col#4", 1, 0)};
    PlayerData::Self->Progression.AddModifier("LeagueKit.rally", 1);
    PlayerData::Self->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex = 1;
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CUP_COMPLETE);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    game.End();
    const auto whole = [] {
        PlayerDTO record = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
        std::ranges::sort(record.Progression->Modifiers);
        return std::tuple(PlayerData::Self->Progression.CareerTrophies,
                          PlayerWalletManager::Instance().GetMoneyById("SC").Amount, record.Inventory->Cars,
                          record.Inventory->CarCustomizations, record.Setups->CarBuilds, record.Progression->Modifiers,
                          record.Profile->Avatar, *record.JSONData->RewardTracks,
                          StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE));
    };
    ASSERT_TRUE(game.LogIn());
    const auto expected = whole();
    EXPECT_EQ(std::get<0>(expected), 240);

    server::Database scratch(Folder / "scratch.sqlite");
    const char* damages[] = {
        "json_remove(?, '$.W')",
        "json_remove(?, '$.I')",
        "json_remove(?, '$.P', '$.W.C', '$.JD')",
        "json_set(?, '$.P', json('{}'))",
        "json_set(?, '$.I.C', json('[]'))",
        "json_set(?, '$.I.C[0]', 'nonsense')",
        "json_set(?, '$.W.C', json('[]'))",
        "json_set(?, '$.CV', 0)",
        "json_set(?, '$.W.C[0].A', '4x0')",
        "json_set(?, '$.JD.PS', 'nonsense')",
        "json_set(?, '$.JD.RT', '{\"Progressions\":5}')",
        "json_set(?, '$.I.CC', json('[]'), '$.S.CB', json('[null]'))",
        "json_remove(?, '$.P.M[#-1]')",
        "json_set(?, '$.P.M[0]', null)",
        "json_set(?, '$.P.T', -5)",
        "json_set(?, '$.P.T', 99999999)",
        "json_set(?, '$.PD.A', hex(zeroblob(9000)))",
        "json_set(?, '$.S.CB[0]', hex(zeroblob(90000)))",
    };
    int later = 1000;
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
                    Json runs = record["RN"];
                    runs.Add(Json::Object({{"W", "later"}, {"N", ++later}}));
                    record.Set("RN", runs);
                    record.Set("WR", "later");
                }
                kept.Set("Record", record);
                Files::Write(file, kept.Text());
            }
            game.StartServer();
            ASSERT_TRUE(game.LogIn());
            EXPECT_EQ(whole(), expected);
            EXPECT_TRUE(isOnServer ? !RecordBeside().empty() : AccountGame::HasSetAside());
            EXPECT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
            for (const auto& each : std::filesystem::directory_iterator(Files::Data())) {
                const std::string name = each.path().filename().string();
                if (name.starts_with("un")) std::filesystem::remove(each.path());
            }
        }
}

TEST_F(Account, IsMendedFromTheNewestThatHasThePart) {
    constexpr auto all = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    constexpr const char* copy = "players-copy.sqlite";
    const std::filesystem::path server = Folder / "server";
    AccountGame game(Folder);
    const auto coins = [] { return PlayerWalletManager::Instance().GetMoneyById("SC").Amount; };
    struct Moment {
        std::filesystem::path Server;
        std::string Device;
        int Coins;
    };
    std::vector<Moment> moments;
    for (const char* name : {"first", "second", "last"}) {
        game.StartServer();
        ASSERT_TRUE(game.LogIn());
        PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
        ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
        const int had = coins();
        game.End();
        game.StopServer();
        std::filesystem::copy(server, Folder / name, all);
        moments.push_back({Folder / name, *Files::Read(AccountGame::KeptFile()), had});
    }
    const struct {
        const char* Damage;
        int Device, Copy, Expected;  // no device: its file is gone
    } cases[] = {
        {"json_set(record, '$.W', 5)", 0, 2, 2},
        {"json_set(record, '$.W', 5)", 0, 1, 1},
        {"json_set(record, '$.W', 5)", 1, 0, 1},
        {"json_set(record, '$.W.C', json('[]'))", -1, 1, 1},
    };
    for (const auto& [damage, device, copied, expected] : cases) {
        SCOPED_TRACE(std::string(damage) + " " + std::to_string(device) + " " + std::to_string(copied));
        std::filesystem::copy(moments.back().Server, server, all);
        std::filesystem::copy(moments[copied].Server / copy, server / copy, all);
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
    EXPECT_TRUE(StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE)) << "no beginner";
    const CareerRewardTrack& road = PlayerData::Self->RewardTracks->CareerTrack;
    EXPECT_GE(road.ProgressData.ClaimedRewardIndex, 0);
    EXPECT_FALSE(road.IsClaimable(road.ProgressData.ClaimedRewardIndex + 1)) << "no reward comes twice";
    const std::string kept = RecordBeside();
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
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, true);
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
    for (const char* file : {"secrets.json", "secrets.json.copy"}) std::filesystem::remove(Files::Data() / file);
    Preferences::Reload();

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
