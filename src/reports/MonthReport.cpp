/*
 * Simulates careers day by day and prints one table for each kind of player. RunMonthReport reads
 * the arguments, loads the configuration once and passes each set of habits to LiveThrough, whose
 * list of days goes to Print. LiveThrough plays on the shared record PlayerData::Self, so the
 * small helpers take no player and answer for the moment of the call. That is why a day's starting
 * values have to be read before PlayDay, and its news worked out afterwards.
 */
#include "reports/MonthReport.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <set>

#include "backend/GameConfig.h"
#include "career/Leagues.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "gamedata/LootTable.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "progression/RewardClaims.h"
#include "protocol/CompactText.h"
#include "reports/SimulatedPlayer.h"

namespace vexa {

static constexpr double MinutesPerRace = 2.5;  // with the way to the grid and the results
static constexpr double MinutesInMenus = 6;    // on each day with races: for crates, shopping and tuning

// `Races` says how many races the player drives on each day of the week, from Monday on. A single number holds for
// every day. `BestPlace` and `WorstPlace` count from 0, which is the first place.
CareerHabits Casual() { return {.Name = "casual", .Races = {4, 0, 5, 4, 0, 8, 7}, .BestPlace = 0, .WorstPlace = 5}; }
CareerHabits Eager() {
    return {.Name = "eager", .Races = {18, 18, 18, 18, 20, 30, 30}, .BestPlace = 0, .WorstPlace = 4};
}
// One entry is enough because LiveThrough and Print take the day's index modulo the list's size:
// 15 on each day makes 105 races a week. The list mustn't be empty, or that remainder would divide
// by zero.
CareerHabits Steady() { return {.Name = "steady", .Races = {15}, .BestPlace = 0, .WorstPlace = 3}; }

// The highest level among the player's cars.
static int BestCarLevel() {
    // Cars that are still locked count too, unlike in LeaguesAndCars. Without cars the result is
    // 0.
    int best = 0;
    for (const auto& car : PlayerData::Self->Inventory.CarDatas) best = std::max(best, car->StatLevel);
    return best;
}

// The step after the last claimed one sets the goal. With a claimed index of 2, a requirement of
// 500 at index 3 and 420 trophies, 80 are left. The result is 0 once no step remains, and it is 0
// or less while a step is reached but not yet claimed.
static int TrophiesToNextStep() {
    const CareerRewardTrack& career = GetCareerTrack();
    const auto next = static_cast<std::size_t>(career.ProgressData.ClaimedRewardIndex + 1);
    const std::vector<int>& needed = career.Config.UnlockRequirements;
    return next < needed.size() ? needed[next] - PlayerData::Self->Progression.CareerTrophies : 0;
}

// Both kinds share one set, so the suffix keeps a league apart from a car of the same name. The
// set is sorted, which also fixes the order of the names in the news.
static std::set<std::string> LeaguesAndCars() {
    std::set<std::string> names;
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (Leagues::IsOpen(league)) names.insert(league.Name() + " league");
    for (const auto& car : PlayerData::Self->Inventory.CarDatas)
        if (car->IsUnlocked()) names.insert(car->BaseData()->Name());
    return names;
}

// `before` is what LeaguesAndCars gave in the morning, and `bestCarLevelBefore` what BestCarLevel gave.
static std::string NewsSince(const std::set<std::string>& before, int rankBefore, int bestCarLevelBefore,
                             const std::vector<RewardDataDTO>& prizes) {
    std::string news;
    const auto add = [&news](const std::string& what) { news += (news.empty() ? "" : ", ") + what; };
    // Only additions show up: a name that was there in the morning and is gone now isn't
    // mentioned.
    for (const std::string& name : LeaguesAndCars())
        if (!before.contains(name)) add(name);
    if (PlayerData::Self->Progression.Rank > rankBefore)
        add("rank " + std::to_string(PlayerData::Self->Progression.Rank));
    if (BestCarLevel() > bestCarLevelBefore) add("level " + std::to_string(BestCarLevel()));
    for (const RewardDataDTO& prize : prizes)
        add(prize.RewardType == RewardType::Chest ? MasterCatalog::GetChest(prize.Id).Name()
                                                  : "cards: " + MasterCatalog::FindCard(prize.Id)->Name());
    return news;
}

std::vector<CareerDay> LiveThrough(const CareerHabits& habits, int days, int seed) {
    // Both generators are seeded before the player is made, so that whatever his construction
    // draws also follows from the seed.
    Random::Shared() = Random(static_cast<std::uint64_t>(seed));
    RandomNumberGenerator::SetRandomizer(Random(static_cast<std::uint64_t>(seed)));
    Preferences::DeleteAll();  // not a real player's: reports have a folder of their own
    SimulatedPlayer player({.BestPlace = habits.BestPlace, .WorstPlace = habits.WorstPlace});
    std::vector<CareerDay> life;
    double minutes = 0;
    for (int number = 1; number <= days; ++number) {
        // Day 1 takes index 0, Monday, and so does day 8, as 7 % 7 is 0.
        const int races = habits.Races[static_cast<std::size_t>(number - 1) % habits.Races.size()];
        const std::set<std::string> before = LeaguesAndCars();
        // These are copies, since PlayDay changes the record that they come from.
        const int rankBefore = PlayerData::Self->Progression.Rank, bestCarLevelBefore = BestCarLevel();
        // Days without races are played as well, with 0, and get their own row.
        const SimulatedPlayer::Day day = player.PlayDay(races);
        // The sum runs on over all days. Four races add 6 + 2.5 * 4 = 16 minutes; a day off adds
        // nothing, not even the time in menus.
        if (races > 0) minutes += MinutesInMenus + MinutesPerRace * races;
        const PlayerProgression& progression = PlayerData::Self->Progression;
        life.push_back({.Number = number,
                        .Hours = minutes / 60,
                        .Trophies = progression.CareerTrophies,
                        .Passed = day.RivalsPassed,
                        .Rank = progression.Rank,
                        .Leagues = SimulatedPlayer::OpenLeagueCount(),
                        .Cars = SimulatedPlayer::CarCount(),
                        .Coins = SimulatedPlayer::Balance("SC"),
                        .Gems = SimulatedPlayer::Balance("HC"),
                        .Level = progression.Level,
                        .BestCarLevel = BestCarLevel(),
                        .Goals = day.Goals(),
                        .ToNextStep = TrophiesToNextStep(),
                        .HasPlayed = races > 0,
                        .News = NewsSince(before, rankBefore, bestCarLevelBefore, day.Prizes)});
    }
    return life;
}

static void Print(const CareerHabits& habits, const std::vector<CareerDay>& life) {
    int racesInWeek = 0;
    for (std::size_t day = 0; day < 7; ++day) racesInWeek += habits.Races[day % habits.Races.size()];
    std::printf("\nThe %s player: %d races a week, places %d to %d\n", habits.Name.c_str(), racesInWeek,
                habits.BestPlace + 1, habits.WorstPlace + 1);
    std::printf("%4s %6s %9s %7s %5s %8s %5s %5s %6s %7s %6s %6s %10s  %s\n", "day", "hours", "trophies", "rivals",
                "rank", "leagues", "cars", "best", "level", "coins", "gems", "goals", "next step", "new");
    for (const CareerDay& day : life)
        std::printf("%4d %6.1f %9d %7d %5d %8d %5d %5d %6d %7d %6d %6s %10d  %s\n", day.Number, day.Hours, day.Trophies,
                    day.Passed, day.Rank, day.Leagues, day.Cars, day.BestCarLevel, day.Level, day.Coins, day.Gems,
                    day.HasPlayed ? std::to_string(day.Goals).c_str() : "-", day.ToNextStep, day.News.c_str());
    // Days off are left out, as reaching no goal is no disappointment on them.
    const auto withoutGoal =
        std::ranges::count_if(life, [](const CareerDay& day) { return day.HasPlayed && day.Goals == 0; });
    std::printf("Days played without reaching a goal: %td\n", withoutGoal);
}

int RunMonthReport(const std::vector<std::string>& arguments) {
    std::array<int, 2> numbers{30, 1};  // the days to simulate, and the seed of the random numbers
    // Arguments that are left out keep their defaults, and those after the second are ignored. A
    // number below 1 ends the program with exit code 2 before anything is simulated.
    for (std::size_t i = 0; i < arguments.size() && i < numbers.size(); ++i) {
        const auto number = CompactText::ToInt(arguments[i]);
        if (!number || *number < 1) {
            std::fprintf(stderr, "\"%s\" is no number of days, nor a seed\n", arguments[i].c_str());
            return 2;
        }
        numbers[i] = *number;
    }
    const auto [days, seed] = numbers;
    Problems problems;  // wrong values in the configuration: ignored here, as the tests report them
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    std::printf(
        "goals: upgrades, career steps, cars and leagues of that day; rivals: overtaken; next step: trophies to it\n");
    // All three get the same seed, and LiveThrough applies it afresh, so each life starts from the
    // same random numbers.
    for (const CareerHabits& habits : {Casual(), Steady(), Eager()}) Print(habits, LiveThrough(habits, days, seed));
    return 0;
}

}  // namespace vexa
