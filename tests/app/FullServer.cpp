#include <sys/mount.h>

#include <fstream>

#include "app/Boot.h"
#include "engine/base/Application.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

// The server's disk is full, so it can't save any more.
class FullServer : public Account {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        ConnectRooms();
    }
    void TearDown() override { AccountGame::End(); }
};

}  // namespace

TEST_F(FullServer, LetsThePlayerGoOn) {
    const std::filesystem::path disk = Folder / "server";
    std::filesystem::create_directories(disk);
    if (mount("tmpfs", disk.c_str(), "tmpfs", 0, "size=3m") != 0)
        GTEST_SKIP() << "needs a disk of its own, which only root can make";
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    const std::string id = PlayerData::Self->Profile.Id;
    const int before = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    bool isLost = false;
    const int listener = OrvelHTTPManager::OnCallsLost.Add([&] { isLost = true; });

    std::ofstream filler(disk / "filler");
    while (filler << std::string(4096, 'x') << std::flush) {
    }
    filler.close();
    // The server may still have room for a save or two, so the player wins coins until it can't save them.
    const auto winsMoreThanTheServerSaves = [&] {
        if (game.Service->IsSaved()) PlayerWalletManager::Instance().IncrementBy("SC", 50, SaveNow);
        return !game.Service->IsSaved() && AccountGame::IsKept();
    };
    EXPECT_TRUE(game.Happens(winsMoreThanTheServerSaves)) << "the device keeps what the player wins";
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;
    EXPECT_GT(coins, before);

    ASSERT_TRUE(game.LogIn()) << "the next start needs no free disk either";
    EXPECT_EQ(PlayerData::Self->Profile.Id, id);
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins);

    // With room again, the server gets everything.
    std::filesystem::remove(disk / "filler");
    EXPECT_TRUE(game.Happens([&] { return game.Service->IsSaved(); }));
    EXPECT_FALSE(isLost);
    OrvelHTTPManager::OnCallsLost.Remove(listener);
    std::filesystem::remove(AccountGame::KeptFile());  // so the next login can take the record only from the server
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins);
    game.StopServer();
    umount2(disk.c_str(), MNT_DETACH);
}
