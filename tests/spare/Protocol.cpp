/*
 * Checks that cup scores, ghosts, published tracks and votes are read from and written to JSON
 * under short field names.
 */
#include <gtest/gtest.h>

#include "spare/protocol/CupScoreRecords.h"

namespace vexa {

// The short names are what a server would read.
TEST(CupScoreRecords, TravelUnderTheirShortNames) {
    const char* cup = R"({"CI":"cup-1","PI":"me","HCP":120,"PT":33,"G":[{"TI":"desert_1"}]})";
    const auto score = engine::FromJson<CupScoreDTO>(engine::ParseJson(cup).Value);
    EXPECT_EQ(score.CupId, "cup-1");
    ASSERT_EQ(score.CupScores.size(), 1u);
    EXPECT_EQ(engine::ToJson(score, engine::JsonStyle::Wire)["HCP"].AsInt(), 120);

    const char* ghost = R"({"TI":"desert_1","BL":31.5,"TT":95,"PD":{"PN":"Mika","GTT":2},"VD":{"V":"Pico","CC":7}})";
    const auto drive = engine::FromJson<CupScoreGhostDTO>(engine::ParseJson(ghost).Value);
    // 31.5 has an exact binary form, so the float can be compared without a tolerance.
    EXPECT_EQ(drive.BestLap, 31.5f);
    EXPECT_EQ(drive.PlayerData.PlayerName + " " + drive.VehicleData.Vehicle, "Mika Pico");

    TrackPublishDTO published;
    published.T = {._id = "loop", .Active = true, .UpVotes = 4, .ChallengeIds = {"a"}};
    const engine::Json sent = engine::ToJson(published, engine::JsonStyle::Wire);
    EXPECT_EQ(sent["T"]["UV"].AsInt(), 4);
    // A short name has its meaning only within its record: "CI" holds the challenges here, but the
    // cup's id in a score.
    EXPECT_EQ(sent["T"]["CI"].Text(), R"(["a"])");
    EXPECT_EQ(engine::ToJson(VoteDTO{"loop", -1}, engine::JsonStyle::Wire).Text(), R"({"TI":"loop","VA":-1})");
}

}  // namespace vexa
