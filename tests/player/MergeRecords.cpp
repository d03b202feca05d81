#include "player/saving/MergeRecords.h"

#include <gtest/gtest.h>

#include "backend/Logins.h"
#include "core/UseEngine.h"
#include "core/values/TimeUtils.h"
#include "player/saving/KeptRecord.h"
#include "protocol/CompressData.h"
#include "server/Clock.h"

namespace vexa {

namespace {

struct State {
    int Coins, Gems, Trophies;
    std::vector<std::string> Cars;  // id, cards, level, perk level, colours, skin, trophies
    std::string Build;              // league, car, parts, colours, skin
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

std::string RewardTrack(const char* name, int progress, int claimed, int reset) {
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

const State Base{.Coins = 100,
                 .Gems = 30,
                 .Trophies = 50,
                 .Cars = {"a|10|1|0|:::||50"},
                 .Build = "street|a|x|:::||",
                 .Races = 5,
                 .BestJump = 2,
                 .Tracks = RewardTrack("day", 1, -1, 9)};

}  // namespace

TEST(MergeRecords, AddsWhatBothDevicesDidSinceTheyParted) {
    const State here{
        170, 10, 80, {"a|4|2|0|:red::||80", "b|10|1|0|:::||0"}, "street|b|x|:::||", 8, 3, RewardTrack("day", 3, 0, 9)};
    const State there{
        150, 6530, 60, {"a|15|1|0|:::||60", "c|10|1|0|:::||0"}, "street|a|x|:::||", 6, 4, RewardTrack("day", 2, -1, 9)};
    // The cars of `there` come first.
    const State both{100 + 70 + 50,
                     30 - 20 + 6500,
                     50 + 30 + 10,
                     {"a|9|2|0|:red::||90", "c|10|1|0|:::||0", "b|10|1|0|:::||0"},
                     "street|b|x|:::||",
                     9,
                     4,
                     RewardTrack("day", 4, 0, 9)};
    const PlayerDTO base = Base.Record();
    ExpectEqual(MergeRecords(&base, here.Record(), there.Record()), both);
}

TEST(MergeRecords, AddsUpEachNumberThatCounts) {
    const auto track = [](const char* amount) {
        return R"({"JD":{"RT":"{\"Progressions\":[{\"Id\":\"day\",\"ProgressAmount\":)" + std::string(amount) +
               R"(,\"ResetTime\":9}]}"}})";
    };
    // In each of these records, the last '#' stands for the number.
    const std::string places[] = {
        R"({"P":{"T":#}})",                        // career trophies
        R"({"P":{"E":#}})",                        // experience
        R"({"P":{"LT":[{"T":"street","A":#}]}})",  // trophies in a league
        R"({"W":{"C":[{"T":"SC","A":#}]}})",       // coins
        R"({"W":{"BD":"#|0|0|0"}})",               // points for silver crates
        R"({"W":{"BD":"0|#|0|0"}})",               // silver crates
        R"({"W":{"BD":"0|0|#|0"}})",               // points for golden crates
        R"({"W":{"BD":"0|0|0|#"}})",               // golden crates
        R"({"I":{"C":["a|#|1|0|:::||0"]}})",       // cards of a car
        R"({"I":{"C":["a|10|1|0|:::||#"]}})",      // trophies of a car
        R"({"I":{"CP":["p|#|1||"]}})",             // cards of a part
        R"({"I":{"CC":["col#1|#|1"]}})",           // cards of a colour
        track("#"),                                // progress on a reward track
    };
    for (const std::string& place : places) {
        const auto with = [&](const char* amount) {
            std::string text = place;
            text.replace(text.rfind('#'), 1, amount);
            return FromJson<PlayerDTO>(ParseJson(text).Value);
        };
        const PlayerDTO base = with("10"), both = MergeRecords(&base, with("15"), with("13")), sum = with("18");
        EXPECT_EQ(ToJson(both, JsonStyle::Wire).Text(), ToJson(sum, JsonStyle::Wire).Text());
    }
}

// Both devices have won 50 coins, spent 25 of 30 gems, and begun the same new day.
TEST(MergeRecords, AddsGainsAndCostsOfBothButCountsADayOnceAndStopsAtZero) {
    State same = Base;
    same.Coins = Base.Coins + 50;
    same.Gems = Base.Gems - 25;
    same.Tracks = RewardTrack("day", 2, 0, 10);
    State both = same;
    both.Coins = Base.Coins + 50 + 50;
    both.Gems = 0;
    const PlayerDTO base = Base.Record();
    ExpectEqual(MergeRecords(&base, same.Record(), same.Record()), both);
}

TEST(MergeRecords, GivesARewardOnceThatBothDevicesHaveClaimed) {
    struct Side {
        int Coins;
        std::vector<std::string> Parts;
        int Crates, Medals;
        std::string Claims;
        std::string Build = Base.Build;
    };
    const auto record = [](const Side& side) {
        State state = Base;
        state.Coins = side.Coins;
        state.Build = side.Build;
        // Ends the list of reward tracks, and begins that of claims.
        state.Tracks = RewardTrack("street", side.Medals, -1, 9) + R"(],"Claims":[)" + side.Claims;
        PlayerDTO made = state.Record();
        made.Inventory->CarParts = side.Parts;
        made.Wallet->LootBoxData = "0|0|0|" + std::to_string(side.Crates);
        return made;
    };
    const std::string letter = R"({"Id":"letter","Gained":{"SC":7}})", crate = R"(,{"Id":"dcGold 4","Gained":)",
                      medals = R"(,{"Id":"street 9 1","Gained":{"street":-10,"p":2}})";
    const Side base{100, {"p|3|1||"}, 2, 15, letter};
    // Both devices have opened the same crate, and have found different things in it.
    const Side here{170,
                    {"p|5|1||", "new|1|1||", "used|1|1||", "better|0|2||"},
                    1,
                    5,
                    letter + crate + R"({"dcGold":-1,"SC":50,"new":1,"used":1,"better":2}})" + medals,
                    "street|a|newer:used|:::||"};
    const Side there{160, {"p|5|1||", "y|1|1||"}, 1, 8, letter + crate + R"({"dcGold":-1,"SC":40,"y":1}})" + medals};
    const PlayerDTO common = record(base), both = MergeRecords(&common, record(here), record(there));
    EXPECT_EQ(both.Wallet->Currencies->front().Amount, 100 + 40 + 20 + 20) << "40 from the crate, 20 won on each";
    // The player keeps what the other device found in the crate. Of what this device found, he keeps "used",
    // which is in his setup, and "better", which he has upgraded. He loses "new": his setup has only "newer", another
    // part.
    EXPECT_EQ(both.Inventory->CarParts, (std::vector<std::string>{"p|5|1||", "y|1|1||", "used|1|1||", "better|0|2||"}));
    EXPECT_EQ(both.Wallet->LootBoxData, "0|0|0|1") << "one of the two crates wasn't opened";
    const Json tracks = ParseJson(*both.JSONData->RewardTracks).Value;
    EXPECT_EQ(tracks["Progressions"][0]["ProgressAmount"].AsInt(), 15 + 3 - 10) << "3 won there, 10 claimed once";
    EXPECT_EQ(tracks["Claims"].Size(), 3u);

    // One device plays on from the merged record, which has 180 coins, and wins 10. Both devices list the
    // claim of the letter's 7 coins, but it is from before they parted, so the coins aren't counted twice. The other
    // claims are left out, as they change nothing here.
    const PlayerDTO again =
        MergeRecords(&both, record({.Coins = 190, .Crates = 1, .Medals = 8, .Claims = letter}), both);
    EXPECT_EQ(again.Wallet->Currencies->front().Amount, 190) << "the letter's 7 coins aren't taken away";
}

TEST(MergeRecords, TakesTheGreaterAmountOfEachThingWithoutABase) {
    const State here{170, 30, 80, {"a|4|2|0|:::||80"}, Base.Build, 8, 3, RewardTrack("day", 3, 0, 9)};
    const State there{150, 6530, 60, {"a|15|1|0|:::||60"}, Base.Build, 6, 4, RewardTrack("day", 1, -1, 10)};
    const State both{170, 6530, 80, {"a|15|2|0|:::||80"}, Base.Build, 8, 4, RewardTrack("day", 1, -1, 10)};
    ExpectEqual(MergeRecords(nullptr, here.Record(), there.Record()), both);
}

// A wrong clock has begun a day that ends in a year. That day counts as the present one.
TEST(MergeRecords, KeepsTheProgressOfTodayWhenAClockWasWrong) {
    TimeUtils::SaveServerTime(server::Clock::Now());
    const auto midnight = static_cast<int>(TimeUtils::GetNextResetServerTime());
    const int inAYear = midnight + 365 * TimeUtils::DAY_AS_SECONDS;
    const PlayerDTO base = Base.Record();
    State right = Base, wrong = Base, both = Base;
    right.Tracks = RewardTrack("day", 3, 0, midnight);
    wrong.Tracks = RewardTrack("day", 1, -1, inAYear);
    both.Tracks = RewardTrack("day", 3, 0, inAYear);
    ExpectEqual(MergeRecords(&base, right.Record(), wrong.Record()), both);
    ExpectEqual(MergeRecords(&base, wrong.Record(), right.Record()), both);
    // On the next day, only what was done on that day counts.
    TimeUtils::SaveServerTime(midnight + TimeUtils::HOUR_AS_SECONDS);
    right.Tracks = both.Tracks = RewardTrack("day", 2, -1, midnight + TimeUtils::DAY_AS_SECONDS);
    ExpectEqual(MergeRecords(&base, right.Record(), wrong.Record()), both);
    ExpectEqual(MergeRecords(&base, wrong.Record(), right.Record()), both);
}

// `runs` names each run of the game that has saved the record, with the number of its last save.
static PlayerDTO RecordOf(int coins, const SavedRuns& runs) {
    State state = Base;
    state.Coins = coins;
    PlayerDTO made = state.Record();
    made.Id = "ada";
    made.Runs = runs;
    return made;
}

// Logs in: `answer` is the server's record. Returns true when the device's file has changed it.
static bool TakeKept(PlayerDTO& answer, KeptRecord& kept) {
    Mending mending;
    return kept.TakeInto(answer, ToJson(answer, JsonStyle::Wire), mending);
}
// The same after a new start of the game, which knows only the file.
static bool TakeKept(PlayerDTO& answer) {
    KeptRecord kept;
    return TakeKept(answer, kept);
}

// The runs after the game has been started that often on the device, with one save each time.
static SavedRuns GoOn(SavedRuns runs, const std::string& device, int starts) {
    for (int run = 0; run < starts; ++run) runs = WithSave(runs, device + std::to_string(run), CountSaves(runs) + 1);
    return runs;
}

// The history of 110 starts is within MostSavedRuns, so it still lists the last run of this device.
TEST(KeptRecord, MergesFromWhatWasLastServedAfterManyStartsOfAnotherDevice) {
    KeptRecord kept;
    PlayerDTO served = RecordOf(Base.Coins, {{"here", 1}});
    ASSERT_FALSE(TakeKept(served, kept));
    kept.Keep(RecordOf(Base.Coins + 70, {{"here", 2}}));

    PlayerDTO answer = RecordOf(Base.Coins - 60, GoOn({{"here", 1}}, "there", 110));
    ASSERT_TRUE(TakeKept(answer));
    State both = Base;
    both.Coins += 70 - 60;
    ExpectEqual(answer, both);
}

TEST(KeptRecord, MergesOnceThoughItsFileIsFromBeforeTheMerge) {
    KeptRecord kept;
    PlayerDTO served = RecordOf(Base.Coins, {{"before", 1}});
    TakeKept(served, kept);
    kept.Keep(RecordOf(Base.Coins + 70, {{"before", 1}, {"here", 2}}));
    PlayerDTO answer = RecordOf(Base.Coins + 5, {{"before", 1}, {"there", 2}});
    ASSERT_TRUE(TakeKept(answer));
    ASSERT_EQ(answer.Wallet->Currencies->front().Amount, Base.Coins + 70 + 5);

    answer.Runs = WithSave(answer.History(), "next", 3);
    EXPECT_FALSE(TakeKept(answer)) << "the server has the merged record";
}

// Two devices took turns. Then the server was restored from an older record, and both devices play on.
TEST(KeptRecord, CountsNothingTwiceAfterTurnsOnARestoredServer) {
    const SavedRuns theirs = {{"before", 1}, {"there", 2}}, mine = WithSave(theirs, "here", 3),
                    newest = WithSave(mine, "here again", 4);
    // This device takes over from the other one. It starts twice, and the server gets all that it saves.
    KeptRecord kept;
    PlayerDTO served = RecordOf(Base.Coins, theirs);
    TakeKept(served, kept);
    kept.Keep(RecordOf(Base.Coins + 30, mine));
    served = RecordOf(Base.Coins + 30, mine);
    TakeKept(served, kept);
    kept.NoteSent(RecordOf(Base.Coins + 70, newest));
    kept.NoteArrived();
    kept.Keep(RecordOf(Base.Coins + 70, newest));

    // The other device goes on, once from `theirs` and once from `mine`. This device's file still holds `theirs`, the
    // last state that came from the other device. It no longer holds `mine`, because the server has taken `newest`.
    PlayerDTO fromTheirs = RecordOf(Base.Coins + 5, WithSave(theirs, "there again", 3));
    ASSERT_TRUE(TakeKept(fromTheirs));
    EXPECT_EQ(fromTheirs.Wallet->Currencies->front().Amount, Base.Coins + 70 + 5);
    PlayerDTO fromMine = RecordOf(Base.Coins + 35, WithSave(mine, "there again", 4));
    ASSERT_TRUE(TakeKept(fromMine));
    EXPECT_EQ(fromMine.Wallet->Currencies->front().Amount, Base.Coins + 70)
        << "without `mine` to compare with, the greater amount counts";
}

TEST(KeptRecord, LosesNothingOfALongHistoryToAServerThatWasRestored) {
    const SavedRuns restored = GoOn({}, "before", MostSavedRuns);
    for (const int startsHere : {1, 110}) {
        for (const int startsThere : {0, 1}) {
            const SavedRuns here = GoOn(restored, "here", startsHere);
            KeptRecord kept;
            PlayerDTO served = RecordOf(Base.Coins + 70, here);
            TakeKept(served, kept);
            kept.Keep(RecordOf(Base.Coins + 70, here));
            PlayerDTO answer = RecordOf(Base.Coins, GoOn(restored, "there", startsThere));
            ASSERT_TRUE(TakeKept(answer));
            State newest = Base;
            newest.Coins += 70;
            ExpectEqual(answer, newest);
        }
    }
}

// A player without name and trophies may have lost his login. Then he gets the garage that this device has kept.
TEST(KeptRecord, IsGivenToABeginnerUnlessHeHasAName) {
    Logins::Server = "here";  // noted in the file: a beginner on the same server may get the record
    KeptRecord kept;
    PlayerDTO ada = RecordOf(Base.Coins, {{"here", 1}});
    TakeKept(ada, kept);
    kept.Keep(ada);
    State beginner = Base;
    beginner.Trophies = 0;
    PlayerDTO nameless = beginner.Record(), ben = beginner.Record();
    nameless.Id = "nameless";
    nameless.Profile->Name.clear();
    ben.Id = "ben";
    EXPECT_FALSE(TakeKept(ben)) << "Ben has a login of his own";
    EXPECT_TRUE(TakeKept(nameless)) << "this may be Ada, after her login was lost";
    Logins::Server.clear();
}

TEST(KeptRecord, KeepsItsCarsWhenAnotherDeviceStartedVeryOftenOnARestoredServer) {
    const SavedRuns restored = GoOn({}, "before", MostSavedRuns);
    PlayerDTO mine = RecordOf(Base.Coins, GoOn(restored, "here", 1));
    mine.Inventory->Cars.emplace_back("b|10|1|0|:::||0");
    KeptRecord kept;
    PlayerDTO served = mine;
    TakeKept(served, kept);
    kept.Keep(mine);
    PlayerDTO answer = RecordOf(Base.Coins, GoOn(restored, "there", 110));
    ASSERT_TRUE(TakeKept(answer));
    State both = Base;
    both.Cars = mine.Inventory->Cars;
    ExpectEqual(answer, both);
}

}  // namespace vexa
