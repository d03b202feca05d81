#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "backend/GameConfig.h"
#include "engine/base/Random.h"
#include "garage/CarRepaint.h"
#include "garage/CardUpgrade.h"
#include "progression/PlayerProgressionManager.h"
#include "store/StoreManager.h"
#include "store/crates/LootGrants.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

constexpr const char* FolderVariable = "SKIDMOOR_KILLED_FOLDER";
constexpr const char* CardId = "v_ral#1";

int Coins() { return PlayerWalletManager::Instance().GetMoneyById("SC").Amount; }
int Actions() { return PlayerWalletManager::Instance().GetMoneyById("HC").Amount; }
int Cards() {
    const auto card = PlayerData::Self->Inventory.GetCardIfItExists(CardId);
    return card ? card->Amount : 0;
}

// A shop with nothing but gifts of seven coins, so many that one day doesn't use them up.
constexpr int Gifts = 1000000;

void OpenShop() {
    StoreProductSetDTO set;
    set.Id = "gifts";
    set.ExpirationTime = 1;
    set.Products = {{.ProductType = static_cast<int>(ProductType::AdCurrencyGain),
                     .ProductId = "SC",
                     .BuyCurrencyId = "AD",
                     .Stock = Gifts,
                     .StackSize = 7}};
    GameConfig::Shop.ProductSets = {set};
}

// Gifts that the shop on this device has given and the player's record doesn't know, or the other way round.
int LostGifts() {
    const int given = Gifts - StoreManager::Instance().GetLocalStore().ProductSets[0].Products[0].CurrentStock;
    const PlayerModifier* taken = PlayerData::Self->Progression.GetModifier("ShopPurchases");
    return given == 0 ? 0 : given - (taken ? static_cast<int>(taken->Value) : 0);  // none after midnight
}

constexpr const char* OwnCar = "v_str#3";
std::shared_ptr<InventoryCarData> Car() {
    return std::dynamic_pointer_cast<InventoryCarData>(PlayerData::Self->Inventory.GetCardIfItExists(OwnCar));
}

// Whatever these two take is given just before, so that nothing is left of it.
void Paint() {
    const char* next = Car()->GetColorIds()[0] == "col#1" ? "col#2" : "col#1";
    PlayerData::Self->Inventory.AddCustomizationCard(std::make_shared<InventoryCustomizationData>(next, 1));
    CarRepaint paint(Car());
    paint.SetNewCustomization(1, next);
    paint.BuyCustomization();
}
void Upgrade() {
    const CardUpgrade step = CardUpgrade::Of(*Car());
    if (step.IsMaxed) return Paint();
    Car()->Amount += step.RequiredAmount;
    PlayerWalletManager::Instance().IncrementBy("SC", step.Price, false);
    CardUpgrade::LevelUp(*Car());
}
int LeftFromWork() {
    int left = Car()->Amount - InventoryCarData::CardsToUnlock;
    for (const auto& paint : PlayerData::Self->Inventory.CustomizationDatas) left += paint->Amount;
    return left;
}

// Each action moves a card and seven coins together, and counts itself in gems. It saves as features do: in
// pieces, one after the other.
void Act(Random& random) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const auto card = std::make_shared<InventoryCarData>(CardId, 1);
    switch (Cards() > 0 ? random.Range(0, 6) : 0) {
        case 0:  // earns
            wallet.IncrementBy("SC", 7, true);
            PlayerData::Self->Inventory.AddMultipleCards({card}, true);
            break;
        case 1:  // spends
            wallet.DecrementBy("SC", 7, true);
            --PlayerData::Self->Inventory.GetCardIfItExists(CardId)->Amount;
            ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
            break;
        case 2: {  // opens a chest as the loot screen does
            wallet.AddLootBoxPoints(8, LootBoxType::Gold);
            TakeOwnedChest(LootBoxType::Gold);
            ChestAssetData chest;
            chest.DropLogic = ChestDropLogic::Predetermined;
            chest.PredeterminedCardStacks = {{CardId, 1}};
            chest.CoinsMin = chest.CoinsMax = 7;
            OpenChest(chest);
            break;
        }
        case 3:  // takes a gift from the shop
            StoreManager::Instance().Buy("gifts", 0);
            PlayerData::Self->Inventory.AddMultipleCards({card}, true);
            break;
        case 4:
            Paint();
            break;
        case 5:
            Upgrade();
            break;
    }
    wallet.IncrementBy("HC", 1, true);
}

// The other process of the tests below; alone it does nothing.
TEST(KilledProcess, DISABLED_Plays) {
    const char* folder = std::getenv(FolderVariable);
    if (!folder) GTEST_SKIP();
    AccountGame game(folder);
    if (std::getenv("SKIDMOOR_OWN_SERVER")) {
        game.StartServer();
    } else {
        const Json ports = Files::ReadJson(std::filesystem::path(folder) / "server/ports.json");
        game.UseServer(static_cast<int>(ports["Game"].AsInt()));
    }
    ASSERT_TRUE(game.LogIn());
    OpenShop();
    PlayerProgressionManager::Instance().Initialize(PlayerData::Self->Progression, PlayerData::Self->RewardTracks);
    const int again =
        PlayerData::Self->Wallet.LootBoxData.GoldChestsUnlocked + std::abs(LostGifts()) + std::abs(LeftFromWork());
    std::fprintf(stderr, "\nloaded %d %d %d\n", Actions(), Coins() - 7 * Cards(), again);
    Random random(static_cast<std::uint64_t>(getpid()));
    while (true) {
        std::fprintf(stderr, "\nbegins %d\n", Actions() + 1);
        Act(random);
        if (!game.Happens([&] { return game.Service->IsSaved(); })) break;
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

// A process that runs one of the two, and whose words can be read.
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
    // Takes in what it says, up to that word, or to its end.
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

// Follows what the players say, over all their lives.
struct Witness {
    int Saved = 0, Begun = 0, Loaded = 0;
    int Start = 0;  // coins that no card stands for

    void Hear(const std::string& word, const int* numbers) {
        if (word == "saved") Saved = numbers[0];
        if (word == "begins") Begun = numbers[0];
        if (word == "stuck") ADD_FAILURE() << "a save never ended";
        if (word != "loaded") return;
        if (Loaded++ == 0) {
            Saved = Begun = numbers[0];
            Start = numbers[1];
        }
        EXPECT_TRUE(numbers[0] == Saved || numbers[0] == Begun) << numbers[0] << " of " << Saved << ", " << Begun;
        EXPECT_EQ(numbers[1], Start) << "half an action";
        EXPECT_EQ(numbers[2], 0) << "what was opened, taken or used up is there again, or a gift was lost";
        Saved = Begun = numbers[0];
    }
};

void Rest(int atMost) { std::this_thread::sleep_for(std::chrono::milliseconds(Random::Shared().Range(0, atMost))); }

TEST_F(Account, HoldsWholeActionsWhenTheGameIsKilled) {
    Witness witness;
    const auto hear = [&](const std::string& word, const int* numbers) { witness.Hear(word, numbers); };
    for (int i = 0; i < Kills(); ++i) {
        Child player("Plays", Folder, true);
        // Some die before they have logged in.
        if (i % 4 > 0 || i == 0) player.Listen("loaded", hear);
        Rest(200);
        player.Kill();
        player.Listen("", hear);
    }
    std::printf("%d kills, %d logins, %d actions\n", Kills(), witness.Loaded, witness.Saved);
    EXPECT_GE(witness.Loaded, Kills() * 3 / 4);
}

TEST_F(Account, HoldsWholeActionsWhenTheServerIsKilled) {
    Witness witness;
    const auto hear = [&](const std::string& word, const int* numbers) { witness.Hear(word, numbers); };
    const auto ignore = [](const std::string&, const int*) {};
    auto server = std::make_unique<Child>("Serves", Folder);
    server->Listen("serves", ignore);
    for (int i = 0; i < Kills(); i += 2) {
        Child player("Plays", Folder);
        player.Listen("loaded", hear);
        for (int kill = 0; kill < 2; ++kill) {
            Rest(200);
            server.reset();
            server = std::make_unique<Child>("Serves", Folder);
            server->Listen("serves", ignore);
        }
        player.Listen("saved", hear);
        player.Kill();
        player.Listen("", hear);
    }
    std::printf("%d kills, %d logins, %d actions\n", Kills(), witness.Loaded, witness.Saved);
    EXPECT_GE(witness.Loaded, Kills() / 2);
}

}  // namespace
