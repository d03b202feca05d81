#include "player/saving/MergeRecords.h"

#include <gtest/gtest.h>

namespace vexa {

using engine::Json;

TEST(MendRecord, ARecordFromBeforeClaimsWereNotedIsNotDamaged) {
    // "JD" holds texts that are JSON themselves. The text "RT" lists the reward tracks and the claims.
    const auto stateWith = [](const char* tracks) { return Json::Object({{"JD", Json::Object({{"RT", tracks}})}}); };
    const Json withoutClaims = stateWith(R"({"Progressions":[],"Completed":[]})"),
               withClaims =
                   stateWith(R"({"Progressions":[],"Completed":[],"Claims":[{"Id":"letter","Gained":{"SC":7}}]})");
    // MendRecord takes what is damaged in the first record from the second one.
    Mending found;
    EXPECT_EQ(MendRecord(withoutClaims, withClaims, found)["JD"].Text(), withoutClaims["JD"].Text());
    EXPECT_EQ(MendRecord(withClaims, withoutClaims, found)["JD"].Text(), withClaims["JD"].Text());
    EXPECT_FALSE(found.IsNeeded());
}

}  // namespace vexa
