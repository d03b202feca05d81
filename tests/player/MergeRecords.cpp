#include "player/saving/MergeRecords.h"

#include <gtest/gtest.h>

#include "core/UseEngine.h"
#include "player/saving/KeptRecord.h"
#include "protocol/CompressData.h"

namespace vexa {

namespace {

struct State {
    int Coins, Gems, Trophies;
    std::vector<std::string> Cars;
    std::string Build;
    int Races;
    float BestJump;
    std::string Tracks;

    PlayerDTO Record() const {
        PlayerDTO record;
        record.Profile.emplace().Name = "Ada";
        record.Inventory.emplace().Cars = Cars;
        record.Setups.emplace().CarBuilds = {Build};
        record.Progression.emplace().CareerTrophies = Trophies;
        record.Wallet.emplace().Currencies = {{"SC", Coins}, {"HC", Gems}};
        const Json statistics = Json::Object({{"RaceCount", Json::Object({{"Id", "RaceCount"}, {"Amount", Races}})},
                                              {"BestAirTime", Json::Object({{"Amount", BestJump}})}});
        record.JSONData.emplace().PlayerStats = CompressData::CompressAndEncode(statistics.Text());
        record.JSONData->RewardTracks = R"({"Progressions":[)" + Tracks + "]}";
        return record;
    }
};

std::string Track(const char* name, int progress, int claimed, int reset) {
    return Json::Object(
               {{"Id", name}, {"ProgressAmount", progress}, {"ClaimedRewardIndex", claimed}, {"ResetTime", reset}})
        .Text();
}

void ExpectEqual(const PlayerDTO& merged, const State& expected) {
    const PlayerDTO wanted = expected.Record();
    const auto wire = [](const auto& member) { return ToJson(*member, JsonStyle::Wire).Text(); };
    EXPECT_EQ(wire(merged.Inventory), wire(wanted.Inventory));
    EXPECT_EQ(wire(merged.Setups), wire(wanted.Setups));
    EXPECT_EQ(wire(merged.Progression), wire(wanted.Progression));
    EXPECT_EQ(wire(merged.Wallet), wire(wanted.Wallet));
    EXPECT_EQ(*merged.JSONData->RewardTracks, ParseJson(*wanted.JSONData->RewardTracks).Value.Text());
    const auto statistics = [](const PlayerDTO& record) {
        return CompressData::DecompressAndDecode(*record.JSONData->PlayerStats);
    };
    EXPECT_EQ(statistics(merged), statistics(wanted));
}

const State Base{100, 30, 50, {"a|10|1|0|:::||50"}, "street|a|x|:::||", 5, 2, Track("day", 1, -1, 9)};

}  // namespace

TEST(MergeRecords, AddsWhatBothDevicesDidSinceTheyParted) {
    const State here{
        170, 10, 80, {"a|4|2|0|:red::||80", "b|10|1|0|:::||0"}, "street|b|x|:::||", 8, 3, Track("day", 3, 0, 9)};
    const State there{
        150, 6530, 60, {"a|15|1|0|:::||60", "c|10|1|0|:::||0"}, "street|a|x|:::||", 6, 4, Track("day", 2, -1, 9)};
    const State both{220,
                     6510,
                     90,
                     {"a|9|2|0|:red::||90", "c|10|1|0|:::||0", "b|10|1|0|:::||0"},
                     "street|b|x|:::||",
                     9,
                     4,
                     Track("day", 4, 0, 9)};
    const PlayerDTO base = Base.Record();
    ExpectEqual(MergeRecords(&base, here.Record(), there.Record()), both);
}

TEST(MergeRecords, CountsTheSameGainOnBothTwiceButNoDayTwiceAndOwesNothing) {
    State same = Base;
    same.Coins = 150;
    same.Gems = 5;
    same.Tracks = Track("day", 2, 0, 10);
    State both = same;
    both.Coins = 200;
    both.Gems = 0;
    const PlayerDTO base = Base.Record();
    ExpectEqual(MergeRecords(&base, same.Record(), same.Record()), both);
}

TEST(MergeRecords, TakesTheGreaterOfEachWithoutABase) {
    const State here{170, 30, 80, {"a|4|2|0|:::||80"}, Base.Build, 8, 3, Track("day", 3, 0, 9)};
    const State there{150, 6530, 60, {"a|15|1|0|:::||60"}, Base.Build, 6, 4, Track("day", 1, -1, 10)};
    const State both{170, 6530, 80, {"a|15|2|0|:::||80"}, Base.Build, 8, 4, Track("day", 1, -1, 10)};
    ExpectEqual(MergeRecords(nullptr, here.Record(), there.Record()), both);
}

TEST(KeptRecord, GoesOnFromWhatWasLastServedWhenALongHistoryHasForgottenThisDevice) {
    const auto record = [](int coins, const SavedRuns& runs) {
        State state = Base;
        state.Coins = coins;
        PlayerDTO made = state.Record();
        made.Id = "ada";
        made.Runs = runs;
        return made;
    };
    KeptRecord kept;
    PlayerDTO served = record(Base.Coins, {{"here", 1}});
    ASSERT_FALSE(kept.TakeInto(served));
    kept.Keep(record(Base.Coins + 70, {{"here", 2}}));

    SavedRuns others;
    for (int run = 0; run < 110; ++run) others.push_back({"there " + std::to_string(run), 1});
    PlayerDTO answer = record(Base.Coins - 60, others);
    ASSERT_TRUE(KeptRecord().TakeInto(answer));
    State both = Base;
    both.Coins += 70 - 60;
    ExpectEqual(answer, both);
}

}  // namespace vexa
