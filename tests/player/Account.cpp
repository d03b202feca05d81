#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "backend/ServerAPI.h"
#include "core/EnvironmentSettings.h"
#include "core/Gval.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Preferences.h"
#include "player/PlayerWalletManager.h"
#include "player/ServiceControllerVexa.h"
#include "server/LocalServer.h"

using namespace vexa;

namespace {

// A game with a server of its own in an empty folder.
class Account : public testing::Test {
protected:
    void SetUp() override {
        _folder = std::filesystem::temp_directory_path() / ("skidmoor-account-" + std::to_string(getpid()));
        std::filesystem::remove_all(_folder);
        Files::SetData(_folder / "player");
        Preferences::Reload();
        StartServer();
    }
    void TearDown() override {
        EndGame();
        _server.reset();
        std::filesystem::remove_all(_folder);
        Preferences::Reload();
    }

    void StartServer() {
        _server.reset();
        _server = std::make_unique<server::LocalServer>(
            server::LocalServer::Settings{.Folder = _folder / "server", .GamePort = 0, .BackendPort = 0});
        while (!_server->IsReady() && !_server->HasFailed()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EnvironmentSettings::Active().GameServerPort = _server->GamePort();
        OrvelHTTPManager::TrustedCertificate = _server->CertificateFile();
    }

    // Frames pass until something has happened; false when it doesn't.
    template <class Condition>
    static bool Happens(Condition condition) {
        for (int frame = 0; frame < 5000 && !condition(); ++frame) {
            World::Instance().Frame(0.001f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }

    bool LogIn() {
        EndGame();
        Object& services = Object::Create("Services");
        auto& service = services.Add<PlayerDataServiceClient>();
        auto& client = services.Add<OrvelHTTPManager>();
        auto& controller = services.Add<ServiceControllerVexa>();
        controller.HttpManager = &client;
        controller.PlayerDataServiceClient = &service;
        bool done = false;
        controller.Initialize([&] { done = true; }, [](const std::exception&) {});
        return Happens([&] { return done; });
    }
    // As when the window is closed.
    static void EndGame() {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }

    std::filesystem::path _folder;
    std::unique_ptr<server::LocalServer> _server;
};

TEST_F(Account, KeepsTheRecordOverRestarts) {
    ASSERT_TRUE(LogIn());
    const std::string id = PlayerData::Self->Profile.Id;
    const auto cars = PlayerData::Self->Inventory.CarDatas.size();
    EXPECT_GT(cars, 0u);
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;

    PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, true);
    PlayerData::Self->UpdatePlayerInformation("Ann Lee", "", "FI");
    ServicesController::PlayerDataService().UpdatePlayerPublicInformation(PlayerData::Self);
    EndGame();
    StartServer();

    ASSERT_TRUE(LogIn());
    EXPECT_EQ(PlayerData::Self->Profile.Id, id);
    EXPECT_EQ(PlayerData::Self->Profile.Name, "Ann Lee");
    EXPECT_EQ(PlayerData::Self->Profile.CountryCode, "FI");
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins + 50);
    EXPECT_EQ(PlayerData::Self->Inventory.CarDatas.size(), cars + 1);
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
}

}  // namespace
