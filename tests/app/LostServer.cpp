#include "career/CupManager.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "race/rules/SettleRace.h"
#include "reports/PaperRace.h"
#include "server/Database.h"
#include "social/list/UIListScroller.h"
#include "social/rankings/LeaderboardController.h"
#include "tests/app/ServerDays.h"

namespace vexa {

class LostServer : public ServerDays {
protected:
    static constexpr int WonWithoutServer = 50 + 7;  // coins, in PlayWithoutServer
    // Seconds. Some tests let a minute pass before a login, since players don't log in twice in the same second.
    static constexpr int Minute = 60;

    static int Coins() { return PlayerWalletManager::Instance().GetMoneyById("SC").Amount; }
    // The player wins coins twice: before the game notices that the server is gone, and after that. Returns when the
    // device keeps them, or at once when it can't.
    void PlayWithoutServer() {
        ASSERT_TRUE(WaitUntilSaved());
        game.StopServer();
        PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
        ASSERT_TRUE(game.Happens([] { return OrvelHTTPManager::Instance()->IsCutOff(); }));
        PlayerWalletManager::Instance().IncrementBy("SC", 7, SaveNow);
        // One test puts a folder in the place of this file, so that the file can't be written.
        game.Happens([] { return AccountGame::IsKept() || std::filesystem::is_directory(AccountGame::KeptFile()); });
    }
};

TEST_F(LostServer, IsWaitedForWhileThePlayerGoesOn) {
    const int coins = Coins();
    PlayWithoutServer();
    bool isAnswered = false;
    ServerAPI::LeaderboardAPI::GetTopPlayers([&](const auto&) { isAnswered = true; }, /*limit=*/20, /*skip=*/0,
                                             SearchTypes::Global);
    EXPECT_FALSE(game.Service->IsSaved());
    game.StartServer();
    EXPECT_TRUE(game.Happens([&] { return isAnswered && game.Service->IsSaved(); }));
    EXPECT_FALSE(OrvelHTTPManager::Instance()->IsCutOff());
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(Coins(), coins + WonWithoutServer);
}

TEST_F(LostServer, TakesWhatAnEarlierGameCouldNotSave) {
    const int coins = Coins();
    PlayWithoutServer();
    AccountGame::End();
    game.StartServer();
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(Coins(), coins + WonWithoutServer);
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(Coins(), coins + WonWithoutServer) << "the coins come only once";
}

// Whatever goes wrong at the next login, the one after it still brings everything.
TEST_F(LostServer, LosesNothingWhenTheNextLoginGoesWrong) {
    // Logs in, and lets `fail` happen as soon as the server has answered the login.
    const auto failAfterLogin = [&](const std::function<void()>& fail) {
        const std::shared_ptr<PlayerData> earlier = PlayerData::Self;
        const int listener = PlayerDataServiceClient::OnPlayerLogin.Add([&] {
            // LogIn() has cleared the player. When the real game starts anew without closing, the earlier player is
            // still there at this moment. So he is put back.
            PlayerData::Self = earlier;
            fail();
        });
        EXPECT_TRUE(LogIn()) << "the game starts in spite of the trouble";
        PlayerDataServiceClient::OnPlayerLogin.Remove(listener);
    };
    const auto change = [&](const char* command) { server::Database(Folder / "server/players.sqlite").Run(command); };
    const struct {
        const char* Name;
        std::function<void()> Happens;
    } troubles[] = {
        {"the login's answer is lost",
         [&] {
             auto& client = Object::Create("Client").Add<OrvelHTTPManager>();
             bool isConnected = false, isAnswered = false;
             const int listener = OrvelHTTPManager::OnConnectedEvent.Add([&](bool) { isConnected = true; });
             client.Init();
             EXPECT_TRUE(game.Happens([&] { return isConnected; }));
             OrvelHTTPManager::OnConnectedEvent.Remove(listener);
             ServerAPI::PlayerAPI::Login([&](const auto&) { isAnswered = true; });  // the answer itself is dropped
             EXPECT_TRUE(game.Happens([&] { return isAnswered; }));
         }},
        {"the server is lost after the login",
         [&] {
             failAfterLogin([&] { game.StopServer(); });
             EXPECT_TRUE(game.Happens([] { return OrvelHTTPManager::Instance()->IsCutOff(); }));
         }},
        {"the save is refused",
         [&] {
             failAfterLogin([&] {
                 change("CREATE TRIGGER refuse BEFORE UPDATE ON players BEGIN SELECT RAISE(ABORT, 'refused'); END");
             });
             // A server that can't write answers that it has no room.
             EXPECT_TRUE(game.Happens([] { return OrvelHTTPManager::Instance()->HasNoRoom(); }));
             AccountGame::End();
             change("DROP TRIGGER refuse");
         }},
    };
    for (const auto& trouble : troubles) {
        SCOPED_TRACE(trouble.Name);
        const int coins = Coins();
        PlayWithoutServer();
        AccountGame::End();
        server::Clock::Skipped += Minute;
        game.StartServer();
        trouble.Happens();
        AccountGame::End();
        server::Clock::Skipped += Minute;
        game.StartServer();
        ASSERT_TRUE(LogIn());
        EXPECT_EQ(Coins(), coins + WonWithoutServer);
        EXPECT_TRUE(WaitUntilSaved());
        EXPECT_FALSE(AccountGame::HasSetAside());
    }
}

TEST_F(LostServer, SetsAsideWhatTheServerWillNeverTake) {
    const int coins = Coins();
    ASSERT_TRUE(WaitUntilSaved());
    bool isRefused = false;
    const int listener = OrvelHTTPManager::OnCallsLost.Add([&] { isRefused = true; });
    PlayerData::Self->Progression.CareerTrophies = 20'000'000;  // more than the server accepts
    PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
    EXPECT_TRUE(game.Happens([&] { return isRefused; }));
    OrvelHTTPManager::OnCallsLost.Remove(listener);
    ASSERT_TRUE(LogIn());
    EXPECT_TRUE(WaitUntilSaved());
    EXPECT_EQ(Coins(), coins);
    EXPECT_TRUE(AccountGame::HasSetAside());
}

TEST_F(LostServer, TriesAgainToKeepWhatCouldNotBeWritten) {
    const int coins = Coins();
    const auto file = AccountGame::KeptFile();
    std::filesystem::remove(file);
    std::filesystem::create_directories(file / "in the way");
    PlayWithoutServer();
    const double afterFirstTry = Time::UnscaledNow() + 0.1;
    game.Happens([&] { return Time::UnscaledNow() > afterFirstTry; });
    std::filesystem::remove_all(file);  // now there is room for the file
    EXPECT_TRUE(game.Happens([&] { return std::filesystem::is_regular_file(file); }));
    AccountGame::End();
    game.StartServer();
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(Coins(), coins + WonWithoutServer);
}

TEST_F(LostServer, AddsWhatWasWonHereToWhatAnotherDeviceHasSavedSince) {
    const int coins = Coins(), gems = PlayerWalletManager::Instance().GetMoneyById("HC").Amount;
    PlayWithoutServer();
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, SaveNow);
    AccountGame::End();
    game.StartServer();

    // The other device, a phone, logs in without this device's file. It gets the largest pack of gems and spends three
    // coins.
    const auto file = AccountGame::KeptFile(), aside = Folder / "aside", phone = Folder / "phone";
    std::filesystem::rename(file, aside);
    server::Clock::Skipped += Minute;
    ASSERT_TRUE(LogIn());
    PlayerWalletManager::Instance().IncrementBy("HC", 6500, SaveNow);
    PlayerWalletManager::Instance().DecrementBy("SC", 3, SaveNow);
    ASSERT_TRUE(WaitUntilSaved());
    AccountGame::End();
    std::filesystem::rename(file, phone);
    std::filesystem::rename(aside, file);

    for (const char* device : {"here", "here again", "on the other device"}) {
        SCOPED_TRACE(device);
        if (std::string_view(device) == "on the other device")
            std::filesystem::copy_file(phone, file, std::filesystem::copy_options::overwrite_existing);
        ASSERT_TRUE(LogIn());
        EXPECT_EQ(Coins(), coins + WonWithoutServer - 3);
        EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("HC").Amount, gems + 6500);
        EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
        EXPECT_TRUE(WaitUntilSaved());
        AccountGame::End();
    }
    EXPECT_FALSE(AccountGame::HasSetAside());
}

TEST_F(LostServer, LosesNothingToAnotherDeviceThatOnlyLooksIn) {
    const int coins = Coins();
    PlayWithoutServer();
    AccountGame::End();
    game.StartServer();
    const auto file = AccountGame::KeptFile(), aside = Folder / "aside";
    std::filesystem::rename(file, aside);
    ASSERT_TRUE(LogIn());
    StatsManager::Instance().Count(StatIds::SESSIONS_TOTAL);
    ServicesController::PlayerDataService().UpdateProgression();
    ASSERT_TRUE(WaitUntilSaved());
    AccountGame::End();
    std::filesystem::rename(aside, file);
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(Coins(), coins + WonWithoutServer);
}

// The server is restored from an older copy while the game runs, and the game makes no call in the meantime.
TEST_F(LostServer, GetsEverythingAgainThoughItsLossWasNotNoticed) {
    ASSERT_TRUE(WaitUntilSaved());
    const auto server = Folder / "server", earlier = Folder / "earlier";
    game.StopServer();
    std::filesystem::copy(server, earlier, std::filesystem::copy_options::recursive);
    game.StartServer();
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, SaveNow);
    ASSERT_TRUE(WaitUntilSaved());
    game.StopServer();
    std::filesystem::remove_all(server);
    std::filesystem::rename(earlier, server);
    game.StartServer();
    PlayerWalletManager::Instance().IncrementBy("SC", 5, SaveNow);
    ASSERT_TRUE(WaitUntilSaved());
    EXPECT_FALSE(OrvelHTTPManager::Instance()->IsCutOff());
    AccountGame::End();
    std::filesystem::remove(AccountGame::KeptFile());
    ASSERT_TRUE(LogIn());
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
}

TEST_F(LostServer, GoesOnWithTheNewestOfWhatWasKeptAndSaved) {
    const auto file = AccountGame::KeptFile(), server = Folder / "server", aside = Folder / "aside";
    constexpr auto all = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    const auto earn = [&](int coins) {
        PlayerWalletManager::Instance().IncrementBy("SC", coins, SaveNow);
        ASSERT_TRUE(WaitUntilSaved());
    };
    const struct {
        const char* Name;
        int Earned;  // coins, in all that happens
        std::function<void()> Happens;
    } cases[] = {
        {"the server comes back with older records", 10 + 3 + WonWithoutServer,
         [&] {
             AccountGame::End();
             game.StopServer();
             std::filesystem::copy(server, aside, all);
             // Two logins, so that the older records are more than one login behind.
             for (const int coins : {10, 3}) {
                 game.StartServer();
                 ASSERT_TRUE(LogIn());
                 earn(coins);
             }
             PlayWithoutServer();
             AccountGame::End();
             std::filesystem::remove_all(server);
             std::filesystem::rename(aside, server);
         }},
        {"the device has an older record than the server", WonWithoutServer + 3,
         [&] {
             PlayWithoutServer();
             AccountGame::End();
             std::filesystem::copy(file, aside);
             game.StartServer();
             ASSERT_TRUE(LogIn());
             earn(3);
             AccountGame::End();
             std::filesystem::rename(aside, file);
         }},
    };
    for (const auto& [name, earned, happens] : cases) {
        SCOPED_TRACE(name);
        const int coins = Coins();
        happens();
        game.StartServer();
        ASSERT_TRUE(LogIn());
        EXPECT_EQ(Coins(), coins + earned);
        EXPECT_TRUE(WaitUntilSaved());
        EXPECT_FALSE(AccountGame::HasSetAside());
    }
}

TEST_F(LostServer, LosesNothingWhileItRefusesToSave) {
    ASSERT_TRUE(WaitUntilSaved());
    server::Database records(Folder / "server/players.sqlite");
    records.Run("CREATE TRIGGER refuse BEFORE UPDATE ON players BEGIN SELECT RAISE(ABORT, 'refused'); END");
    PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
    EXPECT_TRUE(game.Happens(&AccountGame::IsKept)) << "the device keeps the coins, even if the game is killed now";
    records.Run("DROP TRIGGER refuse");
    EXPECT_TRUE(WaitUntilSaved());
}

// After a race, the device notes at once that the cup has gone on. So it must keep the race's pay at once, too.
TEST_F(LostServer, LosesNoPayOfARaceWhenTheGameIsKilledRightAfterIt) {
    // A cup pays after its last race. Once this tutorial is complete, each new cup has only one race.
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CONTROLS_COMPLETE);
    CupManager::Instance().Initialize("street");
    ASSERT_TRUE(WaitUntilSaved());
    game.StopServer();
    SettleRace(*DriveOnPaper(/*place=*/0));
    World::Instance().Frame(0.001f);  // at its end, the device keeps the pay
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    // End would still save, so the player's folder is put back to what it was before.
    const auto player = Files::Data(), aside = Folder / "aside";
    std::filesystem::copy(player, aside, std::filesystem::copy_options::recursive);
    AccountGame::End();
    std::filesystem::remove_all(player);
    std::filesystem::rename(aside, player);
    Preferences::Reload();
    game.StartServer();
    ASSERT_TRUE(LogIn());
    EXPECT_GT(trophies, 0);
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, trophies);
}

TEST_F(LostServer, IsReportedOnTheRankingsPageUntilItIsBack) {
    ASSERT_TRUE(game.Happens([] { return Backend::Instance()->HasLoggedIn; }));
    int& port = EnvironmentSettings::Active().BackendPort;
    const int working = std::exchange(port, 1);  // no server listens at port 1
    Object* page = Instantiate("widgets/events/rankings");
    ASSERT_TRUE(page);
    Object& everybody = *page->Find("View/Everybody");
    everybody.SetActive(true);
    page->Find("View")->SetActive(true);
    const auto& board = *everybody.Get<LeaderboardController>();
    const std::string told = Localization::Translate("Menu/Rankings/Unreachable");
    EXPECT_TRUE(game.Happens([&] { return board.LoadingIndicator->Value == told; }));
    port = working;
    EXPECT_TRUE(game.Happens([&] { return !board.List->Data().empty(); }));
}

}  // namespace vexa
