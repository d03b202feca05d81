#pragma once

#include <array>
#include <string_view>

namespace vexa {

// The game's tuning values that are no configuration document.
struct Gval {
    static constexpr bool assetBundlesEnabled = true;
    // Car trophies from which each of the 28 ranks starts.
    static constexpr std::array trophyRankLimits{0,    40,   80,   160,  240,  320,  440,  660,  780,  900,
                                                 1020, 1200, 1400, 1600, 1800, 2000, 2200, 2400, 2600, 2800,
                                                 3000, 3200, 3400, 3700, 4000, 4300, 4700, 5000};

    // Advertisements.
    static constexpr float forcedAdTimeIntervalAndroid = 400;  // seconds
    static constexpr float forcedAdTimeIntervalIos = 480;
    static constexpr int forcedAdsMinimumTrophyPoints = 200;
    static constexpr int chestPointAdsGenerationInterval = 86400;  // seconds
    static constexpr bool forcedAdsEnabled = true;
    static constexpr int chestPointAdsPerDay = 2;
    static constexpr int rewardMultiplier = 3;  // of a race reward, after watching one

    // Opponents.
    static constexpr float baseDifficultyMultiplier = 1.3f;
    static constexpr float maxRankDynamicDifficultyMultiplier = 1.5f;
    static constexpr float gasInputDecreaseOverTime = 0.3f;

    // Car levels.
    static constexpr std::array cardsToLevelUpCar{20, 30, 50, 80, 130, 190, 280, 380, 500};
    static constexpr float carAttributeIncreasePerLevel = 0.1f;
    static constexpr int carMaxLevel = 10;  // after nine upgrades

    // Chests; the first two tables go by rarity.
    static constexpr std::array coinValueForSingleCardPerRarity{23, 22, 21, 20};
    static constexpr std::array chanceForChestsToContainNewCars{0.5f, 0.05f, 0.25f, 0.01f};
    static constexpr float lootBoxPointsAnimationDelay = 0.3f;
    static constexpr int leagueChestCycleTime = 43200;  // seconds
    static constexpr int maxChestPoints = 200;
    static constexpr int chestPointsGenerationInterval = 4320;  // seconds
    static constexpr int chestPointsGeneratedPerInterval = 20;
    static constexpr std::array chestPointsByPosition{40, 35, 30,
                                                      25, 20, 15};  // final place in a cup; the last goes on
    static constexpr int chestPointsPerSilverChest = 100;
    static constexpr int silverChestOpensPerGoldChest = 8;
    static constexpr float chestCardRandomizationMultiplier = 0.15f;

    static constexpr bool countAdItemsAsFree = true;
    static constexpr int teamCreationCost = 1000;
    static constexpr int customizationCost = 0;

    static constexpr std::string_view MenuSceneName = "MenuScene";
    static constexpr std::string_view PreLoaderSceneName = "PreLoader";
    static constexpr std::string_view RaceSceneName = "RaceScene";
    static constexpr std::string_view QuickRaceSceneName = "QuickRaceScene";
    static constexpr std::string_view TrackEditorSceneName = "TrackEditor";
    static constexpr std::string_view SandboxSceneName = "Sandbox";
    static constexpr std::string_view MainSceneName = "MainScene";

    static constexpr std::string_view CURRENCY_SOFT = "SC";    // coins
    static constexpr std::string_view CURRENCY_HARD = "HC";    // gems
    static constexpr std::string_view CURRENCY_TICKET = "ET";  // event tickets
    static constexpr std::string_view CURRENCY_AD = "AD";      // paid by watching an advertisement
    static constexpr std::string_view CURRENCY_CARCUSTOMIZATIONS = "CC";
};

}  // namespace vexa
