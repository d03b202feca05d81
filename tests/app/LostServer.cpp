#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "social/list/UIListScroller.h"
#include "social/rankings/LeaderboardController.h"
#include "tests/app/ServerDays.h"

namespace vexa {

class LostServer : public ServerDays {
protected:
    static int Coins() { return PlayerWalletManager::Instance().GetMoneyById("SC").Amount; }
    void PlayWithoutServer() {
        ASSERT_TRUE(IsSaved());
        game.StopServer();
        PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
        ASSERT_TRUE(game.Happens([] { return OrvelHTTPManager::Instance()->IsCutOff(); }));
        PlayerWalletManager::Instance().IncrementBy("SC", 7, true);
        game.Happens([] { return std::filesystem::exists(Files::Data() / "unsaved-record.json"); });
    }
};

TEST_F(LostServer, IsWaitedForWhileThePlayerGoesOn) {
    const int coins = Coins();
    PlayWithoutServer();
    bool isAnswered = false;
    ServerAPI::LeaderboardAPI::GetTopPlayers([&](const auto&) { isAnswered = true; }, 20, 0, SearchTypes::Global);
    EXPECT_FALSE(game.Service->IsSaved());
    game.StartServer();
    EXPECT_TRUE(game.Happens([&] { return isAnswered && game.Service->IsSaved(); }));
    EXPECT_FALSE(OrvelHTTPManager::Instance()->IsCutOff());
    ASSERT_TRUE(Come());
    EXPECT_EQ(Coins(), coins + 57);
}

TEST_F(LostServer, TakesWhatAnEarlierGameCouldNotSave) {
    const int coins = Coins();
    PlayWithoutServer();
    AccountGame::End();
    game.StartServer();
    ASSERT_TRUE(Come());
    EXPECT_EQ(Coins(), coins + 57);
    ASSERT_TRUE(Come());
    EXPECT_EQ(Coins(), coins + 57) << "once";
}

TEST_F(LostServer, KeepsWhatWasPlayedOnAnotherDeviceSince) {
    const int coins = Coins();
    PlayWithoutServer();
    AccountGame::End();
    game.StartServer();
    const auto file = Files::Data() / "unsaved-record.json", pocket = Folder / "pocket";
    std::filesystem::rename(file, pocket);
    server::Clock::Skipped += 60;
    ASSERT_TRUE(Come());
    AccountGame::End();
    std::filesystem::rename(pocket, file);
    ASSERT_TRUE(Come());
    EXPECT_EQ(Coins(), coins);
    EXPECT_FALSE(std::filesystem::exists(file)) << "it lies aside, under another name";
}

TEST_F(LostServer, OfRankingsIsToldAndTriedAgain) {
    ASSERT_TRUE(game.Happens([] { return Backend::Instance()->HasLoggedIn; }));
    int& port = EnvironmentSettings::Active().BackendPort;
    const int working = std::exchange(port, 1);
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
