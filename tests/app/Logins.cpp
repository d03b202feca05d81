#include "backend/Logins.h"

#include "app/OwnServer.h"
#include "player/record/PlayerData.h"
#include "tests/player/Account.h"

namespace vexa {

class ManyServers : public Account {
protected:
    void TearDown() override {
        AccountGame::End();
        Logins::Server.clear();
        Logins::IsOwnServer = false;
    }
    // Who he is on his own server, or on the one of that folder.
    std::string PlayAt(const std::string& folder) {
        EnvironmentSetting& settings = EnvironmentSettings::Active();
        settings.GameServerHost = EnvironmentSetting().GameServerHost;
        settings.GameServerCertificate.clear();
        settings.GameServerPort = settings.BackendPort = 0;
        std::unique_ptr<server::LocalServer> friends;
        std::optional<OwnServer::Other> other;
        if (folder != "own") {
            friends = std::make_unique<server::LocalServer>(
                server::LocalServer::Settings{.Folder = Folder / folder, .GamePort = 0, .BackendPort = 0});
            while (!friends->IsReady() && !friends->HasFailed()) AccountGame::Rest();
            other = {"127.0.0.1", friends->GamePort(), friends->CertificateFile()};
        }
        OwnServer server(Folder / "own", other);
        while (!server.IsUp()) AccountGame::Rest();
        for (const Logins::Login& login : Logins::Offered())
            EXPECT_TRUE(Logins::IsOwnServer || login.Server == Logins::Server) << "a password goes to a stranger";
        EXPECT_TRUE(game.LogIn());
        const std::string id = PlayerData::Self->Profile.Id;
        AccountGame::End();
        Preferences::Save();
        Preferences::Reload();
        return id;
    }

    AccountGame game{Folder};
};

TEST_F(ManyServers, KnowThePlayerAgain) {
    const std::string alone = PlayAt("own"), guest = PlayAt("friends");
    EXPECT_NE(alone, guest);
    EXPECT_EQ(PlayAt("own"), alone);
    EXPECT_EQ(PlayAt("friends"), guest);

    // It starts without its records once.
    const auto records = Folder / "friends", aside = Folder / "aside";
    std::filesystem::rename(records, aside);
    std::filesystem::create_directories(records);
    for (const char* file : {"certificate.pem", "key.pem"}) std::filesystem::copy(aside / file, records / file);
    EXPECT_NE(PlayAt("friends"), guest);
    std::filesystem::remove_all(records);
    std::filesystem::rename(aside, records);
    EXPECT_EQ(PlayAt("friends"), guest);
    EXPECT_EQ(PlayAt("own"), alone);
}

TEST_F(ManyServers, TakeOverTheLoginOfAnEarlierVersion) {
    const std::string alone = PlayAt("own");
    Preferences::SetSecret("LOGINSERVER", "");
    Preferences::SetSecret("LOGINS", "");
    game.StartServer();
    Logins::Server = "elsewhere";
    Logins::IsOwnServer = false;
    ASSERT_TRUE(game.LogIn());
    EXPECT_NE(PlayerData::Self->Profile.Id, alone);
    game.StopServer();
    EXPECT_EQ(PlayAt("own"), alone);
}

}  // namespace vexa
