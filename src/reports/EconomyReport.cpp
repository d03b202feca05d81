/*
 * Prints a report on the game's economy: average chest contents, a table of a simulated player's
 * days, and totals at the end. RunEconomyReport loads the configuration and seeds the random
 * generators before it opens the first chest. The simulated days change the global player record
 * and statistics, so the printing code reads most figures from PlayerData::Self and StatsManager,
 * and only a few from the SimulatedPlayer. PrintDay must therefore run right after the day that it
 * describes.
 */
#include "reports/EconomyReport.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>

#include "backend/GameConfig.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "protocol/CompactText.h"
#include "reports/SimulatedPlayer.h"

namespace vexa {

// The last column tells how many parts the player has, and the best one's level.
static void PrintDay(int day, const SimulatedPlayer& simulated) {
    const PlayerData& player = *PlayerData::Self;
    std::vector<int> carLevels;  // of the cars that the player can drive
    int cards = 0;
    for (const auto& car : player.Inventory.CarDatas) {
        if (car->IsUnlocked()) carLevels.push_back(car->StatLevel);
        // Cards of locked cars count too, so this sum can grow while the number of cars stays the
        // same.
        cards += car->Amount;
    }
    std::ranges::sort(carLevels, std::greater());
    std::string bestCars;
    // Takes the five highest levels. Levels 3, 7 and 5 give "7 5 3", with no space before the
    // first.
    for (std::size_t i = 0; i < carLevels.size() && i < 5; ++i)
        bestCars += (i ? " " : "") + std::to_string(carLevels[i]);
    const auto& parts = player.Inventory.CarPartDatas;
    int bestPart = 0;
    for (const auto& part : parts) bestPart = std::max(bestPart, part->StatLevel);
    const int careerRewards =
        static_cast<int>(StatsManager::Instance().StatDictionary.at(StatIds::CAREER_PATH_REWARD_CLAIMS)->Amount);
    const int coins = SimulatedPlayer::Balance("SC"), gems = SimulatedPlayer::Balance("HC");
    // The column widths must match those of the heading in RunEconomyReport.
    std::printf("%4d %8d %7d %6d %9d %6d %8d %9d %6zu  %s   %zu to %d\n", day, coins, gems, cards,
                player.Progression.CareerTrophies, player.Progression.Level, careerRewards, simulated.Upgrades(),
                carLevels.size(), bestCars.c_str(), parts.size(), bestPart);
}

static void PrintChests() {
    constexpr int samples = 10000;  // how many chests of each kind are opened
    const DropGenerator drops;
    std::printf("On average a chest holds\n%-14s %8s %8s %8s %8s %8s %8s %8s\n", "", "coins", "gems", "common", "rare",
                "epic", "legendary", "parts");
    for (const ChestAssetData& chest : MasterCatalog::AllChests()) {
        // The tallies are doubles, so that the averages keep their fractions: 2500 epic cards in
        // 10000 chests give 0.25, where whole numbers would give 0.
        std::array<double, RarityCount> cards{};
        double coins = 0, gems = 0, parts = 0;
        for (int i = 0; i < samples; ++i) {
            for (const DropCardStack& stack : drops.GenerateChestContent(chest)) {
                // What only a VIP gets is left out, so the averages hold for a player who isn't
                // one.
                if (stack.OnlyForVIP) continue;
                // Cards of cars are counted by rarity, with the rarity's number as the index.
                // Parts go into one sum, and cosmetics into none.
                if (stack.Type == CarPartType::Car)
                    cards[static_cast<std::size_t>(MasterCatalog::FindCard(stack.CardId)->RarityId())] +=
                        stack.CardAmount;
                else if (stack.Type != CarPartType::Cosmetic)
                    parts += stack.CardAmount;
            }
            // Every currency other than "SC" counts as gems.
            for (const CurrencyDrop& drop : drops.GetCurrencyDrops(chest))
                (drop.Id == "SC" ? coins : gems) += drop.Amount;
        }
        // The indices 0 to 3 have to follow the order of the heading, from common to legendary.
        std::printf("%-14s %8.0f %8.0f %8.1f %8.1f %8.2f %8.2f %8.1f\n", chest.Id.c_str(), coins / samples,
                    gems / samples, cards[0] / samples, cards[1] / samples, cards[2] / samples, cards[3] / samples,
                    parts / samples);
    }
}

// Counts the cards that the player still has, and those that he has spent on upgrades.
static int CardsFound(const auto& stacks) {
    int cards = 0;
    for (const auto& stack : stacks) {
        cards += stack->Amount;
        // Adds what each level passed has cost. A stack at level 4 with 5 cards left gives 5 plus
        // the cards required at levels 1, 2 and 3; a stack at level 1 adds nothing more.
        for (int level = 1; level < stack->StatLevel; ++level)
            cards += CardDataCalculator().GetRequiredAmountForNextLevel(level);
    }
    return cards;
}

static void PrintOpened(const char* title, const std::map<std::string, int>& chests) {
    std::printf("%s:", title);
    for (const auto& [id, count] : chests) std::printf(" %s %d", id.c_str(), count);
    std::printf("\n");
}

int RunEconomyReport(const std::vector<std::string>& arguments) {
    std::array<int, 3> numbers{15, 30, 1};  // races a day, days, seed
    // An argument that isn't given keeps its default, and those after the third are ignored.
    for (std::size_t i = 0; i < arguments.size() && i < numbers.size(); ++i) {
        const auto number = CompactText::ToInt(arguments[i]);
        // Zero is refused too, as the totals are divided by the number of days.
        if (!number || *number < 1) {
            std::fprintf(stderr, "\"%s\" is no number of races or days, nor a seed\n", arguments[i].c_str());
            return 2;
        }
        numbers[i] = *number;
    }
    const auto [races, days, seed] = numbers;
    Problems problems;  // faults in the files that are loaded; not shown here, because the tests report them
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    // Both generators get the same seed, so that a run can be repeated with the same numbers.
    Random::Shared() = Random(static_cast<std::uint64_t>(seed));
    RandomNumberGenerator::SetRandomizer(Random(static_cast<std::uint64_t>(seed)));
    PrintChests();

    std::printf("\n%d races a day; at the end of each day\n%4s %8s %7s %6s %9s %6s %8s %9s %6s  %s\n", races, "day",
                "coins", "gems", "cards", "trophies", "level", "career", "upgrades", "cars",
                "best cars' levels   parts");
    SimulatedPlayer player;
    for (int day = 1; day <= days; ++day) {
        player.PlayDay(races);
        PrintDay(day, player);
    }
    const double coins = StatsManager::Instance().StatDictionary.at(StatIds::COINS_EARNED)->Amount;
    const PlayerInventory& garage = PlayerData::Self->Inventory;
    // The cards are divided as whole numbers: 100 cards in 30 days print as 3. The coins keep
    // their fraction until they are printed.
    std::printf("\nFirst upgrade after %d races. A day brought %.0f coins, %d cards of cars and %d of parts.\n",
                player.RacesToFirstUpgrade(), coins / days, CardsFound(garage.CarDatas) / days,
                CardsFound(garage.CarPartDatas) / days);
    PrintOpened("Crates filled by races", player.ChestsFilled);
    PrintOpened("Gifts, prizes and purchases", player.ChestsGiven);
    return 0;
}

}  // namespace vexa
