#pragma once

#include <array>
#include <string_view>
#include <vector>

namespace vexa {

// The game's rules in numbers. They stand in content/config/rules.json and never change while the game runs.
struct Gval {
    // To be called once, before anything else of the game. False, after a message, when a value is missing or wrong.
    static bool Read();

    // Each car has trophies and a rank of its own. These are the trophies at which a car's ranks start.
    static inline std::vector<int> trophyRankLimits;

    // Advertisements. Forced ones come without being asked for.
    static inline float forcedAdTimeIntervalAndroid;  // seconds
    static inline int forcedAdsMinimumTrophyPoints;
    static inline bool forcedAdsEnabled;
    // Advertisements that bring chest points. Their "day" lasts `chestPointAdsGenerationInterval` seconds.
    static inline int chestPointAdsPerDay;
    static inline int chestPointAdsGenerationInterval;
    static inline int rewardMultiplier;  // watching an advertisement multiplies a race's crate and event points by this

    // Opponents.
    // How strong the best rival is when the player's car has no trophies yet.
    static inline float baseDifficultyMultiplier;
    // The trophies of the player's car make each rival stronger. When that car reaches its highest rank, they add this
    // much.
    static inline float maxRankDynamicDifficultyMultiplier;
    static inline float gasInputDecreaseOverTime;  // share of the gas that a rival gives up until the finish

    // Car levels. The lists begin with the step from level 1 to 2.
    static inline std::vector<int> cardsToLevelUpCar;
    static inline std::vector<int> costToLevelUpCar;   // coins
    static inline float carAttributeIncreasePerLevel;  // as a share of the value one level lower
    static inline int carMaxLevel;

    // Chests.
    // What a card of each rarity is worth in coins, Legendary first. The more a chest's cards are worth, the more coins
    // lie in the chest.
    static inline std::array<int, 4> coinValueForSingleCardPerRarity;
    static inline float lootBoxPointsAnimationDelay;  // seconds
    static inline int leagueChestCycleTime;           // seconds from one chest of a league to the next
    // Races hand out chest points from the player's tank, which fills again with time.
    static inline int maxChestPoints;                 // how many points the tank holds
    static inline int trophiesWithFullTank;           // a player with fewer career trophies always has a full tank
    static inline int chestPointsGenerationInterval;  // seconds
    static inline int chestPointsGeneratedPerInterval;
    // By final place in a cup; places beyond the list take the last value.
    static inline std::vector<int> chestPointsByPosition;
    static inline int chestPointsPerSilverChest;
    static inline int silverChestOpensPerGoldChest;
    static inline float chestCardRandomizationMultiplier;  // share of a chest's cards that chance adds or takes

    // What a coin on the road is worth at each rank of the player's career, as a multiple of what a newcomer gets for
    // it. Ranks beyond the list take the last value.
    static inline std::vector<int> roadCoinsByRank;

    static int RoadCoinFactorAt(int rank);

    static inline int teamCreationCost;   // coins
    static inline int customizationCost;  // coins for repainting a car

    static constexpr bool assetBundlesEnabled = true;  // the game always loads the skins for cars

    static constexpr std::string_view MenuSceneName = "MenuScene";
    static constexpr std::string_view PreLoaderSceneName = "PreLoader";
    static constexpr std::string_view RaceSceneName = "RaceScene";
    static constexpr std::string_view QuickRaceSceneName = "QuickRaceScene";
    static constexpr std::string_view TrackEditorSceneName = "TrackEditor";
    static constexpr std::string_view SandboxSceneName = "Sandbox";
    static constexpr std::string_view MainSceneName = "MainScene";

    static constexpr std::string_view CURRENCY_SOFT = "SC";               // coins
    static constexpr std::string_view CURRENCY_HARD = "HC";               // gems
    static constexpr std::string_view CURRENCY_TICKET = "ET";             // event tickets
    static constexpr std::string_view CURRENCY_AD = "AD";                 // paid by watching an advertisement
    static constexpr std::string_view CURRENCY_CARCUSTOMIZATIONS = "CC";  // in each wallet, but buys nothing

    static void Describe(auto& type) {
        type.Field("trophyRankLimits", &Gval::trophyRankLimits);
        type.Field("forcedAdTimeIntervalAndroid", &Gval::forcedAdTimeIntervalAndroid);
        type.Field("forcedAdsMinimumTrophyPoints", &Gval::forcedAdsMinimumTrophyPoints);
        type.Field("chestPointAdsGenerationInterval", &Gval::chestPointAdsGenerationInterval);
        type.Field("forcedAdsEnabled", &Gval::forcedAdsEnabled);
        type.Field("chestPointAdsPerDay", &Gval::chestPointAdsPerDay);
        type.Field("rewardMultiplier", &Gval::rewardMultiplier);
        type.Field("baseDifficultyMultiplier", &Gval::baseDifficultyMultiplier);
        type.Field("maxRankDynamicDifficultyMultiplier", &Gval::maxRankDynamicDifficultyMultiplier);
        type.Field("gasInputDecreaseOverTime", &Gval::gasInputDecreaseOverTime);
        type.Field("cardsToLevelUpCar", &Gval::cardsToLevelUpCar);
        type.Field("costToLevelUpCar", &Gval::costToLevelUpCar);
        type.Field("carAttributeIncreasePerLevel", &Gval::carAttributeIncreasePerLevel);
        type.Field("carMaxLevel", &Gval::carMaxLevel);
        type.Field("coinValueForSingleCardPerRarity", &Gval::coinValueForSingleCardPerRarity);
        type.Field("lootBoxPointsAnimationDelay", &Gval::lootBoxPointsAnimationDelay);
        type.Field("leagueChestCycleTime", &Gval::leagueChestCycleTime);
        type.Field("maxChestPoints", &Gval::maxChestPoints);
        type.Field("trophiesWithFullTank", &Gval::trophiesWithFullTank);
        type.Field("chestPointsGenerationInterval", &Gval::chestPointsGenerationInterval);
        type.Field("chestPointsGeneratedPerInterval", &Gval::chestPointsGeneratedPerInterval);
        type.Field("chestPointsByPosition", &Gval::chestPointsByPosition);
        type.Field("chestPointsPerSilverChest", &Gval::chestPointsPerSilverChest);
        type.Field("silverChestOpensPerGoldChest", &Gval::silverChestOpensPerGoldChest);
        type.Field("chestCardRandomizationMultiplier", &Gval::chestCardRandomizationMultiplier);
        type.Field("roadCoinsByRank", &Gval::roadCoinsByRank);
        type.Field("teamCreationCost", &Gval::teamCreationCost);
        type.Field("customizationCost", &Gval::customizationCost);
    }
};

}  // namespace vexa
