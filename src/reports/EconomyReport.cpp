#include "reports/EconomyReport.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdio>
#include <map>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/PlayerWalletManager.h"
#include "player/StatsManager.h"
#include "player/record/ItemConversions.h"
#include "player/services/ServicesController.h"
#include "progression/PlayerProgressionManager.h"

namespace vexa {

// Somebody who plays so many races a day, finishes among the first four, opens everything he gets, and puts
// his coins into the best upgrade that he can pay.
class SimulatedPlayer {
public:
    SimulatedPlayer() {
        const Json start = Files::ReadJson(Files::Content() / "catalog/new-player.json");
        FromJson(start["Inventory"], _player->Inventory);
        FromJson(start["Wallet"], _player->Wallet);
        FromJson(start["Progression"], _player->Progression);
        PlayerData::Self = _player;
        StatsManager::Instance().Initialize("", nullptr);
        _player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        _player->Progression.LeaguesProgression = {{"street", 0, 1, 0}};
        _progression.Initialize(_player->Progression, _player->RewardTracks);
        _wallet.Initialize(_player->Wallet);
        _player->Wallet.LootBoxData.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime();
    }

    void PlayDay(int races) {
        // Two sessions: the points that races can claim grow in between.
        for (int session = 0; session < 2; ++session) {
            TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + TimeUtils::HALF_DAY_AS_SECONDS);
            PlayerWalletManager::GenerateUnclaimedChestPoints(_player->Wallet.LootBoxData);
            Open("fcDaily");
            for (int race = 0; race < races / 2 + (session == 0 ? races % 2 : 0); ++race) Race();
        }
        ClaimLogin();
        ClaimObjectives();
        SpendGems();
    }

    void Print(int day) const {
        std::vector<int> levels;
        int cards = 0;
        for (const auto& car : _player->Inventory.CarDatas) {
            if (car->IsUnlocked()) levels.push_back(car->StatLevel);
            cards += car->Amount;
        }
        std::ranges::sort(levels, std::greater());
        std::string best;
        for (std::size_t i = 0; i < levels.size() && i < 5; ++i) best += (i ? " " : "") + std::to_string(levels[i]);
        int parts = 0;
        for (const auto& part : _player->Inventory.CarPartDatas) parts = std::max(parts, part->StatLevel);
        best += "   " + std::to_string(_player->Inventory.CarPartDatas.size()) + " to " + std::to_string(parts);
        std::printf("%4d %8d %7d %6d %9d %6d %8d %9d %6zu  %s\n", day, _wallet.GetCurrencyById("SC").Amount,
                    _wallet.GetCurrencyById("HC").Amount, cards, _player->Progression.CareerTrophies,
                    _player->Progression.Level, _player->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex + 1,
                    _upgrades, levels.size(), best.c_str());
    }

    int RacesToFirstUpgrade() const { return _racesToFirstUpgrade; }
    int Upgrades() const { return _upgrades; }
    std::map<std::string, int> ChestsOpened;

private:
    void Open(const std::string& id) {
        ++ChestsOpened[id];
        const ChestAssetData& chest = MasterCatalog::GetChest(id);
        for (const DropCardStack& stack : _drops.GenerateChestContent(chest))
            if (!stack.OnlyForVIP) _player->Inventory.AddCard(ConvertToInventoryStack(stack));
        for (const CurrencyDrop& drop : _drops.GetCurrencyDrops(chest))
            _wallet.IncrementBy(drop.Id, drop.Amount, false);
        Upgrade();
    }

    void Grant(const RewardDataDTO& reward) {
        const auto addCards = [&](const DropCardStack& stack) {
            _player->Inventory.AddCard(ConvertToInventoryStack(stack));
        };
        switch (reward.RewardType) {
            case RewardType::Chest:
                for (int i = 0; i < reward.Amount; ++i) Open(reward.Id);
                break;
            case RewardType::Currency:
                _wallet.IncrementBy(reward.Id, reward.Amount, false);
                break;
            case RewardType::CardDrop:
                addCards({reward.Id, reward.Amount});
                break;
            case RewardType::LeagueCardDrop:
                addCards(
                    _drops.DropCardStack(reward.Id, 10, _drops.DropRarity(GameConfig::Economy.GeneralRarityWeights)));
                break;
            case RewardType::CommonCard:
            case RewardType::RareCard:
            case RewardType::EpicCard:
            case RewardType::LegendaryCard: {
                const int rarity = static_cast<int>(reward.RewardType) - static_cast<int>(RewardType::CommonCard);
                addCards(_drops.DropCardStack(static_cast<RarityId>(rarity), reward.Amount, true));
                break;
            }
            default:
                break;
        }
        Upgrade();
    }

    void Race() {
        // The first cup ends with the welcome crate.
        if (++_races == 3) Open("tc1");
        const int place = Random::Shared().Range(0, 4);
        InventoryCarData& car = *std::ranges::max(_player->Inventory.CarDatas, {}, [](auto& each) {
            return each->IsUnlocked() ? CardDataCalculator().CalculateCardSpec(each.get()) : 0;
        });
        // Five trophies for each opponent behind, and a bonus that shrinks as the car rises.
        static constexpr std::array<std::pair<int, int>, 7> tiers{
            {{0, 30}, {160, 25}, {440, 20}, {1200, 15}, {2200, 10}, {3400, 5}, {5000, 0}}};
        int bonus = 0;
        for (const auto& [from, extra] : tiers)
            if (car.Trophies >= from) bonus = extra;
        const int trophies = std::max(0, 5 * (5 - place) - 5 * place + bonus);
        car.Trophies += trophies;
        _progression.IncrementTrophies("street", trophies);
        _wallet.AddLootBoxPoints(Gval::chestPointsByPosition[static_cast<std::size_t>(place)], LootBoxType::Silver);
        OpenEarnedChests();
        ClaimCareer();
    }

    void OpenEarnedChests() {
        LootBoxData& box = _player->Wallet.LootBoxData;
        for (; box.SilverChestsUnlocked > 0; --box.SilverChestsUnlocked) {
            Open("dcSilver");
            _wallet.AddLootBoxPoints(1, LootBoxType::Gold);
        }
        for (; box.GoldChestsUnlocked > 0; --box.GoldChestsUnlocked) Open("dcGold");
    }

    void ClaimCareer() {
        CareerRewardTrack& career = _player->RewardTracks->CareerTrack;
        while (career.IsClaimable(career.ProgressData.ClaimedRewardIndex + 1)) {
            const auto index = static_cast<std::size_t>(++career.ProgressData.ClaimedRewardIndex);
            Grant(career.TrackRewards[index]);
            if (career.AllClaimed()) career.UpgradeTrack(_player->Progression.CareerTrophies);
        }
    }

    void ClaimLogin() {
        LoginRewardTrack& login = _player->RewardTracks->LoginRewardTrack;
        if (login.AllClaimed()) login.UpgradeTrack();
        Grant(login.TrackRewards[static_cast<std::size_t>(++login.ProgressData.ClaimedRewardIndex)]);
    }

    // Two of three, on average.
    void ClaimObjectives() {
        const int level = _player->Progression.Level;
        for (const DailyObjectiveAsset& asset : MasterCatalog::DailyObjectiveCatalog().ActiveDailyObjectiveAssets) {
            if (Random::Shared().Range(0, 3) == 0) continue;
            for (RewardDataDTO reward : asset.Rewards) {
                const EconomyDTO& economy = GameConfig::Economy;
                const float growth =
                    reward.Id == "SC" ? economy.DailyObjectiveCoinMultiplier : economy.DailyObjectiveGemMultiplier;
                reward.Amount =
                    static_cast<int>((static_cast<float>(level - 1) * growth + 1) * static_cast<float>(reward.Amount));
                Grant(reward);
            }
        }
    }

    // Coins when an upgrade waits for them, or else a large crate.
    void SpendGems() {
        const auto waits = [](const auto& car) {
            return !car->IsMaxed() && car->Amount >= CardDataCalculator().GetRequiredAmountForNextLevel(car->StatLevel);
        };
        for (;;) {
            const bool needsCoins = std::ranges::any_of(_player->Inventory.CarDatas, waits);
            const int price = needsCoins ? 100 : 140;
            if (!_wallet.CanAfford("HC", price)) return;
            _wallet.DecrementBy("HC", price, false);
            if (needsCoins)
                _wallet.IncrementBy("SC", 10000, false);
            else
                Open("pcLarge");
            Upgrade();
        }
    }

    void Upgrade() {
        for (;;) {
            InventoryCardData* best = nullptr;
            const auto consider = [&best](const auto& cards) {
                for (const auto& card : cards)
                    if (card->CanUpgrade() && (!best || card->StatLevel > best->StatLevel)) best = card.get();
            };
            consider(_player->Inventory.CarDatas);
            if (!best) consider(_player->Inventory.CarPartDatas);
            if (!best) return;
            const RarityId rarity = best->BaseData()->RarityId();
            _wallet.DecrementBy("SC", best->UpgradePrice(), false);
            best->Amount -= CardDataCalculator().GetRequiredAmountForNextLevel(best->StatLevel);
            ++best->StatLevel;
            best->UpdateSpec();
            _progression.IncrementPlayerExp(rarity, best->StatLevel);
            if (_upgrades++ == 0) _racesToFirstUpgrade = _races;
        }
    }

    std::shared_ptr<PlayerData> _player = std::make_shared<PlayerData>();
    PlayerWalletManager& _wallet = PlayerWalletManager::Instance();
    PlayerProgressionManager& _progression = PlayerProgressionManager::Instance();
    DropGenerator _drops;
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
