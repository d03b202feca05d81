#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <thread>

#include "backend/Logins.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/net/Http.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServiceControllerVexa.h"
#include "server/start/LocalServer.h"

namespace vexa {

// A game without screens: it logs in and saves as the real one does.
class AccountGame {
public:
    explicit AccountGame(std::filesystem::path folder) : _folder(std::move(folder)) {
        Files::SetData(_folder / "player");
        Preferences::Reload();
        Logins::Server.clear();                // the server's key: without it, the server is known by its address
        Logins::Address = _folder / "server";  // the built-in server's address is its folder, as its port may change
    }
    ~AccountGame() { End(); }

    void StartServer() {
        _server.reset();
        _server = std::make_unique<server::LocalServer>(
            server::LocalServer::Settings{.Folder = _folder / "server", .GamePort = 0, .BackendPort = 0});
        while (!_server->IsReady() && !_server->HasFailed()) Rest();
        UseServer(_server->GamePort());
    }
    void StopServer() { _server.reset(); }
    void UseServer(int port) {
        EnvironmentSettings::Active().GameServerPort = port;
        OrvelHTTPManager::TrustedCertificate = _folder / "server/certificate.pem";
    }

    // Lets frames pass until `condition` is true; returns false when it never is. A frame counts as 20 ms, but takes
    // only about one, so the game's own waits are soon over. No frame passes while the server is busy with an answer.
    template <class Condition>
    static bool Happens(Condition condition) {
        for (int frame = 0; frame < 10000 && !condition(); ++frame) {
            Http::WaitForAll(LongestAnswer);
            World::Instance().Frame(0.02f);
            Rest();
        }
        return condition();
    }

    bool LogIn() {
        End();
        Object& services = Object::Create("Services");
        Service = &services.Add<PlayerDataServiceClient>();
        auto& client = services.Add<OrvelHTTPManager>();
        auto& controller = services.Add<ServiceControllerVexa>();
        controller.HttpManager = &client;
        controller.PlayerDataServiceClient = Service;
        bool done = false;
        controller.Initialize([&] { done = true; }, [](const std::exception&) {});
        return Happens([&] { return done; });
    }
    // Ends the game, as closing its window does.
    static void End() {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    static void Rest() { std::this_thread::sleep_for(std::chrono::milliseconds(1)); }

    // The file in which the device keeps the player's newest record.
    static std::filesystem::path KeptFile() { return KeptRecord::FileOf(OrvelHTTPManager::PlayerId()); }
    // True when that file holds the coins that the player has now.
    static bool IsKept() {
        return Files::ReadJson(KeptFile())["Record"]["W"]["C"][0]["A"].AsInt(-1) ==
               PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    }
    // True when the game has set aside a record of this device, because it couldn't go on with it.
    static bool HasSetAside() {
        return std::ranges::any_of(std::filesystem::directory_iterator(Files::Data()), [](const auto& file) {
            return file.path().filename().string().starts_with("unsaved-record");
        });
    }

    Ref<PlayerDataServiceClient> Service;

private:
    static constexpr double LongestAnswer = 5;  // seconds

    std::filesystem::path _folder;
    std::unique_ptr<server::LocalServer> _server;
};

class Account : public testing::Test {
protected:
    // Holds all data of the test: AccountGame moves Files::Data() to a folder in it.
    const std::filesystem::path Folder = Files::Data();
};

}  // namespace vexa
