#include "tests/player/Account.h"

#include "backend/ServerAPI.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/StatsManager.h"
#include "server/Database.h"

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

    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, 300);
    EXPECT_EQ(PlayerData::Self->Inventory.CarDatas.size(), 1u);
    EXPECT_TRUE(StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE)) << "no beginner";
    const std::string kept = RecordBeside();
    EXPECT_NE(kept.find("v_ral#1|many|1|0|"), std::string::npos);
    EXPECT_EQ(kept.find(OrvelHTTPManager::Password()), std::string::npos);
}

TEST_F(Account, AlwaysHasACarToDrive) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const auto damage = [&](const char* cars) {
        ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
        game.End();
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
