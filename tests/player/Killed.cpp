#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "engine/base/Random.h"
#include "garage/CarRepaint.h"
#include "garage/CardUpgrade.h"
#include "progression/PlayerProgressionManager.h"
#include "store/LootGrants.h"
#include "store/PlayerPrefsManager.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"
#include "tests/player/Account.h"

using namespace vexa;

// The game or its server is killed again and again while the player acts. At the next login, the last action must be
// there as a whole or not at all.
namespace {

constexpr const char* FolderVariable = "SKIDMOOR_KILLED_FOLDER";
constexpr const char* CardId = "v_ral#1";

int Coins() { return PlayerWalletManager::Instance().GetMoneyById("SC").Amount; }
// Each action wins one gem, so the gems tell how many there were.
int Actions() { return PlayerWalletManager::Instance().GetMoneyById("HC").Amount; }
int Cards() {
    const auto card = PlayerData::Self->Inventory.GetCardIfItExists(CardId);
    return card ? card->Amount : 0;
}

constexpr int Stock = 1000000;  // of each product in the shop: more than a day can use up
constexpr int Price = 5;        // gems

// Opens a shop with two products: seven coins as a gift, and seven coins for gems.
void OpenShop() {
    StoreProductSetDTO set;
    set.Id = "goods";
    set.ExpirationTime = 1;  // above 0: the products change each day
    set.Products = {{.ProductType = static_cast<int>(ProductType::AdCurrencyGain),
                     .ProductId = "SC",
                     .BuyCurrencyId = "AD",
                     .Stock = Stock,
                     .StackSize = 7},
                    {.ProductType = static_cast<int>(ProductType::Coins),
                     .ProductId = "SC",
                     .BuyCurrencyId = "HC",
                     .Price = Price,
                     .Stock = Stock,
                     .StackSize = 7}};
    GameConfig::Shop.ProductSets = {set};
    GameConfig::Shop.RefreshPricesGems.assign(Stock, Price);  // one price for each exchange of the products
}

// What the shop on this device has sold since its products were last exchanged.
int Sold() {
    int sold = 0;
    for (const StoreProductData& product : StoreManager::Instance().GetLocalStore().ProductSets[0].Products)
        sold += Stock - product.CurrentStock;
    return sold;
}
int Exchanges() { return PlayerPrefsManager::RefreshCountForDailyDeals(); }

// The note in the player's record that says how many products were sold before the last exchange. Sold() then begins at
// 0 again.
constexpr const char* SoldBefore = "SoldBefore";
int Noted(std::string_view id) {
    const PlayerModifier* note = PlayerData::Self->Progression.GetModifier(id);
    return note ? static_cast<int>(note->Value) : 0;
}
// The device and the player's record ("ShopPurchases") both count what he has done in the shop. Returns by how much
// they differ. At midnight the device would count from 0 again, but each process of these tests begins at nine in the
// morning.
int WrongInShop() { return Sold() + Exchanges() + Noted(SoldBefore) - Noted("ShopPurchases"); }

void Exchange() {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(SoldBefore)) progression.AddModifier(SoldBefore, 0);
    progression.GetModifier(SoldBefore)->Value += Sold();
    PlayerWalletManager::Instance().IncrementBy("HC", Price, SaveLater);
    EXPECT_TRUE(StoreManager::Instance().BuyRefresh("goods"));
}

constexpr const char* OwnCar = "v_str#3";
std::shared_ptr<InventoryCarData> Car() {
    return std::dynamic_pointer_cast<InventoryCarData>(PlayerData::Self->Inventory.GetCardIfItExists(OwnCar));
}

// Paint and Upgrade first give the player the cards and coins that they then take from him. So LeftFromWork is 0,
// unless only half of that was saved.
void Paint() {
    const char* next = Car()->GetColorIds()[0] == "col#1" ? "col#2" : "col#1";
    PlayerData::Self->Inventory.AddCustomizationCard(std::make_shared<InventoryCustomizationData>(next, 1));
    CarRepaint paint(Car());
    constexpr std::size_t firstPaint = 1;  // slot 0 is for the skin
    paint.SetNewCustomization(firstPaint, next);
    paint.BuyCustomization();
}
void Upgrade() {
    const CardUpgrade step = CardUpgrade::Of(*Car());
    if (step.IsMaxed) return Paint();
    Car()->Amount += step.RequiredAmount;
    PlayerWalletManager::Instance().IncrementBy("SC", step.Price, SaveLater);
    CardUpgrade::LevelUp(*Car());
}
int LeftFromWork() {
    int left = Car()->Amount - InventoryCarData::CardsToUnlock;
    for (const auto& paint : PlayerData::Self->Inventory.CustomizationDatas) left += paint->Amount;
    return left;
}

// Does one action, by chance. Most actions bring or take one card together with seven coins, and each wins a gem. An
// action saves several times, as the game's own pages do. All that is saved in one frame reaches the server together.
void Act(Random& random) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const auto card = std::make_shared<InventoryCarData>(CardId, 1);
    switch (Cards() > 0 ? random.Range(0, 8) : 0) {
        case 0:  // earns
            wallet.IncrementBy("SC", 7, SaveNow);
            PlayerData::Self->Inventory.AddMultipleCards({card}, SaveNow);
            break;
        case 1:  // spends
            wallet.DecrementBy("SC", 7, SaveNow);
            --PlayerData::Self->Inventory.GetCardIfItExists(CardId)->Amount;
            ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
            break;
        case 2: {  // opens a chest as the loot screen does
            wallet.AddLootBoxPoints(Gval::silverChestOpensPerGoldChest, LootBoxType::Gold);
            TakeOwnedChest(LootBoxType::Gold);
            ChestAssetData chest;
            chest.DropLogic = ChestDropLogic::Predetermined;
            chest.PredeterminedCardStacks = {{CardId, 1}};
            chest.CoinsMin = chest.CoinsMax = 7;
            OpenChest(chest);
            break;
        }
        case 3:  // takes a gift from the shop
            StoreManager::Instance().Buy("goods", 0);
            PlayerData::Self->Inventory.AddMultipleCards({card}, SaveNow);
            break;
        case 4:
            Paint();
            break;
        case 5:
            Upgrade();
            break;
        case 6:  // pays with gems
            wallet.IncrementBy("HC", Price, SaveLater);
            StoreManager::Instance().Buy("goods", 1);
            PlayerData::Self->Inventory.AddMultipleCards({card}, SaveNow);
            break;
        case 7:
            Exchange();
            break;
    }
    wallet.IncrementBy("HC", 1, SaveNow);
}

bool LogIn(AccountGame& game, const std::filesystem::path& folder) {
    if (std::getenv("SKIDMOOR_OWN_SERVER"))
        game.StartServer();
    else
        game.UseServer(static_cast<int>(Files::ReadJson(folder / "server/ports.json")["Game"].AsInt()));
    return game.LogIn();
}

// KilledProcess holds no real tests, but processes that the tests at the end of this file start and kill. Such a
// process writes to stderr what it does:
// - "loaded ACTIONS REST WRONG" after the login. REST is what the player has without any action, so it never changes.
//   WRONG counts what came back or was lost, so it is 0.
// - "begins ACTIONS" and "saved ACTIONS" before and after each action.
// - "stuck" when a save never ends.
TEST(KilledProcess, DISABLED_Plays) {
    const char* folder = std::getenv(FolderVariable);
    if (!folder) GTEST_SKIP();
    AccountGame game(folder);
    ASSERT_TRUE(LogIn(game, folder));
    OpenShop();
    PlayerProgressionManager::Instance().Initialize(PlayerData::Self->Progression, PlayerData::Self->RewardTracks);
    const int wrong =
        PlayerData::Self->Wallet.LootBoxData.GoldChestsUnlocked + std::abs(WrongInShop()) + std::abs(LeftFromWork());
    std::fprintf(stderr, "\nloaded %d %d %d\n", Actions(), Coins() - 7 * Cards(), wrong);
    Random random(static_cast<std::uint64_t>(getpid()));
    while (true) {
        std::fprintf(stderr, "\nbegins %d\n", Actions() + 1);
        Act(random);
        if (!game.Happens([&] { return game.Service->IsSaved(); })) break;
        std::fprintf(stderr, "\nsaved %d\n", Actions());
    }
    std::fprintf(stderr, "\nstuck\n");
}

// Buys one gem after the other for money.
TEST(KilledProcess, DISABLED_Pays) {
    const char* folder = std::getenv(FolderVariable);
    if (!folder) GTEST_SKIP();
    AccountGame game(folder);
    ASSERT_TRUE(LogIn(game, folder));
    const std::string pack = "gems_small";
    for (IAPProductDTO& product : GameConfig::IAPProductsCatalog.Products)
        if (product.ConsumableID == pack) product.RewardCurrency = {"HC", 1};
    auto books = std::make_unique<LocalAppStore>();
    LocalAppStore& store = *books;
    Purchaser::Instance().Initialize(std::move(books));
    Purchaser::Instance().Initialize();  // as after each login
    // LocalAppStore::Unfinished leaves out a payment whose date is still to come, and the server's clock may be a
    // second behind. So the test reads the entries of the books itself.
    const auto entries = [] {
        const std::filesystem::path file = Files::Data() / "app-store.json";
        return std::filesystem::exists(file) ? FromJson<std::vector<LocalAppStore::Entry>>(Files::ReadJson(file))
                                             : std::vector<LocalAppStore::Entry>();
    };
    const auto settled = [&] {
        return store.Unfinished().empty() && game.Service->IsSaved() &&
               std::ranges::all_of(entries(), &LocalAppStore::Entry::IsConfirmed);
    };
    const auto waitForDelivery = [&] {
        for (int frame = 0; frame < 20000 && !settled(); ++frame) {
            World::Instance().Frame(0.02f);
            AccountGame::Rest();
        }
        return settled();
    };
    const bool isDelivered = waitForDelivery();
    const int paid = static_cast<int>(entries().size());
    std::fprintf(stderr, "\nloaded %d %d %d\n", Actions(), Actions() - paid, isDelivered ? 0 : 1);
    while (true) {
        std::fprintf(stderr, "\nbegins %d\n", Actions() + 1);
        store.TakePayment(pack, /*delay=*/0);
        if (!waitForDelivery()) break;
        std::fprintf(stderr, "\nsaved %d\n", Actions());
    }
    std::fprintf(stderr, "\nstuck\n");
}

TEST(KilledProcess, DISABLED_Serves) {
    const char* folder = std::getenv(FolderVariable);
    if (!folder) GTEST_SKIP();
    AccountGame game(folder);
    game.StartServer();
    std::fprintf(stderr, "\nserves\n");
    while (true) pause();
}

// A process that runs one of the tests of KilledProcess.
class Child {
public:
    Child(const char* test, const std::filesystem::path& folder, bool ownServer = false) {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) std::abort();
        _pid = fork();
        if (_pid == 0) {
            dup2(ends[1], STDERR_FILENO);
            const int nothing = open("/dev/null", O_WRONLY);
            dup2(nothing, STDOUT_FILENO);
            setenv(FolderVariable, folder.c_str(), 1);
            if (ownServer) setenv("SKIDMOOR_OWN_SERVER", "1", 1);
            const std::string filter = std::string("--gtest_filter=KilledProcess.DISABLED_") + test;
            // This process may have been told to run only a part of the tests. That isn't meant for the new one.
            unsetenv("GTEST_TOTAL_SHARDS");
            unsetenv("GTEST_SHARD_INDEX");
            execl("/proc/self/exe", "test", filter.c_str(), "--gtest_also_run_disabled_tests", nullptr);
            _exit(1);
        }
        close(ends[1]);
        _words = fdopen(ends[0], "r");
    }
    ~Child() {
        Kill();
        fclose(_words);
    }
    void Kill() {
        if (_pid <= 0) return;
        kill(_pid, SIGKILL);
        waitpid(_pid, nullptr, 0);
        _pid = 0;
    }
    // Reads what the process writes, and passes each line to `hear`: its first word, and the numbers behind it. Returns
    // after the word `last`, or when the process has ended.
    template <class Hear>
    void Listen(const std::string& last, Hear hear) {
        char line[4096];
        while (std::fgets(line, sizeof line, _words)) {
            char word[16] = "";
            int numbers[3] = {};
            if (std::sscanf(line, "%15s %d %d %d", word, numbers, numbers + 1, numbers + 2) < 1) continue;
            hear(word, numbers);
            if (word == last) return;
        }
    }

private:
    pid_t _pid = 0;
    FILE* _words = nullptr;
};

int Kills() {
    const char* kills = std::getenv("SKIDMOOR_KILLS");
    return kills ? std::atoi(kills) : 6;
}

// Checks what the games write, from one start to the next.
struct Witness {
    int Saved = 0, Begun = 0;  // the last action that was saved, and the last one that was begun
    int Loaded = 0;            // logins
    int Start = 0;             // REST at the first login

    void Hear(const std::string& word, const int* numbers) {
        if (word == "saved") Saved = numbers[0];
        if (word == "begins") Begun = numbers[0];
        if (word == "stuck") ADD_FAILURE() << "a save never ended";
        if (word != "loaded") return;
        if (Loaded++ == 0) {
            Saved = Begun = numbers[0];
            Start = numbers[1];
        }
        EXPECT_TRUE(numbers[0] == Saved || numbers[0] == Begun)
            << numbers[0] << " actions, but " << Saved << " were saved and " << Begun << " begun";
        EXPECT_EQ(numbers[1], Start) << "only half of an action was saved";
        EXPECT_EQ(numbers[2], 0) << "what was opened, taken or used up is there again, or a gift was lost";
        Saved = Begun = numbers[0];
    }
};

void SleepUpTo(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(Random::Shared().Range(0, milliseconds)));
}

void KillGames(const char* kind, const std::filesystem::path& folder) {
    Witness witness;
    const auto hear = [&](const std::string& word, const int* numbers) { witness.Hear(word, numbers); };
    for (int i = 0; i < Kills(); ++i) {
        Child player(kind, folder, /*ownServer=*/true);
        const bool diesBeforeLogin = i > 0 && i % 4 == 0;
        if (!diesBeforeLogin) player.Listen("loaded", hear);
        SleepUpTo(200);
        player.Kill();
        player.Listen("", hear);
    }
    std::printf("%d kills, %d logins, %d actions\n", Kills(), witness.Loaded, witness.Saved);
    EXPECT_GE(witness.Loaded, Kills() * 3 / 4);
}

void KillServers(const char* kind, const std::filesystem::path& folder) {
    Witness witness;
    const auto hear = [&](const std::string& word, const int* numbers) { witness.Hear(word, numbers); };
    const auto ignore = [](const std::string&, const int*) {};
    auto server = std::make_unique<Child>("Serves", folder);
    server->Listen("serves", ignore);
    for (int i = 0; i < Kills(); i += 2) {
        Child player(kind, folder);
        player.Listen("loaded", hear);
        for (int kill = 0; kill < 2; ++kill) {
            SleepUpTo(200);
            server.reset();
            server = std::make_unique<Child>("Serves", folder);
            server->Listen("serves", ignore);
        }
        player.Listen("saved", hear);
        player.Kill();
        player.Listen("", hear);
    }
    std::printf("%d kills, %d logins, %d actions\n", Kills(), witness.Loaded, witness.Saved);
    EXPECT_GE(witness.Loaded, Kills() / 2);
}

TEST_F(Account, HoldsWholeActionsWhenTheGameIsKilled) { KillGames("Plays", Folder); }
TEST_F(Account, HoldsWholeActionsWhenTheServerIsKilled) { KillServers("Plays", Folder); }
TEST_F(Account, DeliversWhatWasPaidOnceWhenTheGameIsKilled) { KillGames("Pays", Folder); }
TEST_F(Account, DeliversWhatWasPaidOnceWhenTheServerIsKilled) { KillServers("Pays", Folder); }

}  // namespace
