#include "career/events/EventRaceManager.h"

#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "gamedata/EventTierCalculator.h"
#include "player/record/PlayerData.h"

namespace vexa {
namespace {

class HotLaps : public testing::Test {
protected:
    void SetUp() override {
        // Five tiers. The first two take a share of all drivers, the others a share of those that are left.
        GameConfig::EventTierCalculatorConfig = {{0.01f, 0.05f, 0.1f, 0.4f, 1}, {true, true, false, false, false}};
    }
    // An event with `size` ghosts. The id of each ghost is its place, from 1. The ghost at the place `own` is the
    // player's; with 0 he has none.
    static RaceEventData Pool(int size, int own) {
        RaceEventData event;
        RaceEventData::Ghosts ghosts;
        for (int place = size; place > 0; --place) {
            GhostDTO& ghost = ghosts.emplace_back();
            ghost.Id = std::to_string(place);
            ghost.Time = static_cast<float>(place);
            ghost.Player.emplace().Id = place == own ? "me" : ghost.Id;
        }
        event.SetLeaderboard(std::move(ghosts));
        return event;
    }
};

TEST_F(HotLaps, CutThePoolIntoTiers) {
    EventTierCalculator tiers;
    tiers.CalculateEventTierPoolInfo(100);
    EXPECT_EQ(tiers.TierStartingIndexes, (std::vector{0, 5, 15, 49, 99})) << "the slowest driver of each tier";
    tiers.CalculateEventTierPoolInfo(1);
    EXPECT_EQ(tiers.TierStartingIndexes, (std::vector{0, 1, 1, 1, 1}))
        << "5% of one driver is rounded up to 1, so the second tier gets a place that nobody holds";
    for (const auto& [position, tier] :
         std::map<int, int>{{1, 1}, {2, 2}, {17, 4}, {100, 5}, {0, 0}, {101, 0}, {-1, 0}})
        EXPECT_EQ(tiers.CalculatePlayerEventTier(position, 100), tier) << "position " << position;
    EXPECT_EQ(tiers.CalculatePlayerEventTier(1, 0), 0);
}

// The player meets the best driver, the slowest one of each faster tier, and those just ahead of him: at most five.
// When he leads, he meets the four just behind him. Without a ghost he counts as the last driver, and also meets four.
TEST_F(HotLaps, AreDrivenAgainstTheBestAndThoseWithinReach) {
    using Ids = std::vector<std::string>;
    const auto picked = [](int size, int own) {
        return EventRaceManager::PickGhostsFromLeaderboard(Pool(size, own), "me");
    };
    EXPECT_EQ(picked(100, 31), (Ids{"1", "6", "16", "30", "29"}));
    EXPECT_EQ(picked(100, 1), (Ids{"2", "3", "4", "5"}));
    EXPECT_EQ(picked(100, 0), (Ids{"1", "6", "16", "50"}));
    EXPECT_EQ(picked(10, 0), (Ids{"1", "2", "3", "6"}));
    EXPECT_EQ(picked(3, 0), (Ids{"1", "2", "3"}));
    EXPECT_EQ(picked(1, 1), Ids());
    EXPECT_EQ(picked(0, 0), Ids());
}

TEST_F(HotLaps, ShowTheBestAndThoseAroundThePlayer) {
    using Places = std::vector<std::size_t>;  // from 0, while `own` counts from 1
    PlayerData::Self = std::make_shared<PlayerData>();
    PlayerData::Self->Profile.Id = "me";
    const auto seen = [](int size, int own) { return EventRaceManager::PlacesInSight(Pool(size, own), /*rows=*/4); };
    EXPECT_EQ(seen(0, 0), Places());
    EXPECT_EQ(seen(1, 1), (Places{0}));
    EXPECT_EQ(seen(3, 3), (Places{0, 1, 2}));
    EXPECT_EQ(seen(50, 0), (Places{0, 1, 2, 3}));
    EXPECT_EQ(seen(50, 2), (Places{0, 1, 2, 3}));
    EXPECT_EQ(seen(50, 20), (Places{0, 18, 19, 20}));
    EXPECT_EQ(seen(50, 50), (Places{0, 47, 48, 49}));
    PlayerData::Self.reset();
}

}  // namespace
}  // namespace vexa
