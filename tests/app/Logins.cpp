#include "backend/Logins.h"

#include "app/OwnServer.h"
#include "player/record/PlayerData.h"
#include "server/Database.h"
#include "tests/player/Account.h"

namespace vexa {

// The player has a garage on his own server, and others on servers of friends. Each server must know him again.
class ManyServers : public Account {
protected:
    void TearDown() override {
        AccountGame::End();
        Logins::Server.clear();
    }
    // Starts the game and ends it again: with the player's own server for "own", or else with a friend's server, whose
    // files lie in `folder`. The garage must have the coins that it had the last time, and gets ten more. Returns the
    // player's id on that server.
    std::string PlayAt(const std::string& folder) {
        EnvironmentSetting& settings = EnvironmentSettings::Active();
        settings.GameServerHost = EnvironmentSetting().GameServerHost;
        settings.GameServerCertificate.clear();
        settings.GameServerPort = settings.BackendPort = 0;
        std::unique_ptr<server::LocalServer> friendsServer;
        std::optional<OwnServer::Other> other;
        if (folder != "own") {
            friendsServer = std::make_unique<server::LocalServer>(
                server::LocalServer::Settings{.Folder = Folder / folder, .GamePort = portOf[folder], .BackendPort = 0});
            while (!friendsServer->IsReady() && !friendsServer->HasFailed()) AccountGame::Rest();
            portOf[folder] = friendsServer->GamePort();
            other = {"127.0.0.1", friendsServer->GamePort(), friendsServer->CertificateFile()};
        }
        OwnServer server(Files::Data() / "server", other);
        while (!server.GoOnStarting()) AccountGame::Rest();
        const Logins::Login login = Logins::Here();
        // The first versions of the game kept no server with a login. Such a login may be tried anywhere.
        if (login.IsOfKnownServer()) {
            EXPECT_TRUE(login.Server == Logins::Server || login.Address == Logins::Address)
                << "a password may go only to the server that it belongs to";
        }
        EXPECT_TRUE(game.LogIn());
        const std::string id = PlayerData::Self->Profile.Id;
        PlayerWalletManager& wallet = PlayerWalletManager::Instance();
        const auto known = coinsAt.find(folder);
        if (known != coinsAt.end()) {
            EXPECT_EQ(wallet.GetMoneyById("SC").Amount, known->second) << "another garage than before at " << folder;
        }
        wallet.IncrementBy("SC", 10, SaveNow);
        coinsAt[folder] = wallet.GetMoneyById("SC").Amount;
        AccountGame::End();
        Preferences::Save();
        Preferences::Reload();
        return id;
    }

    AccountGame game{Folder};
    std::map<std::string, int> coinsAt, portOf;
};

TEST_F(ManyServers, KnowThePlayerAgain) {
    const std::string alone = PlayAt("own"), guest = PlayAt("friends");
    EXPECT_NE(alone, guest);
    EXPECT_EQ(PlayAt("own"), alone);
    EXPECT_EQ(PlayAt("friends"), guest);

    // The friend's server once starts without its records, and then gets them back. While it has none, it registers the
    // player anew, with the id that his game remembers.
    const auto records = Folder / "friends", aside = Folder / "aside";
    std::filesystem::rename(records, aside);
    std::filesystem::create_directories(records);
    for (const char* file : {"certificate.pem", "key.pem"}) std::filesystem::copy(aside / file, records / file);
    EXPECT_EQ(PlayAt("friends"), guest);
    std::filesystem::remove_all(records);
    std::filesystem::rename(aside, records);
    EXPECT_EQ(PlayAt("friends"), guest);
    EXPECT_EQ(PlayAt("own"), alone);
}

TEST_F(ManyServers, KeepHisGarageWhateverFileIsLost) {
    const std::string alone = PlayAt("own"), guest = PlayAt("friends");
    const auto own = Files::Data() / "server", friends = Folder / "friends";
    const auto forgetPasswords = [](const std::filesystem::path& server) {
        server::Database(server / "players.sqlite").Run("UPDATE players SET password = ''");
    };
    for (const auto& server : {own, friends}) std::filesystem::remove(server / "key.pem");
    EXPECT_EQ(PlayAt("friends"), guest);
    EXPECT_EQ(PlayAt("own"), alone);

    // His own server knows its owner without a password, and gives him a new one.
    forgetPasswords(own);
    EXPECT_EQ(PlayAt("own"), alone);
    forgetPasswords(friends);
    // He keeps his garage there, but gets a new id.
    const std::string newId = PlayAt("friends");
    EXPECT_NE(newId, guest) << "without a password, anybody could say that he is this player";
    EXPECT_EQ(PlayAt("friends"), newId);

    for (const char* file : {"secrets.json", "secrets.json.copy"}) std::filesystem::remove(Files::Data() / file);
    Preferences::Reload();
    EXPECT_EQ(PlayAt("own"), alone);
}

// All preferences are lost. On the player's own server, there is also a guest with more trophies.
TEST_F(ManyServers, TellTheFoldersOwnerFromAGuest) {
    const std::string alone = PlayAt("own");
    server::Database(Files::Data() / "server/players.sqlite")
        .Run(
            "INSERT INTO players (id, password, name, trophies, record) SELECT 'ben', '', 'Ben', 7, record FROM "
            "players");
    for (const char* file : {"secrets.json", "preferences.json"})
        for (const char* ending : {"", ".copy"}) std::filesystem::remove(Files::Data() / (std::string(file) + ending));
    Preferences::Reload();
    EXPECT_EQ(PlayAt("own"), alone);
}

TEST_F(ManyServers, LetThePlayerBeginAnewWithoutPasswordAndRecord) {
    const std::string guest = PlayAt("friends");
    server::Database(Folder / "friends/players.sqlite").Run("UPDATE players SET password = ''");
    std::filesystem::remove(KeptRecord::FileOf(guest));
    coinsAt.clear();
    const std::string anew = PlayAt("friends");
    EXPECT_NE(anew, guest);
    EXPECT_EQ(PlayAt("friends"), anew);
    EXPECT_NE(Preferences::GetSecret("LOGINS").find(guest), std::string::npos)
        << "the old login is kept, since it may work again later";
}

TEST_F(ManyServers, GoOnWithTheKeptRecordWhenAllElseIsLost) {
    const auto loseAllElse = [] {
        for (const char* file : {"secrets.json", "secrets.json.copy", "server"})
            std::filesystem::remove_all(Files::Data() / file);
        Preferences::Reload();
    };
    const std::string first = PlayAt("own");
    loseAllElse();
    const std::string second = PlayAt("own");
    EXPECT_NE(second, first) << "only the id is new: PlayAt checks that the garage has its coins";
    EXPECT_EQ(PlayAt("own"), second);

    // An earlier version of the game could begin a new garage although the old record still lay in its file. To get
    // there, the test first takes the old record, with some trophies, out of its file.
    const std::filesystem::path kept = KeptRecord::FileOf(second);
    Json old = Files::ReadJson(kept);
    Json record = old["Record"], progress = record["P"];
    progress.Set("T", 7);  // trophies
    record.Set("P", progress);
    old.Set("Record", record);
    for (const auto& file : std::filesystem::directory_iterator(Files::Data()))
        if (file.path().filename().string().starts_with("record-")) std::filesystem::remove(file);
    // Now nothing is left, so a new garage begins.
    loseAllElse();
    const int oldCoins = coinsAt["own"];
    coinsAt.clear();
    PlayAt("own");
    // The old record lies in its file again. It has trophies and the new one has none, so the old garage comes back.
    Files::Write(kept, old.Text());
    coinsAt["own"] = oldCoins;
    PlayAt("own");
}

// PlayAt checks that the coins are still there.
TEST_F(ManyServers, FindEachGarageAgainWhenTheServersWereMadeAnew) {
    PlayAt("own");
    PlayAt("friends");
    const auto loseServers = [this] {
        for (const auto& server : {Files::Data() / "server", Folder / "friends"}) std::filesystem::remove_all(server);
    };
    // The player has also moved his folder.
    const std::filesystem::path moved = Folder / "moved";
    loseServers();
    std::filesystem::rename(Files::Data(), moved);
    Files::SetData(moved);
    Preferences::Reload();
    PlayAt("own");
    PlayAt("friends");

    // His logins are lost, too.
    loseServers();
    for (const char* file : {"secrets.json", "secrets.json.copy"}) std::filesystem::remove(moved / file);
    Preferences::Reload();
    PlayAt("own");
    PlayAt("friends");
}

TEST_F(ManyServers, BeginANewGarageBesideAnotherServerOfTheSameHost) {
    PlayAt("friends");
    const int first = coinsAt["friends"];
    PlayAt("friends");
    PlayAt("others");
    EXPECT_EQ(coinsAt["others"], first) << "a new garage begins with the same coins";
    PlayAt("friends");
}

// The first versions kept only the last id and password, and not the server to which they belong.
TEST_F(ManyServers, TakeOverTheLoginOfAnEarlierVersion) {
    const std::string alone = PlayAt("own");
    Preferences::SetSecret("LOGINSERVER", "");
    Preferences::SetSecret("LOGINS", "");
    // First he comes to a server that doesn't know this login. The login must not get lost there.
    game.StartServer();
    Logins::Server = Logins::Address = "elsewhere";
    ASSERT_TRUE(game.LogIn());
    EXPECT_NE(PlayerData::Self->Profile.Id, alone);
    game.StopServer();
    EXPECT_EQ(PlayAt("own"), alone);
}

}  // namespace vexa
