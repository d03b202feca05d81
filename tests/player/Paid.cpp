#include "core/values/TimeUtils.h"
#include "server/Clock.h"
#include "server/Database.h"
#include "store/Purchaser.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

// The file in which the store notes all payments.
std::filesystem::path Books() { return Files::Data() / "app-store.json"; }
std::vector<LocalAppStore::Entry> Entries() {
    return FromJson<std::vector<LocalAppStore::Entry>>(Files::ReadJson(Books()));
}
int Gems() { return PlayerWalletManager::Instance().GetMoneyById("HC").Amount; }

// Opens the store and hands over what was paid, as the game does at its start.
LocalAppStore& OpenStore() {
    auto opened = std::make_unique<LocalAppStore>();
    LocalAppStore& store = *opened;
    Purchaser::Instance().Initialize(std::move(opened));  // only sets the store
    Purchaser::Instance().Initialize();                   // goes on with unfinished payments
    return store;
}

}  // namespace

// The player has a garage on his own server, and one on a friend's. His device has one store for both.
TEST_F(Account, GetsOnlyWhatWasPaidInIt) {
    constexpr int packGems = 80;  // in the pack "gems_small"
    AccountGame friends(Folder / "friends"), own(Folder);
    const auto playOn = [](AccountGame& game, const char* address) {
        game.End();
        game.StartServer();
        Logins::Address = address;
        return game.LogIn();
    };
    ASSERT_TRUE(playOn(friends, "friends"));
    const int gemsOfNewGarage = Gems();
    ASSERT_TRUE(friends.Happens([&] { return friends.Service->IsSaved(); }));
    friends.StopServer();  // a payment counts only once the server has checked it
    ASSERT_TRUE(OpenStore().TakePayment("gems_small", /*delay=*/0));

    // In the other garage, the new payment waits. An earlier version of the game has left a payment that names no
    // garage.
    ASSERT_TRUE(playOn(own, "own"));
    auto entries = Entries();
    entries.push_back({"earlier", "gems_small", entries[0].Date});
    Files::Write(Books(), ToJson(entries).Text());
    LocalAppStore& store = OpenStore();
    EXPECT_TRUE(store.HasUnfinishedElsewhere());
    EXPECT_TRUE(own.Happens([] { return Entries()[1].IsConfirmed; }));
    EXPECT_EQ(Gems(), gemsOfNewGarage + packGems) << "only the earlier version's payment counts here";

    ASSERT_TRUE(playOn(friends, "friends"));
    OpenStore();
    EXPECT_TRUE(friends.Happens([] { return Entries()[0].IsConfirmed; }));
    EXPECT_EQ(Gems(), gemsOfNewGarage + packGems);
}

TEST_F(Account, StaysVIPOnEveryDeviceForItsWeek) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    ASSERT_TRUE(OpenStore().TakePayment(Purchaser::VIPProduct, /*delay=*/0));
    const auto isVIP = [] { return PlayerData::Self->Profile.IsVIP; };
    ASSERT_TRUE(game.Happens([&] { return isVIP() && game.Service->IsSaved(); }));

    // The server is restored from an older copy, which lacks the receipt.
    const auto receipts = [&](const char* query) {
        return server::Database(Folder / "server/players.sqlite").Run(std::string(query) + " FROM receipts");
    };
    receipts("DELETE");
    ASSERT_TRUE(game.LogIn());
    OpenStore();
    EXPECT_TRUE(game.Happens([&] { return !receipts("SELECT *").empty(); }));

    for (const bool isDamaged : {false, true}) {
        SCOPED_TRACE(isDamaged ? "a device with damaged books" : "a device that has never paid");
        game.End();
        for (const char* suffix : {"", ".copy"}) {
            std::filesystem::remove(Books().string() + suffix);
            if (isDamaged) Files::Write(Books().string() + suffix, "[{");
        }
        ASSERT_TRUE(game.LogIn());
        OpenStore();
        EXPECT_TRUE(isVIP());
        EXPECT_TRUE(game.Happens([] { return LocalAppStore().IsSubscribed(Purchaser::VIPProduct); }));
        EXPECT_TRUE(isVIP());
    }

    // The week ends while the game runs, and also before the next login.
    const std::int64_t today = TimeUtils::CurrentTime();
    TimeUtils::SaveServerTime(today + 8 * TimeUtils::DAY_AS_SECONDS);
    EXPECT_TRUE(game.Happens([&] { return !isVIP(); }));
    TimeUtils::SaveServerTime(today);
    ASSERT_TRUE(game.Happens(isVIP));
    server::Clock::SetTo(server::Clock::Now() + 8 * TimeUtils::DAY_AS_SECONDS);
    ASSERT_TRUE(game.LogIn());
    OpenStore();
    EXPECT_TRUE(game.Happens([&] { return !isVIP(); }));
}
