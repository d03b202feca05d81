#include "reports/EconomyReport.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdio>
#include <map>

#include "backend/ContentVersionConstants.h"
#include "backend/GameConfig.h"
#include "career/CupManager.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CardUpgrade.h"
#include "player/PlayerWalletManager.h"
#include "player/record/PlayerDataParser.h"
#include "player/services/PlayerDataServiceClient.h"
#include "progression/RewardClaims.h"
#include "race/rules/SettleRace.h"
#include "reports/PaperRace.h"
#include "store/StoreManager.h"
#include "store/crates/LootGrants.h"

namespace vexa {

// Somebody who plays so many races a day, finishes among the first four, opens everything he gets, and puts
// his coins into the best upgrade that he can pay. He signs in, races and opens crates as a real player does.
class SimulatedPlayer {
public:
    SimulatedPlayer() {
        PlayerDTO newcomer;
        newcomer.Id = "simulated";
        newcomer.NewPlayer = true;
        newcomer.Account.emplace();
        SignIn(newcomer);
        CupManager::Instance().Initialize("street");
    }
    ~SimulatedPlayer() {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }

    void PlayDay(int races) {
        // Two sessions: the points that races can claim grow in between.
        for (int session = 0; session < 2; ++session) {
            TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + TimeUtils::HALF_DAY_AS_SECONDS);
            PlayerDTO stored = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
            stored.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
            SignIn(stored);
            OpenOwned();
            for (int race = 0; race < races / 2 + (session == 0 ? races % 2 : 0); ++race) Race();
        }
        ClaimLogin();
        ClaimObjectives();
        GoShopping();
    }

    void Print(int day) const {
        const PlayerData& player = *PlayerData::Self;
        std::vector<int> levels;
        int cards = 0;
        for (const auto& car : player.Inventory.CarDatas) {
            if (car->IsUnlocked()) levels.push_back(car->StatLevel);
            cards += car->Amount;
        }
        std::ranges::sort(levels, std::greater());
        std::string best;
        for (std::size_t i = 0; i < levels.size() && i < 5; ++i) best += (i ? " " : "") + std::to_string(levels[i]);
        int parts = 0;
        for (const auto& part : player.Inventory.CarPartDatas) parts = std::max(parts, part->StatLevel);
        best += "   " + std::to_string(player.Inventory.CarPartDatas.size()) + " to " + std::to_string(parts);
        std::printf("%4d %8d %7d %6d %9d %6d %8d %9d %6zu  %s\n", day, Balance("SC"), Balance("HC"), cards,
                    player.Progression.CareerTrophies, player.Progression.Level,
                    player.RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex + 1, _upgrades, levels.size(),
                    best.c_str());
    }

    int RacesToFirstUpgrade() const { return _racesToFirstUpgrade; }
    std::map<std::string, int> ChestsOpened;

private:
    static int Balance(const char* currency) {
        return PlayerWalletManager::Instance().GetCurrencyById(currency).Amount;
    }

    void SignIn(const PlayerDTO& record) {
        if (!_service) _service = &Object::Create("Services").Add<PlayerDataServiceClient>();
        PlayerData::Self = _service->ParsePlayerData(record);
    }

    void OpenOwned() {
        const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
        const auto open = [this](LootBoxType type, const char* id) {
            ++ChestsOpened[id];
            OpenOwnedChest(type);
            Upgrade();
        };
        while (box.SilverChestsUnlocked > 0) open(LootBoxType::Silver, "dcSilver");
        while (box.GoldChestsUnlocked > 0) open(LootBoxType::Gold, "dcGold");
        if (PlayerWalletManager::Instance().FreeChestIsReady()) open(LootBoxType::Free, "fcDaily");
    }

    void Grant(const RewardDataDTO& reward) {
        if (reward.RewardType == RewardType::Chest) ChestsOpened[reward.Id] += reward.Amount;
        GiveRewards({reward}, "report");
        Upgrade();
    }

    void Race() {
        ++_races;
        const auto& cars = PlayerData::Self->Inventory.CarDatas;
        PlayerData::Self->PlayerBuilds.ActiveBuild()->Car = *std::ranges::max_element(cars, {}, [](const auto& car) {
            return car->IsUnlocked() ? CardDataCalculator().CalculateCardSpec(car.get()) : 0;
        });
        SettleRace(*DriveOnPaper(Random::Shared().Range(0, 4)));
        if (IsWelcomeChestDue()) {
            ++ChestsOpened["welcome"];
            OpenWelcomeChest();
            Upgrade();
        }
        OpenOwned();
        while (const auto reward = TakeCareerStep()) Grant(*reward);
    }

    void ClaimLogin() {
        LoginRewardTrack& login = PlayerData::Self->RewardTracks->LoginRewardTrack;
        if (login.AllClaimed()) login.UpgradeTrack();
        Grant(login.TrackRewards[static_cast<std::size_t>(++login.ProgressData.ClaimedRewardIndex)]);
    }

    // Two of three, on average.
    void ClaimObjectives() {
        for (const DailyObjectiveAsset& asset : MasterCatalog::DailyObjectiveCatalog().ActiveDailyObjectiveAssets) {
            if (Random::Shared().Range(0, 3) == 0) continue;
            PayObjective(asset);
            Upgrade();
        }
    }

    // Every gift, with its advertisements; deals for coins that no car waits for. Gems become coins when an upgrade
    // waits for them, or else a large crate.
    void GoShopping() {
        StoreManager& shop = StoreManager::Instance();
        const LocalStoreCatalog today = shop.GetLocalStore();
        for (const StoreProductSetData& set : today.ProductSets)
            for (std::size_t i = 0; i < set.Products.size(); ++i) {
                const bool isGift = set.Products[i].BuyCurrencyId == Gval::CURRENCY_AD;
                const bool isDeal = set.Products[i].BuyCurrencyId == Gval::CURRENCY_SOFT && !NeedsCoins();
                for (int left = set.Products[i].CurrentStock; left > 0 && (isGift || isDeal); --left)
                    if (!Buy(set.Id, i, set.Products[i])) break;
            }
        const auto& packs = *std::ranges::find(today.ProductSets, "set_coins", &StoreProductSetData::Id);
        const auto& crates = *std::ranges::find(today.ProductSets, "set_chests", &StoreProductSetData::Id);
        constexpr std::size_t largeCrate = 1;
        while (NeedsCoins() ? Buy(packs.Id, 0, packs.Products[0])
                            : Buy(crates.Id, largeCrate, crates.Products[largeCrate]));
    }

    bool Buy(const std::string& set, std::size_t i, const StoreProductData& product) {
        if (!StoreManager::Instance().Buy(set, i)) return false;
        if (product.Type() == ProductType::Chest) ++ChestsOpened[product.ProductId];
        Upgrade();
        return true;
    }

    static bool NeedsCoins() {
        return std::ranges::any_of(PlayerData::Self->Inventory.CarDatas, [](const auto& car) {
            const CardUpgrade step = CardUpgrade::Of(*car);
            return !step.IsMaxed && step.HasCards;
        });
    }

    void Upgrade() {
        for (;;) {
            InventoryCardData* best = nullptr;
            const auto consider = [&best](const auto& cards) {
                for (const auto& card : cards)
                    if (CardUpgrade::Of(*card).CanAfford && (!best || card->StatLevel > best->StatLevel))
                        best = card.get();
            };
            consider(PlayerData::Self->Inventory.CarDatas);
            if (!best) consider(PlayerData::Self->Inventory.CarPartDatas);
            if (!best || !CardUpgrade::LevelUp(*best)) return;
            if (_upgrades++ == 0) _racesToFirstUpgrade = _races;
        }
    }

    Ref<PlayerDataServiceClient> _service;
    int _races = 0;
    int _upgrades = 0;
    int _racesToFirstUpgrade = -1;
};

static void PrintChests() {
    constexpr int opened = 10000;
    const DropGenerator drops;
    std::printf("On average a chest holds\n%-14s %8s %8s %8s %8s %8s %8s %8s\n", "", "coins", "gems", "common", "rare",
                "epic", "legendary", "parts");
    for (const ChestAssetData& chest : MasterCatalog::AllChests()) {
        std::array<double, RarityCount> cards{};
        double coins = 0, gems = 0, parts = 0;
        for (int i = 0; i < opened; ++i) {
            for (const DropCardStack& stack : drops.GenerateChestContent(chest))
                if (stack.Type == CarPartType::Car && !stack.OnlyForVIP)
                    cards[static_cast<std::size_t>(MasterCatalog::FindCard(stack.CardId)->RarityId())] +=
                        stack.CardAmount;
                else if (stack.Type != CarPartType::Cosmetic && !stack.OnlyForVIP)
                    parts += stack.CardAmount;
            for (const CurrencyDrop& drop : drops.GetCurrencyDrops(chest))
                (drop.Id == "SC" ? coins : gems) += drop.Amount;
        }
        std::printf("%-14s %8.0f %8.0f %8.1f %8.1f %8.2f %8.2f %8.1f\n", chest.Id.c_str(), coins / opened,
                    gems / opened, cards[0] / opened, cards[1] / opened, cards[2] / opened, cards[3] / opened,
                    parts / opened);
    }
}

int RunEconomyReport(const std::vector<std::string>& arguments) {
    std::array<int, 3> numbers{15, 30, 1};
    for (std::size_t i = 0; i < arguments.size() && i < numbers.size(); ++i) {
        const std::string& text = arguments[i];
        if (std::from_chars(text.data(), text.data() + text.size(), numbers[i]).ec != std::errc()) {
            std::fprintf(stderr, "\"%s\" is no number\n", text.c_str());
            return 2;
        }
    }
    const auto [races, days, seed] = numbers;
    SetLogLevel(LogLevel::Error);
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    Random::Shared() = Random(static_cast<std::uint64_t>(seed));
    RandomNumberGenerator::SetRandomizer(Random(static_cast<std::uint64_t>(seed)));
    PrintChests();

    std::printf("\n%d races a day; at the end of each day\n%4s %8s %7s %6s %9s %6s %8s %9s %6s  %s\n", races, "day",
                "coins", "gems", "cards", "trophies", "level", "career", "upgrades", "cars",
                "best cars' levels   parts");
    SimulatedPlayer player;
    for (int day = 1; day <= days; ++day) {
        player.PlayDay(races);
        player.Print(day);
    }
    std::printf("\nFirst upgrade after %d races. Chests opened:", player.RacesToFirstUpgrade());
    for (const auto& [id, count] : player.ChestsOpened) std::printf(" %s %d", id.c_str(), count);
    std::printf("\n");
    return 0;
}

}  // namespace vexa
